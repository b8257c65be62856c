// A wallet file also brings the notes of unfinished payments. They must not give way to the notes that are already
// there.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { isNote } from '#facade/payment-notes.ts'

/** The notes of the wallet's own payments begin like this. No file has to bring them: the chain shows the payments. */
const OWN = 'quenrix.wallet.'
const SOURCE = join(import.meta.dirname, '../src')

test('what is written down before a payment leaves is joined with the notes of another wallet file', () => {
  const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'))
  const paying = files
    .map((file) => readFileSync(join(SOURCE, file), 'utf8'))
    .filter((code) => /\.mustAdd\(|writeNote,?\s*\)/.test(code))
  const lists = paying.flatMap((code) => [...code.matchAll(/storedList\(\s*'([^']+)'/g)].map(([, name = '']) => name))
  expect(lists).toContain('quenrix.paid.pools.v1')
  expect(lists.filter((name) => !isNote(name) && !name.startsWith(OWN))).toEqual([])
})
