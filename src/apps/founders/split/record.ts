// The reader's record of the money between the founders #1 and #2. Amounts are cents in `zorta`, in `other2` and in
// fields whose names end in "Cents". All other amounts are satoshis.
import { flag, listOf, maybe, number, or, orNull, type Read, record, text } from '#common/shape.ts'

const some = or(number, 0)
const cents = maybe(orNull(number))
const dated = { day: maybe(text), ts: maybe(number) }

const Amounts = { usdCents: cents, sats: maybe(number), coin: maybe(text), note: maybe(text), ...dated }
const Income = record({
  id: text,
  by: number,
  counted: or(flag, false),
  ...Amounts,
  gone: maybe(orNull(record({ by: number, day: maybe(text) }))),
})
const Move = record({
  id: text,
  kind: text,
  from: number,
  to: number,
  by: number,
  counted: or(flag, false),
  ...Amounts,
  txid: maybe(text),
  seen: maybe(text),
  confirmedBy: maybe(orNull(number)),
  why: maybe(text),
  before: or(flag, false),
})
const Drops = record({ advance: some, owed: some })
const Before = record({ sats: some, payments: some })

export const Split = record({
  seats: record({ one: maybe(orNull(text)), two: maybe(orNull(text)) }),
  rate: maybe(orNull(record({ satsPerUsd: some }))),
  ahead: maybe(orNull(record({ seat: number, usdCents: number }))),
  even: maybe(orNull(flag)),
  share: maybe(orNull(record({ one: number }))),
  in: record({ usdCents: cents }),
  sources: listOf(
    record({
      id: text,
      sats: some,
      usdCents: cents,
      payments: some,
      one: some,
      two: some,
      house: some,
      ever: maybe(orNull(record({ sats: some, usdCents: cents, payments: some }))),
    }),
  ),
  chain: record({
    ahead2: some,
    ahead2Cents: cents,
    returning: some,
    advance: some,
    fresh: maybe(orNull(record({ day: maybe(text), before: maybe(Before), dropped: maybe(Drops) }))),
    freshOpen: maybe(orNull(record({ one: or(flag, false), two: or(flag, false) }))),
    freshDrops: maybe(orNull(Drops)),
  }),
  zorta: maybe(
    orNull(record({ in: some, two: some, due1: some, paid1: some, waiting1: some, waitingIn: some, ahead2: some })),
  ),
  other2: some,
  income: listOf(Income),
  moves: listOf(Move),
  line: listOf(record({ day: text, ahead2: some })),
  story: listOf(record({ what: text, says: text, txid: maybe(text), ...dated })),
  /** What came in by source and day, in cents and in satoshis. */
  funnels: maybe(
    orNull(listOf(record({ source: text, days: listOf(record({ day: text, usdCents: some, sats: some })) }))),
  ),
})

export type SplitRecord = Read<typeof Split>
export type ZortaIncome = Read<typeof Income>
export type SplitMove = Read<typeof Move>
/** The founder who is looking at these books. Founder #0 sees the same as #1. */
export type Viewer = 1 | 2
