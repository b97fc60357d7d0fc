import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { installFromDebian, succeeds } from './system.mjs'

const CLASSES = 'test-results/classes'
const SOURCES = [
  'android/tests/stubs',
  'android/app/src/main/java',
  'node_modules/@capacitor/android/capacitor/src/main/java',
].join(delimiter)

const { JAVA_HOME, ANDROID_JSON } = process.env
const tool = (name) => (JAVA_HOME ? `"${join(JAVA_HOME, 'bin', name)}"` : name)
/** Android's own JSON classes. */
const json = ANDROID_JSON || '/usr/share/java/com.android.json.jar'

/** Returns what is missing for the tests of the Android shell. */
export const missingForAndroid = () => [
  // Run `javac`, as a Mac without a JDK also has one, which only reports that the JDK is missing.
  ...(succeeds(`${tool('javac')} -version`, 'ignore')
    ? []
    : ['a JDK from 17 on, in the PATH or at JAVA_HOME']),
  ...(existsSync(json)
    ? []
    : ['Android’s org.json (Debian’s package libandroid-json-java), its jar at ANDROID_JSON']),
]

/** Only succeeds on systems based on Debian, as others have no package of Android’s JSON classes. */
export function installJdk() {
  if (missingForAndroid().length > 0) installFromDebian('default-jdk-headless libandroid-json-java')
}

/** Returns a command that tests the Java code of the Android shell and writes the counts to `results`. */
export function testAndroidShell(results) {
  const classPath = [CLASSES, json].join(delimiter)
  return (
    `${tool('javac')} -encoding UTF-8 -nowarn -proc:none -d ${CLASSES} -cp "${json}" -sourcepath "${SOURCES}" android/tests/ShellTest.java && ` +
    `${tool('java')} -cp "${classPath}" ShellTest ${results}`
  )
}
