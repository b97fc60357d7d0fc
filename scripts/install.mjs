import { execSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

const packages = (lock) => (existsSync(lock) ? JSON.parse(readFileSync(lock, 'utf8')).packages : {})

/** Installs the npm packages, unless those in package-lock.json are already installed. */
export function installPackages() {
  // Where npm records what it has installed.
  const installed = packages('node_modules/.package-lock.json')
  const isMissing = ([path, { version, optional }]) =>
    path && !optional && installed[path]?.version !== version
  if (!Object.entries(packages('package-lock.json')).some(isMissing)) return
  console.log('Installing the npm packages …')
  execSync('npm ci --include=dev --loglevel=error', { stdio: 'inherit' })
}
