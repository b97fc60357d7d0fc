import { existsSync } from 'node:fs'
import { findProgram, installFromDebian } from './system.mjs'

const CLASSES = 'test-results/classes'
const SOURCES = [
  'android/tests/stubs',
  'android/app/src/main/java',
  'node_modules/@capacitor/android/capacitor/src/main/java',
].join(':')

/** Android's own classes for JSON. */
const json = process.env.ANDROID_JSON || '/usr/share/java/com.android.json.jar'

export function installJdk() {
  if (findProgram('javac') && existsSync(json)) return
  if (!installFromDebian('default-jdk-headless libandroid-json-java'))
    console.error(
      'The tests of the Android shell need a JDK from 17 on and Android’s org.json, and they could not be installed. Install them and set ANDROID_JSON to the path of the jar.',
    )
}

/** The command that tests the Java of the Android shell, and writes how many tests passed. */
export const testAndroidShell = (results) =>
  `javac -encoding UTF-8 -nowarn -proc:none -d ${CLASSES} -cp ${json} -sourcepath ${SOURCES} android/tests/ShellTest.java && ` +
  `java -cp ${CLASSES}:${json} ShellTest ${results}`
