import { spawnSync } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'

/** Stops with a plain sentence if Node.js is too old. Vite would fail, too, but not say why. */
function checkNode() {
  const [major = 0, minor = 0] = process.versions.node.split('.').map(Number)
  if (major > 22 || (major === 22 && minor >= 12) || (major === 20 && minor >= 19)) return
  console.error(`Quenrix needs Node.js 20.19, 22.12 or newer. This is ${process.version}.`)
  process.exit(1)
}

/** Installs the packages of the lock file when they are missing or older than it. */
export function installPackages() {
  checkNode()
  const installed = 'node_modules/.package-lock.json'
  if (existsSync(installed) && sameVersions(installed, 'package-lock.json')) return
  console.log('Installing packages …')
  const { status } = spawnSync('npm ci --no-audit --no-fund --loglevel=error', { stdio: 'inherit', shell: true })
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
