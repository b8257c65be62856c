import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdir, readFile, stat, writeFile } from 'node:fs/promises'
import { join } from 'node:path'

const SOURCES = ['src', 'public', 'index.html', 'vite.config.ts', 'package-lock.json']
const FOLDER = 'dist-localnet'
const BUILT_FROM = join(FOLDER, 'built-from.txt')

/** Changes whenever a source file does. */
async function fingerprint(): Promise<string> {
  const hash = createHash('sha256')
  for (const source of SOURCES) {
    const found = await stat(source)
    const files = found.isDirectory() ? (await readdir(source, { recursive: true })).sort() : ['']
    for (const file of files) {
      const { size, mtimeMs } = await stat(join(source, file))
      hash.update(`${source}/${file} ${size} ${mtimeMs}\n`)
    }
  }
  return hash.digest('hex')
}

/** Builds the app for the local network unless it is up to date, and answers the folder. */
export async function buildApp(): Promise<string> {
  const sources = await fingerprint()
  const built = await readFile(BUILT_FROM, 'utf8').catch(() => '')
  if (built === sources) return FOLDER
  console.log('Building the app …')
  // A process of its own: this one runs in development mode, and React would be built so.
  const { NODE_ENV: _, ...env } = process.env
  const build = spawn(process.execPath, ['node_modules/vite/bin/vite.js', 'build', '--mode', 'localnet'], { env })
  let said = ''
  for (const stream of [build.stdout, build.stderr]) stream.on('data', (text) => (said += text))
  const status = await new Promise((resolve) => build.on('close', resolve))
  if (status !== 0) throw new Error(`The app could not be built.\n${said}`)
  await writeFile(BUILT_FROM, sources)
  return FOLDER
}
