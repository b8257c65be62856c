/*
 * Pins the exact bytes that potScriptHex writes for two and for three keys, and checks that
 * canHoldPot refuses one key, a repeated key, four keys or a malformed key.
 */
import { expect, test } from 'vitest'
import { canHoldPot, potScriptHex } from './prediction-pot.ts'

const TXID = '11'.repeat(32)
const [A, B, C] = ['a', 'b', 'c'].map((digit) => `02${digit.repeat(64)}`) as [string, string, string]

test('a prediction pot is locked to two of two keys, or two of three', () => {
  expect(potScriptHex(TXID, [A, B])).toBe(`20${TXID}755221${A}21${B}52ae`)
  expect(potScriptHex(TXID, [A, B, C])).toBe(`20${TXID}755221${A}21${B}21${C}53ae`)
  expect([[A], [A, A], [A, B, C, `03${'d'.repeat(64)}`], [A, 'x']].map(canHoldPot)).toEqual([
    false,
    false,
    false,
    false,
  ])
})
