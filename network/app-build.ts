import { spawn } from 'node:child_process'
import { createHash } from 'node:crypto'
import { readdirSync, statSync } from 'node:fs'
import { readdir, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'

const SOURCES = [
  'src',
  'public',
  'scripts',
  'index.html',
  'vite.config.ts',
  'tsconfig.json',
  'package.json',
  'package-lock.json',
]
const FOLDER = 'dist-localnet'
const BUILDS_KEPT = 40

/**
 * Changes whenever a source file does. Reads them all in one go, because waiting for each would take long while the
 * network is busy.
 */
function fingerprint(): string {
  const hash = createHash('sha256')
  for (const source of SOURCES) {
    const files = statSync(source).isDirectory() ? readdirSync(source, { recursive: true }).map(String).sort() : ['']
    for (const file of files) {
      const { size, mtimeMs } = statSync(join(source, file))
      hash.update(`${source}/${file} ${size} ${mtimeMs}\n`)
    }
  }
  return hash.digest('hex')
}

/**
 * Builds the app for the local network unless it is up to date, and returns the folder. `settings` are environment
 * variables of the build, such as VITE_KEY_COST.
 */
export async function buildApp(settings: Readonly<Record<string, string>> = {}): Promise<string> {
  const name = [fingerprint().slice(0, 16), ...Object.values(settings)].join('-')
  const folder = join(FOLDER, name)
  if (await exists(folder)) return folder
  console.log('Building the app …')
  const unfinished = `${folder}.${process.pid}`
  // Builds in a process of its own, without NODE_ENV: this process runs in development mode, and React would be built
  // that way, too.
  const { NODE_ENV: _, ...env } = process.env
  // Each build writes into its own folder, so that several can run at the same time.
  const args = ['build', '--mode', 'localnet', '--outDir', unfinished, '--bypass-lock']
  const build = spawn(process.execPath, ['node_modules/vite/bin/vite.js', ...args], { env: { ...env, ...settings } })
  let said = ''
  for (const stream of [build.stdout, build.stderr]) stream.on('data', (text) => (said += text))
  const status = await new Promise((resolve) => build.on('close', resolve))
  if (status !== 0) {
    await rm(unfinished, { recursive: true, force: true })
    throw new Error(`The app could not be built.\n${said}`)
  }
  const isRenamed = await rename(unfinished, folder).then(
    () => true,
    () => false,
  )
  if (!isRenamed) {
    // Windows refuses while a virus scanner reads the new files.
    if (!(await exists(folder))) return unfinished
    // Another process has finished the same build in the meantime.
    await rm(unfinished, { recursive: true })
  }
  await removeOldBuilds()
  return folder
}

const exists = (path: string): Promise<boolean> =>
  stat(path).then(
    () => true,
    () => false,
  )

/**
 * Removes all but the newest builds. It keeps many, because an app that is being served still needs its files while
 * newer ones are built.
 */
async function removeOldBuilds(): Promise<void> {
  const builds = await Promise.all(
    (await readdir(FOLDER)).map(async (name) => {
      const path = join(FOLDER, name)
      // Another process may be removing this build, too.
      return {
        path,
        at: await stat(path).then(
          ({ mtimeMs }) => mtimeMs,
          () => 0,
        ),
      }
    }),
  )
  const old = builds.sort((a, b) => b.at - a.at).slice(BUILDS_KEPT)
  await Promise.all(old.map(({ path }) => rm(path, { recursive: true, force: true })))
}
