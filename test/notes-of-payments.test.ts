// What only a phone has noted is lost with it. So the notes of payments are also kept at the network, under their
// names.
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { isNote } from '#facade/payment-notes.ts'

/** How finished payments ended. This list stays on the phone, since the next phone shows them in its Activity. */
const THROUGH = 'quenrix.wallet.behind-lock.v1'
const SOURCE = join(import.meta.dirname, '../src')

test("what is written down before a payment leaves is also kept for the user's next phone", () => {
  const files = readdirSync(SOURCE, { recursive: true, encoding: 'utf8' }).filter((file) => file.endsWith('.ts'))
  const paying = files
    .map((file) => readFileSync(join(SOURCE, file), 'utf8'))
    .filter((code) => /\.mustAdd\(|writeNote,?\s*\)/.test(code))
  const lists = paying.flatMap((code) => [...code.matchAll(/storedList\(\s*'([^']+)'/g)].map(([, name = '']) => name))
  expect(lists).toContain('quenrix.paid.pools.v1')
  expect(lists.filter((name) => !isNote(name))).toEqual([THROUGH])
})
