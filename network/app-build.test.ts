import { existsSync, mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { buildApp } from './app-build.ts'

vi.mock('node:fs/promises', async (load) => ({
  ...(await load<typeof import('node:fs/promises')>()),
  rename: () => Promise.reject(new Error('EPERM: operation not permitted, rename')),
}))

test('the app is there even if Windows lets nobody rename its new folder', async () => {
  const checkout = mkdtempSync(join(tmpdir(), 'checkout-'))
  const before = process.cwd()
  process.chdir(checkout)
  onTestFinished(() => {
    process.chdir(before)
    rmSync(checkout, { recursive: true })
  })
  for (const folder of ['src', 'public', 'scripts', 'node_modules/vite/bin']) mkdirSync(folder, { recursive: true })
  for (const name of ['index.html', 'vite.config.ts', 'tsconfig.json', 'package.json', 'package-lock.json'])
    writeFileSync(name, '')
  // Stands in for a build of half a minute.
  const build = "require('node:fs').mkdirSync(process.argv[process.argv.indexOf('--outDir') + 1], { recursive: true })"
  writeFileSync('node_modules/vite/bin/vite.js', build)
  expect(existsSync(await buildApp())).toBe(true)
})
