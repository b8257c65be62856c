import { Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { fromHex } from '#common/bytes.ts'
import './library-backend.ts'

test('a payment that claims to be longer than it is does not stop the app', () => {
  // Its only proof claims to have 65,536 parts.
  const payment = fromHex(`01010101${'11'.repeat(32)}0100beef010101fe00000100`)
  expect(() => Transaction.fromAtomicBEEF(payment)).toThrow('That ends too soon.')
})
