/*
 * Checks `isEcho` with a sent message in several spellings of Base64, and with equal texts that
 * are read in different orders.
 */
import '../../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { toBase64 } from '#common/bytes.ts'
import { isEcho, keepOwnBox } from './own-boxes.ts'

/**
 * The first byte, 250, starts with six bits worth 62, which Base64 writes as `+`. 100 bytes leave
 * one over after 33 threes, so the text ends in `==`.
 */
const BYTES = Uint8Array.from({ length: 100 }, (_, at) => (at * 7 + 250) % 256)
const BOX = toBase64(BYTES)
let id = 0

test.each([
  ['as it was', BOX],
  ['with a blank', ` ${BOX}`],
  ['in two lines', `${BOX.slice(0, 60)}\n${BOX.slice(60)}`],
  ['without its end', BOX.replace(/=+$/, '')],
  ['in the letters of addresses', BOX.replaceAll('+', '-').replaceAll('/', '_')],
])('an own message that the network sends back %s is not taken for one of the other person', (_, body) => {
  localStorage.clear()
  expect(BOX).toMatch(/[+/].*=$/)
  keepOwnBox(BOX)
  expect(isEcho({ id: ++id, body })).toBe(true)
})

test('a message of the other person only counts as an echo when it comes a second time', () => {
  const body = toBase64(BYTES.toReversed())
  const first = ++id
  expect([isEcho({ id: first, body }), isEcho({ id: first, body }), isEcho({ id: ++id, body })]).toEqual([
    false,
    false,
    true,
  ])
})

test('the older of two equal messages is the original, also when it is read last', () => {
  const body = toBase64(BYTES.map((byte) => byte ^ 1))
  const older = ++id
  const newer = ++id
  // With ids 8 and 9, say: reading 9 stores 9, reading 8 lowers that to 8, and reading 9 again
  // finds 8, so it is an echo.
  expect([newer, older, newer].map((read) => isEcho({ id: read, body }))).toEqual([false, false, true])
})
