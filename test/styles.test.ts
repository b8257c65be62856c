/*
 * Searches the text of the style sheets under src for one selector pattern.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'

const SOURCE = join(import.meta.dirname, '../src')

test('no style rule is about any element after any other, because that would slow down the whole page', () => {
  const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.css'))
  // Without this, finding no files would pass the next check.
  expect(files.length).toBeGreaterThan(100)
  // `* + *` and `*~*` match, `li + li` does not.
  expect(files.filter((file) => /\*\s*[+~]\s*\*/.test(readFileSync(join(SOURCE, file), 'utf8')))).toEqual([])
})
