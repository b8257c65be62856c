/*
 * Importing `./library-backend.ts` for its side effects replaces methods on the SDK's prototypes,
 * which both tests then reach through the SDK.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex } from '#common/bytes.ts'
import './library-backend.ts'

test('a payment that claims to be longer than it is does not stop the app', () => {
  // Its only proof claims to have 65,536 parts.
  const payment = fromHex(`01010101${'11'.repeat(32)}0100beef010101fe00000100`)
  expect(() => Transaction.fromAtomicBEEF(payment)).toThrow('That ends too soon.')
})

test('a transaction that was written as hex and then changed is written with its change', () => {
  const payment = new Transaction()
  expect(payment.toHex()).toBe('01000000000000000000')
  payment.addOutput({ satoshis: 5, lockingScript: LockingScript.fromHex('51') })
  // The second call must match too, as it may be answered from the remembered hex.
  expect([payment.toHex(), payment.toHex()]).toEqual(Array(2).fill('0100000000010500000000000000015100000000'))
})
