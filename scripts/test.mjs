// npm test: types, lint and units side by side with the build; then the whole app in a real browser.
import { spawn } from 'node:child_process'
import { findChromium } from './chromium.mjs'
import { installPackages } from './packages.mjs'

installPackages()
process.env.CHROMIUM = findChromium()

/** Runs a tool of this project and keeps its words, so that those of steps side by side don't mix. */
function step(name, command, ...args) {
  const began = Date.now()
  return new Promise((resolve) => {
    const child = spawn('npx', ['--no-install', command, ...args], { shell: process.platform === 'win32' })
    let said = ''
    child.stdout.on('data', (text) => (said += text))
    child.stderr.on('data', (text) => (said += text))
    child.on('close', (status) => {
      const seconds = ((Date.now() - began) / 1000).toFixed(0)
      console.log(`\n== ${name}: ${status === 0 ? 'passed' : 'FAILED'} (${seconds} s)\n${said.trim()}`)
      resolve(status === 0)
    })
  })
}

const first = await Promise.all([
  step('types', 'tsc'),
  step('lint', 'biome', 'ci', '--colors=off', '--max-diagnostics=50', '.'),
  step('build', 'vite', 'build'),
  step('units', 'vitest', 'run'),
])
const app = await step('the whole app', 'vitest', 'run', '--config', 'vitest.app.config.ts')
const results = [...first, app]
console.log(`\n${results.filter(Boolean).length} passed, ${results.filter((ok) => !ok).length} failed`)
process.exit(results.every(Boolean) ? 0 : 1)
