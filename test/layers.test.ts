/*
 * Reads the source files under src/ as text, finds their imports with a regular expression, and
 * checks them against the table in layers.ts. The map of imports is built once, when the module
 * loads, and shared by the tests. Some tests look at each file's direct imports; others follow
 * them from a starting file to everything it reaches. The last test feeds sample lines through the
 * same two functions, so that a broken pattern or rule shows up.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join, posix } from 'node:path'
import { expect, test } from 'vitest'
import { coreOf, FOR_TESTS, LAYERS, mayImport } from './layers.ts'

const SOURCE = join(import.meta.dirname, '../src')

/** Static, dynamic and type imports, exports from elsewhere, and workers. */
const IMPORTS = /(?:^|[^.\w])(?:from|import|new URL)\s*\(?\s*(?:\/\*.*?\*\/\s*)?(['"`])((?:#|\.\.?\/)[^'"`\n]+)\1/g

/**
 * Gives paths relative to src/, the form that `mayImport` expects. In ui/x.tsx both '#engine/a.ts'
 * and '../engine/a.ts' become engine/a.ts. A path that starts with ../ lies outside src/.
 */
const importsOf = (file: string, text: string): string[] =>
  [...text.matchAll(IMPORTS)].map(([, , address = '']) => {
    // A suffix such as ?url is for the bundler and would keep the path from matching a file.
    const path = address.replace(/\?.*$/, '')
    return path.startsWith('#') ? path.slice(1) : posix.join(posix.dirname(file), path)
  })

/**
 * Paths get forward slashes on every system, because the table and the map's keys are written that
 * way.
 */
const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' })
  .map((file) => file.replaceAll('\\', '/'))
  .filter((file) => /\.tsx?$/.test(file) && !FOR_TESTS.test(file))

const imports = new Map(files.map((file) => [file, importsOf(file, readFileSync(join(SOURCE, file), 'utf8'))]))

test('every import goes to a lower layer, and no app imports another', () => {
  // Targets outside src/ have no row in the table, so they are left out here.
  const wrong = [...imports].flatMap(([file, targets]) =>
    targets
      .filter((target) => !target.startsWith('../') && !mayImport(file, target))
      .map((target) => `${file} imports ${target}`),
  )
  expect(wrong).toEqual([])
})

test('the product contains nothing of the local network', () => {
  const product = new Set(['boot/start.ts'])
  // A Set's loop also visits entries added while it runs, so this follows imports to the end, and
  // each file once even when imports form a circle. Targets that are not in the map add nothing.
  for (const file of product) for (const target of imports.get(file) ?? []) product.add(target)
  expect([...product].filter((file) => file.startsWith('../network'))).toEqual([])
  // The imports have to lead from the start to everywhere, or this test says nothing.
  expect(product).toContain('engine/master-wallet.ts')
})

const PACKAGE = /\bfrom '[^#.]/
/** A clock, chance, the page, and calculations whose last digit differs from browser to browser. */
const UNSTEADY =
  /\bDate\b|\bperformance\.|\bcrypto\.|\blocalStorage\b|\bdocument\.|\bMath\.(?:random|a?(?:sin|cos|tan)h?|atan2|pow|exp|log|cbrt|hypot)|\*\* ?0?\./
test('the rules of games use nothing that differs between devices', () => {
  const matches = (what: RegExp) => (file: string) => what.test(readFileSync(join(SOURCE, file), 'utf8'))
  const cores = files.filter(coreOf)
  const reached = new Set(cores)
  for (const file of reached) for (const target of imports.get(file) ?? []) reached.add(target)
  // Packages are forbidden in the cores themselves, unsteady functions also in everything the
  // cores import.
  expect([...cores.filter(matches(PACKAGE)), ...[...reached].filter(matches(UNSTEADY))]).toEqual([])
  // Without any cores the check above would pass with nothing checked.
  expect(cores).not.toEqual([])
})

test('the code for other chains does without the BSV library, whose licence only allows Bitcoin SV', () => {
  const reached = new Set(['chains/coins.ts'])
  for (const file of reached) for (const target of imports.get(file) ?? []) reached.add(target)
  const usesLibrary = (file: string) => /['"]@bsv\//.test(readFileSync(join(SOURCE, file), 'utf8'))
  expect([...reached].filter(usesLibrary)).toEqual([])
  // Shows that the walk really got from the start into the chains' own code.
  expect(reached).toContain('chains/evm/coins.ts')
})

test('only files that are named as helpers for tests load a test library or the local network', () => {
  // The file list already leaves out tests, stages and *.testing.ts, so any match is an ordinary
  // source file.
  const strays = files.filter((file) => imports.get(file)?.some((target) => /^\.\.\/(?:test|network)\//.test(target)))
  expect(strays).toEqual([])
})

/**
 * Code that asks the reader directly. `readerAnswer` and `askReader` also give up on a silent reader, and ask the
 * second host.
 */
const ASKS_BY_ITSELF = /\brequest\(\s*`?(?:\$\{)?hosts\.reader\b/
test('all code asks the reader through the functions in src/reader', () => {
  const text = (file: string) => readFileSync(join(SOURCE, file), 'utf8')
  expect(files.filter((file) => !file.startsWith('reader/') && ASKS_BY_ITSELF.test(text(file)))).toEqual([])
})

test('every room of the code has its row in the table of layers', () => {
  // Files directly in src/ belong to no room and are skipped.
  const rooms = new Set(files.filter((file) => file.includes('/')).map((file) => file.split('/')[0] ?? ''))
  expect([...rooms].filter((room) => !(room in LAYERS))).toEqual([])
})

test.each([
  ["import type { A } from '../engine/a.ts'", 'ui/x.tsx', false],
  ["const a = await import('#engine/a.ts')", 'ui/x.tsx', false],
  ["import '../chat/chat.css'", 'apps/market/x.tsx', false],
  ["import { a } from '#chain/keys/curve.ts'", 'apps/market/x.tsx', false],
  ["import { a } from '../map/a.ts'", 'apps/city/sim/x.ts', false],
  ["import { a } from './a.testing.ts'", 'apps/market/x.tsx', false],
  ["import { a } from './parts/a.ts'", 'apps/market/x.tsx', true],
  ["export { a } from '#chain/scripts/walk.ts'", 'ui/x.tsx', true],
])('the import "%s" in %s is allowed: %s', (text, file, allowed) => {
  expect(importsOf(file, text).every((target) => mayImport(file, target))).toBe(allowed)
  // `every` is true for an empty list, so an import that the pattern overlooked would pass as
  // allowed without this count.
  expect(importsOf(file, text)).toHaveLength(1)
})
