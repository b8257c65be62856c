/*
 * Checks that a list of actions survives encoding, JSON and decoding, and that a damaged log is
 * refused with the right message. The sample actions go through the whole round trip, and two spot
 * checks pin the written form and its length. The table of damaged logs then goes straight to the
 * decoder, one row per test.
 */
import { expect, test } from 'vitest'
import type { LoggedAction } from '../actions/action.ts'
import { decodeActionLog, encodeActionLog, encodedLogLength, LOG_TICK_LIMIT } from './action-log.ts'

const txid = 'ab'.repeat(32)
const raid = 'cd'.repeat(16)
/**
 * 63 is the highest place that decodes; the table below shows 64 refused. `y1` lies below `y0` on
 * purpose of the format: corners are kept in the order given.
 */
const corners = { x0: 1, y0: 2, x1: 63, y1: 0 }
const lost = { militia: 1, archer: 0, brute: 10_000 }

/**
 * Ticks may repeat but must not fall, or the decoder refuses the list. The last action sits
 * exactly on LOG_TICK_LIMIT, which is still allowed.
 */
const actions: LoggedAction[] = [
  { t: 0, k: 'charter' },
  { t: 0, k: 'name', name: '  Testburg ' },
  { t: 0, k: 'buy', amount: 1_000, txid },
  { t: 1, k: 'zone', ...corners, z: 10 },
  { t: 1, k: 'road', ...corners },
  { t: 1, k: 'wire', ...corners },
  { t: 1, k: 'doze', ...corners },
  { t: 2, k: 'build', kind: 'zoo', x: 3, y: 4 },
  { t: 2, k: 'tax', r: 0, c: 20, i: 9 },
  { t: 2, k: 'fund', dept: 'roads', pct: 120 },
  { t: 2, k: 'ord', id: 'curfew', on: true },
  { t: 3, k: 'ord', id: 'curfew', on: false },
  { t: 3, k: 'loan', amount: 25_000 },
  { t: 3, k: 'train', unit: 'archer', n: 30 },
  { t: 3, k: 'disband', unit: 'archer', n: 10_000 },
  { t: 9, k: 'loot', raid, amount: 5, lost },
  { t: LOG_TICK_LIMIT, k: 'raided', raid, amount: 100_000_000, lost },
]

test('every kind of action is read back from the log as it was written', () => {
  const log = encodeActionLog(actions)
  // The trip through JSON matters because a real log arrives as parsed text.
  expect(decodeActionLog(JSON.parse(JSON.stringify(log)))).toEqual(actions)
  expect(log[3]).toEqual([1, 'z', 1, 2, 63, 0, 10])
  expect(encodedLogLength(actions.slice(0, 2))).toBe('[[0,"V",2],[0,"n","  Testburg "]]'.length)
})

/**
 * The decoder stops at its first failed check, so that check decides the message. The upper-case
 * payment with amount 999 breaks two rules, and the payment is named because it is checked before
 * the amount.
 */
const wrong: [unknown, string][] = [
  [{}, 'a city log is an array'],
  [[null], 'a log entry is not an array'],
  [[{ t: 0, k: 'tax', r: 1, c: 1, i: 1 }], 'a log entry is not an array'],
  [[['x', 'z']], "a log entry's tick is wrong"],
  [[[LOG_TICK_LIMIT + 1, 'V', 2]], "a log entry's tick is wrong"],
  [
    [
      [3, 'l', 10_000],
      [2, 'l', 10_000],
    ],
    "a log entry's tick is wrong",
  ],
  [[[5, 'z', 1, 1, 64, 1, 1]], "a log entry's place is wrong"],
  [[[5, 'z', 1, 1, 2, '2', 1]], "a log entry's place is wrong"],
  [[[5, 'z', 1, 1, 2, 2]], 'a log entry has the wrong length: [5,"z",1,1,2,2]'],
  [[[5, 'b', 'constructor', 1, 1]], 'a log entry builds no such thing'],
  [[[5, 'n', ' '.repeat(9)]], 'a log entry gives no name'],
  [[[5, 'n', 'x'.repeat(65)]], 'a log entry gives no name'],
  [[[5, 'p', 999, txid.toUpperCase()]], 'a log entry pays with no payment'],
  [[[5, 'p', 999, txid]], "a log entry's amount is wrong"],
  [[[5, 'o', 'curfew', true]], "a log entry's switch is wrong"],
  [[[5, 'T', 'archer', 31]], "a log entry's troops is wrong"],
  [[[5, 'V', 3]], 'a log entry names no such charter'],
  [[[5, 'x', 3]], 'a log entry\'s kind is wrong: "x"'],
]
test.each(wrong)('%j: %s', (log, message) => {
  expect(() => decodeActionLog(log)).toThrow(message)
})
