import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

/** Installs the packages of the lock file when they are missing or older than it. */
export function installPackages() {
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && sameVersions(installed, 'package-lock.json')) return
  console.log('Installing packages …')
  const { status } = spawnSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], {
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (status !== 0) {
    console.error('The packages could not be installed: npm needs the network once.')
    process.exit(1)
  }
}

function sameVersions(installed, wanted) {
  const versions = (file) => JSON.parse(readFileSync(file, 'utf8')).packages
  const have = versions(installed)
  return Object.entries(versions(wanted)).every(
    ([path, entry]) => path === '' || entry.optional || have[path]?.version === entry.version,
  )
}
