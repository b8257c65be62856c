/*
 * Checks `paysFor` against transactions that were written to hex and read back. The wishes come
 * from `sendWish` and `scriptWish`, as the function expects, so both sides of the comparison have
 * their real form. The first table holds payments that must be recognised, the second ones that
 * must not.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { sendWish } from '#common/paying/send-wish.ts'
import { person } from '../../../../test/person.ts'
import { paysFor } from './pays-for.ts'
import { scriptWish } from './unsure.ts'

const [ann, dave, thief] = ['ann', 'dave', 'thief'].map((name) => person(name).address)
const lockOf = (address = '') => toHex(p2pkhScript(address))
const RECORD = '006a0401020304'

/** A signed payment with these outputs, as it is read from its note. */
const paying = (...outputs: [script: string, satoshis: number][]) =>
  Transaction.fromHex(
    new Transaction(
      1,
      [],
      outputs.map(([script, satoshis]) => ({ lockingScript: LockingScript.fromHex(script), satoshis })),
    ).toHex(),
  )

/**
 * The spaces have to be gone from the wish, because `isPaidBy` compares addresses exactly.
 */
const toDave = { to: ` ${dave} `, satoshis: 20_000 }
/**
 * Scripts are compared in lower case, so a request in capitals still matches.
 */
const post = { lockingScript: RECORD.toUpperCase(), satoshis: 0 }
const price = { lockingScript: lockOf(dave), satoshis: 700 }

// The outputs asked for must stand next to each other and in order, but may start at any place. In
// the last row the match starts at output 1, after the change.
test.each([
  ['a payment with its change', sendWish(toDave), paying([lockOf(dave), 20_000], [lockOf(ann), 5])],
  ['everything', sendWish({ to: toDave.to, sweep: true, fromSourceIds: ['a'] }), paying([lockOf(dave), 123])],
  [
    'a piece, with a fee for the house and a record',
    sendWish({
      ...toDave,
      toLockingScriptHex: '51AC',
      extraOutputs: [
        { to: ann ?? '', satoshis: 9 },
        { lockingScriptHex: RECORD, satoshis: 0 },
      ],
    }),
    paying(['51ac', 20_000], [lockOf(ann), 9], [RECORD, 0], [lockOf(ann), 5]),
  ],
  ['scripts', scriptWish([post, price]), paying([RECORD, 0], [lockOf(dave), 700], [lockOf(ann), 5])],
  ['a purchase, whose change comes first', scriptWish([price]), paying([lockOf(ann), 5], [lockOf(dave), 700])],
])('a noted payment is known again: %s', (_, wish, tx) => {
  expect(paysFor(tx, wish)).toBe(true)
})

// One output cannot answer for two wishes: in the last row, the second `price` is compared with
// the thief's output.
test.each([
  ['pays another', sendWish(toDave), paying([lockOf(thief), 20_000])],
  ['pays less', sendWish(toDave), paying([lockOf(dave), 1], [lockOf(thief), 19_999])],
  ['sends everything to another', sendWish({ ...toDave, sweep: true }), paying([lockOf(thief), 123])],
  ['pays only the first script', scriptWish([post, price]), paying([RECORD, 0], [lockOf(thief), 700])],
  ['pays once for two', scriptWish([price, price]), paying([lockOf(dave), 700], [lockOf(thief), 700])],
])('a payment does not stand for a request if it %s', (_, wish, tx) => {
  expect(paysFor(tx, wish)).toBe(false)
})
