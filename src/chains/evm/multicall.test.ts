/*
 * Checks the exact text of a call for two balances, and that an answer gives null for each balance
 * it does not properly hold.
 */
import { expect, test } from 'vitest'
import { balancesCall, balancesIn } from './multicall.ts'

const word = (hex: string) => hex.padStart(64, '0')

// Both texts were made with viem, from the contract's published interface.
test('two balances are asked in one call, and read from its answer', () => {
  const question = `70a08231${word('ab'.repeat(20))}${'0'.repeat(56)}`
  const callTo = (token: string) => [word(token.repeat(20)), word('1'), word('60'), word('24'), question].join('')
  expect(balancesCall([`0x${'11'.repeat(20)}`, `0x${'22'.repeat(20)}`], `0x${'ab'.repeat(20)}`)).toBe(
    `0x82ad56cb${['20', '2', '40', '100'].map(word).join('')}${callTo('11')}${callTo('22')}`,
  )
  // The rows start at bytes 128 and 256: the first reports success and 32 bytes holding 7, the
  // second reports failure.
  const answer = `0x${['20', '2', '40', 'c0', '1', '40', '20', '7', '0', '40', '0'].map(word).join('')}`
  expect(balancesIn(answer, 2)).toEqual([7n, null])
  // The cut leaves 298 digits, not whole words of 64, so nothing is read.
  expect(balancesIn(answer.slice(0, 300), 2)).toEqual([null, null])
  expect(balancesIn('0x', 1)).toEqual([null])
})
