// npm test: types, lint and units side by side with the build; then the whole app in a real browser.
import { spawn } from 'node:child_process'
import { existsSync, mkdtempSync, readFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, relative } from 'node:path'
import { findChromium } from './chromium.mjs'
import { installPackages } from './packages.mjs'

installPackages()
process.env.CHROMIUM = findChromium()

/** The last lines of what failed, printed again at the end: some logs only keep the end of a long run. */
const lastWords = []
const LAST_LINES = 60

/** Runs a tool of this project and prints its output once it is done, so that steps side by side don't mix theirs. */
function step(name, tool, ...args) {
  const began = Date.now()
  return new Promise((resolve) => {
    const child = spawn(process.execPath, [`node_modules/${tool}`, ...args])
    let said = ''
    child.stdout.on('data', (text) => (said += text))
    child.stderr.on('data', (text) => (said += text))
    child.on('close', (status) => {
      const seconds = ((Date.now() - began) / 1000).toFixed(0)
      const title = `\n== ${name}: ${status === 0 ? 'passed' : 'FAILED'} (${seconds} s)`
      console.log(`${title}\n${said.trim()}`)
      if (status !== 0) lastWords.push(title, ...said.trim().split('\n').slice(-LAST_LINES))
      resolve(status === 0)
    })
  })
}

/** The test files that did not pass, from a report; none if the run ended before it could write one. */
function failedFiles(path) {
  if (!existsSync(path)) return []
  const { testResults } = JSON.parse(readFileSync(path, 'utf8'))
  return testResults.filter(({ status }) => status !== 'passed').map(({ name }) => relative(process.cwd(), name))
}

const first = await Promise.all([
  step('types', 'typescript/bin/tsc'),
  step('lint', '@biomejs/biome/bin/biome', 'ci', '--colors=off', '--max-diagnostics=50', '.'),
  step('build', 'vite/bin/vite.js', 'build'),
  step('units', 'vitest/vitest.mjs', 'run'),
])
const APP = ['vitest/vitest.mjs', 'run', '--config', 'vitest.app.config.ts']
const report = join(mkdtempSync(join(tmpdir(), 'walks-')), 'report.json')
let app = await step('the whole app', ...APP, '--reporter=default', '--reporter=json', `--outputFile.json=${report}`)
// Real browsers can fail just because the machine is busy: what failed next to all the others runs again alone, and
// then has to pass. Both runs are printed.
const failed = app ? [] : failedFiles(report)
if (failed.length > 0) app = await step('what failed of it, once more', ...APP, '--maxWorkers=1', ...failed)
const results = [...first, app]
if (results.includes(false)) console.log(lastWords.join('\n'))
console.log(`\n${results.filter(Boolean).length} passed, ${results.filter((ok) => !ok).length} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
