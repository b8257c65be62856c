/*
 * Runs scripts/run.mjs in a temporary checkout whose node_modules is a link to this one's, so that
 * anything written there would show up here.
 */
import { execFileSync } from 'node:child_process'
import { cpSync, mkdtempSync, readdirSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'

test('a script runs with packages that belong to another checkout, and writes nothing there', () => {
  const cwd = mkdtempSync(join(tmpdir(), 'checkout-'))
  onTestFinished(() => rmSync(cwd, { recursive: true }))
  // The lock file comes along because the script compares it with the installed packages, and
  // would install them anew if they differed.
  for (const one of ['scripts', 'package.json', 'package-lock.json']) cpSync(one, join(cwd, one), { recursive: true })
  symlinkSync(resolve('node_modules'), join(cwd, 'node_modules'), 'junction')
  // `satisfies` exists only in TypeScript, so the greeting also shows that the types were removed.
  writeFileSync(join(cwd, 'greeting.ts'), 'console.log("hello" satisfies string)')
  const said = execFileSync(process.execPath, ['scripts/run.mjs', 'greeting.ts'], { cwd, encoding: 'utf8' })
  expect(said).toBe('hello\n')
  expect(readdirSync('node_modules').filter((name) => name.includes('greeting'))).toEqual([])
})
