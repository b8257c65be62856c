/*
 * Checks the texts about the house's money: what was collected, how much an amount can write, and
 * why a top-up failed. Parts are reported in a fixed order, payments before gifts, and one success
 * is enough for a good tone.
 */
import { expect, test } from 'vitest'
import { collectedText, topUpFailure, writingFor } from './house.ts'

const swept = { satoshis: 1234567, swept: 2 }
const failed = { satoshis: 0, swept: 0, error: 'the chain did not answer' }
test.each([
  [{}, 'good', 'Nothing was waiting to be collected.'],
  [{ gifts: { satoshis: 0, swept: 0 } }, 'good', 'Nothing was waiting to be collected.'],
  [
    { payments: failed, gifts: swept },
    'good',
    'Collected. Ombrick payments: the chain did not answer. Gifts: 1,234,567 sats from 2 coins.',
  ],
  [{ gifts: failed }, 'bad', 'Gifts: the chain did not answer.'],
] as const)('says what was collected: %j', (answer, tone, text) => {
  expect(collectedText(answer)).toEqual({ tone, text })
})

// The second amount comes to 21.99998 MB at 50 sats per KB; rounding to the nearest tenth would
// promise 22.
test('says how much can be written for the money, at the rate of the house and rounded down', () => {
  expect(writingFor(1_000_000, {})).toBe('10 MB')
  expect(writingFor(1_099_999, { rate: { satsPerKb: 50 } })).toBe('21.9 MB')
})

test('if the wallet has too little for a top-up, the user is told so; other errors are shown unchanged', () => {
  expect(topUpFailure('Not enough spendable BSV')).toContain('There is not that much')
  expect(topUpFailure('The network said 503.')).toBe('The network said 503.')
})
