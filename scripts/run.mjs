// Runs a TypeScript file of this project: node scripts/run.mjs network/start.ts [arguments …]
import { resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { installPackages } from './packages.mjs'

installPackages()
// Newer versions of Node.js have a storage of their own, and warn whenever a package looks for one.
Reflect.deleteProperty(globalThis, 'localStorage')
const { runnerImport } = await import('vite')
const [file, ...rest] = process.argv.slice(2)
process.argv.splice(1, process.argv.length, resolve(file), ...rest)
await runnerImport(pathToFileURL(resolve(file)).href, {
  configFile: false,
  root: process.cwd(),
  logLevel: 'error',
  server: { watch: null },
})
