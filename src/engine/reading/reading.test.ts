/*
 * Checks how a wallet decides what must be read from the chain again, and how coins and figures
 * are labelled. The wallet tests write what it remembers straight into its fields, such as
 * `listed`, `tokensAt` and `peeked`, then ask its methods for their verdict. The clock stands
 * still at NOW, so a limit can be tested to the millisecond.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { coin, phraseWallet } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { TokenMove } from '../records.ts'
import { markHolds } from './coin-holds.ts'
import type { ReadPass } from './pass.ts'
import { bigCountBucket, countBucket, durationBucket } from './rough-figures.ts'

const MINUTE = 60_000
const HOUR = 60 * MINUTE
const NOW = Date.UTC(2026, 0, 1)

beforeEach(() => void vi.useFakeTimers({ now: NOW }))
afterEach(() => void vi.useRealTimers())

/**
 * The cast hides that fields of a pass are missing here. A method that starts to read another one
 * gets undefined, not a type error.
 */
const pass = (part: Partial<ReadPass> = {}) =>
  ({ started: NOW, deep: false, full: false, partial: false, rows: [], ...part }) as ReadPass

const lists: [what: string, total: number, age: number, more: boolean, huge: boolean, delta: boolean, due: boolean][] =
  [
    ['short is kept up to date from changes', 100, 0, false, false, true, false],
    ['short is read again after an hour', 100, HOUR + 1, false, false, false, false],
    ['huge is still kept up to date from changes after an hour', 5_000, HOUR + 1, false, true, true, false],
    ['short but goes on counts as huge', 200, 0, true, true, true, false],
    ['huge is read again after a day', 5_000, 24 * HOUR + 1, false, true, true, true],
  ]

test.each(lists)('an asset list that is %s', async (_what, total, age, more, huge, delta, due) => {
  const { wallet } = await phraseWallet()
  const [address = ''] = wallet.allAddresses()
  wallet.listed.set(address, more ? { total, at: NOW - age, more } : { total, at: NOW - age })
  expect(wallet.hugeList(address)).toBe(huge)
  expect(wallet.busyDeltaOk(address, pass())).toBe(delta)
  expect(wallet.hugeDue([address, 'a stranger'], pass())).toEqual(due ? [address] : [])
  expect(wallet.busyDeltaOk(address, pass({ deep: true }))).toBe(false)
})

/**
 * A count exactly one minute old still holds; one millisecond more makes it due. In the third row
 * the count came at NOW but was asked for at NOW - 1, before the move was seen. In the last row
 * the count is long out of date, so it is the refusal that prevents another.
 */
const counts: [what: string, move: Partial<TokenMove>, counted: number, due: boolean][] = [
  ['just counted are not counted again', {}, NOW - MINUTE, false],
  ['counted over a minute ago are counted again', {}, NOW - MINUTE - 1, true],
  ['seen since the last count are counted again', { seen: NOW }, NOW, true],
  ['refused are not counted again', { invalid: true }, 0, false],
]

test.each(counts)('tokens whose move was %s', async (_what, move, counted, due) => {
  const { wallet } = await phraseWallet()
  wallet.tokenMoves.set('in:x_0', { id: 't', amt: '5', owner: 'a', dir: 'in', at: NOW, txid: 'x', ...move })
  wallet.tokensAt.set('a', counted)
  wallet.countAskedAt.set('a', counted - 1)
  expect(wallet.movesDue('a', NOW)).toBe(due)
  expect(wallet.movesNudge()).toBe(due)
})

const look = (wallet: MasterWallet, ago: number, count = Number.POSITIVE_INFINITY) => {
  const rows = wallet
    .allAddresses()
    .slice(0, count)
    .map((address) => ({ address, balance: { confirmed: 1, unconfirmed: 0 } }))
  wallet.peeked = { at: NOW - ago, rows }
  return rows
}

test('the balances of a look are used for one read, if they are fresh and complete', async () => {
  const { wallet } = await phraseWallet()
  const rows = look(wallet, 9_000)
  // A full pass gets nothing but leaves the look in place, which is why the next call can still
  // use it. That call takes it, and the third finds none.
  expect(wallet.recentBalances(wallet.allAddresses(), pass({ full: true }))).toBeNull()
  expect(wallet.recentBalances(wallet.allAddresses(), pass())).toEqual(rows)
  expect(wallet.recentBalances(wallet.allAddresses(), pass())).toBeNull()
  look(wallet, 11_000)
  expect(wallet.recentBalances(wallet.allAddresses(), pass())).toBeNull()
  look(wallet, 9_000, 3)
  expect(wallet.recentBalances(wallet.allAddresses(), pass())).toBeNull()
  expect(wallet.peeked).toBeNull()
})

test('once all balances were read, they are remembered for the next look to compare with', async () => {
  const { wallet } = await phraseWallet()
  const rows = look(wallet, 0)
  // One address is missing here, and the later pass brings just that one. Together they cover all
  // 14, and then the text is written.
  wallet.rememberBalances(pass({ rows: rows.slice(1) }))
  expect(wallet.lastPeek).toBe('')
  wallet.pendingAt.set('a', { n: -500, at: NOW - MINUTE }).set('b', { n: 5, at: NOW - 11 * MINUTE })
  wallet.rememberBalances(pass({ rows: rows.slice(0, 1) }))
  // Fourteen balances, then the pending amounts: `a` is a minute old and listed, `b` is eleven
  // minutes old and left out.
  expect(wallet.lastPeek).toMatch(/^(\w+:1\/0\|){13}\w+:1\/0#a:-500$/)
  expect(wallet.lastFullPeek).toBe(NOW)
})

// For an unidentified coin the amount decides: 10 satoshis are protected, 546 are not. An ordinal
// is protected at 546 too.
test.each([
  [546, 'unidentified', undefined],
  [10, 'unidentified', 'Holds an unidentified asset'],
  [546, 'ordinal', 'Holds an ordinal'],
  [1, 'token', 'Holds a token'],
] as const)('a coin of %d satoshis, marked as %s, is protected for this reason: %s', (satoshis, kind, reason) => {
  expect(markHolds(coin(1, { satoshis }), kind).protectedReason).toBe(reason)
})

const figures: [bucket: (figure: number) => string, figure: number, text: string][] = [
  [durationBucket, 999, '<1s'],
  [durationBucket, 1_000, '1-2s'],
  [durationBucket, 300_000, '5m+'],
  [countBucket, 10, '1-10'],
  [countBucket, 11, '11-50'],
  [countBucket, 201, '200+'],
  [bigCountBucket, 999, '200+'],
  [bigCountBucket, 1_000, '1k-5k'],
]

test.each(figures)('the figure $1 is reported as $2', (bucket, figure, text) => expect(bucket(figure)).toBe(text))
