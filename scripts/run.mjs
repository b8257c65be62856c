// Runs a TypeScript file of this project: node scripts/run.mjs network/start.ts [arguments …]
import { mkdirSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { pathToFileURL } from 'node:url'
import { threadId } from 'node:worker_threads'
import { installPackages } from './packages.mjs'

installPackages()
// Newer versions of Node.js have a storage of their own, and warn whenever a package looks for one.
Reflect.deleteProperty(globalThis, 'localStorage')
// The build below would set this to production, also for what Vite does later in this process.
process.env.NODE_ENV ??= 'development'
const { build } = await import('vite')
const [file, ...rest] = process.argv.slice(2)
process.argv.splice(1, process.argv.length, resolve(file), ...rest)

/** Tells each file where it lies, because some read what lies next to them. */
const ownPlaces = {
  name: 'own-places',
  transform: {
    filter: { code: 'import.meta.' },
    handler: (code, id) => ({
      code: code
        .replaceAll('import.meta.url', JSON.stringify(pathToFileURL(id).href))
        .replaceAll('import.meta.dirname', JSON.stringify(dirname(id))),
      map: null,
    }),
  },
}

// Puts the file and all that it imports into one, because Node.js loads hundreds of files far more slowly.
const output = { codeSplitting: false, sourcemapExcludeSources: true }
const { output: made } = await build({
  configFile: false,
  mode: 'development',
  logLevel: 'warn',
  plugins: [ownPlaces],
  build: { ssr: file, write: false, sourcemap: 'inline', rolldownOptions: { output } },
})
// Not in node_modules, which another user may own, or another checkout may share.
const script = resolve(`.cache/${file.replaceAll(/\W/g, '-')}.mjs`)
mkdirSync(dirname(script), { recursive: true })
// Several processes may run the same file: none of them may load a script that is only half written.
const unfinished = `${script}.${process.pid}-${threadId}`
writeFileSync(unfinished, made[0].code)
renameSync(unfinished, script)
// Errors then name the project's own files.
process.setSourceMapsEnabled(true)
await import(pathToFileURL(script).href)
