import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** Returns the path of the first of these programs that the system has. */
export const findProgram = (...names) =>
  names
    .flatMap((name) =>
      (process.env.PATH ?? '').split(delimiter).map((folder) => join(folder, name)),
    )
    .find(existsSync)

export function succeeds(command, stdio = 'inherit') {
  try {
    execSync(command, { stdio })
    return true
  } catch {
    return false
  }
}

/** Returns whether the packages are installed. Always false on systems that aren't based on Debian. */
export function installFromDebian(packages) {
  const isDebian =
    existsSync('/etc/os-release') &&
    /^ID(_LIKE)?=.*\bdebian\b/m.test(readFileSync('/etc/os-release', 'utf8'))
  const apt = process.getuid?.() === 0 ? 'apt-get' : 'sudo apt-get'
  return (
    isDebian && succeeds(`${apt} update && ${apt} install -y --no-install-recommends ${packages}`)
  )
}

/** Ends the program with a message to the user. */
export function exitWithError(sentence) {
  console.error(sentence)
  process.exit(1)
}
