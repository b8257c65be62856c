// Made-up books of the founders, for tests and the stage. #2 holds more of the money on chain than #1, and has paid
// about half of #1's share of the Zorta money.
import { readAs } from '#common/shape.ts'
import { Split, type SplitRecord } from './record.ts'

/**
 * Used as the founders' seats in the sample books, and by tests that need a payment to go to one
 * of them.
 */
export const ADDRESSES = { one: '14uPUKFounderNumberOneSKw7', two: '16xTwoFounderNumberTwoPq2c' }

/**
 * The figures depend on each other, so change them together. Zorta's 21,000 cents make a half of
 * 10,500; less 5000 paid and 2490 waiting, 3010 are open. With the chain's 1200 that makes the
 * 4210 in `ahead`. The 60,240 and 21,000 cents of the two sources make the 81,240 that came in.
 * The line ends at 12 times 4,000,000, which is the chain's `ahead2`.
 */
const RECORD = {
  seats: ADDRESSES,
  rate: { satsPerUsd: 4_000_000 },
  ahead: { seat: 2, usdCents: 4210 },
  even: false,
  share: { one: 44.8 },
  in: { usdCents: 81_240 },
  sources: [
    {
      id: 'chain',
      sats: 2_409_600_000,
      usdCents: 60_240,
      payments: 8204,
      one: 1_060_224_000,
      two: 1_108_416_000,
      house: 240_960_000,
    },
  ],
  chain: {
    ahead2: 48_000_000,
    ahead2Cents: 1200,
    returning: 0,
    advance: 48_000_000,
    freshDrops: { advance: 48_000_000, owed: 0 },
  },
  zorta: { in: 21_000, two: 10_500, due1: 10_500, paid1: 5000, waiting1: 2490, waitingIn: 0, ahead2: 3010 },
  other2: 0,
  income: [
    { id: 'a', usdCents: 12_000, day: '2026-12-02', note: 'November', by: 2, counted: true },
    { id: 'b', usdCents: 6400, day: '2026-12-20', note: 'first half of December', by: 1, counted: false },
    { id: 'c', usdCents: 9000, day: '2026-11-30', by: 2, counted: true, gone: { by: 2, day: '2026-12-01' } },
  ],
  moves: [
    { id: 'm', kind: 'zorta', from: 2, to: 1, by: 2, usdCents: 2490, day: '2026-12-21', note: 'for November' },
    {
      id: 'n',
      kind: 'other',
      from: 1,
      to: 2,
      by: 1,
      sats: 40_000_000,
      usdCents: 1000,
      day: '2026-12-02',
      txid: 'ab'.repeat(32),
      seen: 'signed',
      counted: true,
    },
  ],
  line: [0, 0, 2, 2, 6, 9, 3, -2, -5, -5, -1, 0, 4, 7, 12].map((ahead2, i) => ({
    day: `2026-12-${String(i + 10)}`,
    ahead2: ahead2 * 4_000_000,
  })),
  story: [
    { what: 'pay', says: 'The first payment that was split.', txid: 'cd'.repeat(32), day: '2026-11-02' },
    { what: 'now', says: 'Now: #2 holds 48,000,000 sats more than half.', day: '2026-12-24' },
  ],
  funnels: [
    { source: 'quenrix', days: [{ day: '2026-12-20', usdCents: 0, sats: 1_160_000_000 }] },
    { source: 'zorta', days: [{ day: '2026-12-20', usdCents: 21_000, sats: 0 }] },
  ],
}

/** The sample books, with `changes` put over them. */
export function sampleSplit(changes: object = {}): SplitRecord {
  // The spread is shallow: a `chain` in `changes` replaces the whole chain, not just the fields it
  // names. The result is read with the same shape as the reader's real answers.
  const split = readAs(Split, { ...RECORD, ...changes })
  // Stops a test at once if its changes don't fit the shape, so that it never runs on missing
  // books.
  if (!split) throw new Error('That is no record of a split.')
  return split
}
