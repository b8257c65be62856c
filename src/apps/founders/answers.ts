// What the network tells its founders, checked once as it comes in. Most numbers that are missing count as 0.

import { Failure } from '#common/errors.ts'
import {
  bookOf,
  count,
  flag,
  listOf,
  maybe,
  number,
  or,
  orNull,
  type Read,
  readAs,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { postAdminRecord } from '#people/reader/admin.ts'
import { Split } from './split/record.ts'

/**
 * For figures that may be missing: with 0 in their place, code that adds or draws them needs no
 * check of its own.
 */
const some = or(number, 0)
const numbers = listOf(some)
const counts = record({ all: some, week: some, month: some, quarter: some })
/**
 * The keys are strings of digits, but a number can index them too, since JavaScript turns
 * peopleIn[7] into peopleIn['7'].
 */
const recent = record({ '7': some, '30': some, '90': some })

/**
 * The id has no fallback, unlike the figures: nothing could stand in for it.
 */
const App = record({ id: text, tx: numbers, people: numbers, peopleIn: recent, total: some })
/**
 * Nothing here compares the length of days with that of the lists beside it. DayChart draws only
 * lines that have as many values as it has days.
 */
const Series = record({ days: listOf(text), earned: numbers, numbers, peopleIn: recent, apps: listOf(App) })
const Trouble = record({
  app: maybe(text),
  place: maybe(text),
  message: or(text, ''),
  count: some,
  last_seen: some,
})

const Activity = record({
  people: record({ active: record({ month: some }), numbers: record({ month: some, all: some }) }),
  nodes: record({ online: some, all: some, paidWeek: some }),
  market: record({ ordersWeek: some, volumeWeek: some, listings: some }),
  oramel: record({ answers: some, people: some }),
  things: record({ land: record({ all: some }), names: record({ all: some }), boards: some }),
  errors: listOf(Trouble),
})

/**
 * The name "numbers" has two forms here: under users it is a record of four counts, under series a
 * list with one figure after another. Towns go through both maybe and orNull, so code that uses
 * them has to cope with there being none.
 */
const People = record({
  users: record({
    numbers: counts,
    accounts: counts,
    signers: record({ all: some }),
    linked: some,
    active: record({ week: some, month: some, quarter: some }),
  }),
  brevhold: record({
    owners: counts,
    gifts: some,
    tovenra: some,
    how: record({ card: some, coin: some, gift: some, given: some }),
  }),
  towns: maybe(
    orNull(
      record({
        main: record({ citizens: some, visitors: some }),
        others: some,
        all: some,
        open: some,
        invite: some,
        week: some,
        month: some,
        hidden: some,
      }),
    ),
  ),
  series: record({ days: listOf(text), numbers, accounts: numbers, owners: numbers }),
})

/**
 * The fields since and paidSince do not use the 0 fallback, so a missing value stays distinct from
 * a real 0.
 */
const Owed = record({
  two: some,
  over: some,
  fresh: or(flag, false),
  since: maybe(number),
  paidSince: maybe(number),
  streams: bookOf(some),
  oldPlan: bookOf(some),
})
/**
 * The fallback for total spells out its zeros because it replaces the whole record, while "some"
 * fills in only single figures inside a record that is there.
 */
const Money = record({
  total: or(record({ day: some, week: some, month: some, all: some }), { day: 0, week: 0, month: 0, all: 0 }),
  days: listOf(record({ day: text, sats: some })),
  forwards: listOf(record({ total: some, ts: some })),
  owed: Owed,
  streams: listOf(
    record({ id: text, name: text, month: some, all: some, one: some, two: some, house: some, payments: some }),
  ),
  payouts: listOf(record({ txid: text, sats: some, ts: some })),
})

/**
 * The seat is a plain number without a fallback, so it is not filled in with a 0 that names no
 * founder. The parts wrapped in maybe and orNull must be checked before use.
 */
export const Dash = record({
  seat: number,
  seats: or(record({ two: orNull(text) }), { two: null }),
  split: maybe(orNull(Split)),
  backlog: maybe(orNull(record({ paid: some }))),
  waiting: listOf(record({ txid: text })),
  money: Money,
  activity: Activity,
  series: maybe(orNull(Series)),
  people: maybe(orNull(People)),
})

/**
 * Only sats falls back to 0; usd and mb stay missing, so an unknown value in dollars does not look
 * like 0 dollars.
 */
const Amount = record({ sats: some, usd: maybe(number), mb: maybe(number) })
/**
 * Without its flags, an answer reads as configured and not low, because those two fall back to
 * true and false. Both holds and daysLeft can be null, which keeps "not known" apart from "nothing
 * left".
 */
const HouseMoney = record({
  configured: or(flag, true),
  low: or(flag, false),
  lowWhy: maybe(text),
  holds: orNull(Amount),
  address: or(text, ''),
  today: record({ spent: some, budget: some, left: some }),
  days: listOf(record({ day: text, sats: some })),
  daysLeft: orNull(number),
  aDay: some,
  rate: maybe(record({ satsPerKb: number })),
  waiting: record({
    gifts: orNull(record({ sats: some, usd: maybe(number), coins: some })),
    payments: record({ names: some }),
  }),
  giftAddress: or(text, ''),
  collectsGifts: or(flag, false),
  may: maybe(record({ budget: maybe(flag), collect: maybe(flag) })),
})

const Picture = record({
  ref: text,
  title: maybe(orNull(text)),
  ruling: maybe(orNull(text)),
  scores: maybe(orNull(record({ porn: some, sexy: some, hentai: some }))),
  verdict: or(text, ''),
  reports: some,
  // Hands the value on without looking at it, so code that uses lastReport has to find out its
  // type first.
  lastReport: (value) => value,
  whys: listOf(text),
})
const Halls = record({
  status: record({
    ready: or(flag, false),
    reason: maybe(orNull(text)),
    checked: some,
    ok: some,
    held: some,
    unread: some,
    waiting: some,
    reported: some,
    up: some,
    down: some,
  }),
  reported: listOf(Picture),
  held: listOf(Picture),
})
/**
 * The error stands beside the figures, so a sweep that brought 0 and failed can be told from one
 * that found nothing.
 */
const Swept = maybe(orNull(record({ satoshis: some, swept: some, error: maybe(text) })))
export const Collected = record({ payments: Swept, gifts: Swept })
/**
 * Uses count without a fallback, so a missing budget is not taken for a budget of 0.
 */
export const Budget = record({ dailyBudget: count })

/**
 * These types are derived from the shapes above. A field that is added to a shape or changed there
 * changes its type here as well.
 */
export type DashAnswer = Read<typeof Dash>
export type DashSeries = Read<typeof Series>
export type AppSeries = Read<typeof App>
export type AppTrouble = Read<typeof Trouble>
export type PeopleNumbers = Read<typeof People>
export type HouseAnswer = Read<typeof HouseMoney>
export type HallsPicture = Read<typeof Picture>
export type HallsStatus = Read<typeof Halls>['status']

/** Sends a signed order and returns the answer. Throws if the answer does not have the expected shape. */
export async function order<Value>(path: string, shape: Shape<Value>, fields: object = {}): Promise<Value> {
  // If the request itself fails, that error goes to the caller unchanged; only an answer that
  // doesn't fit is turned into a Failure below.
  const read = readAs(shape, await postAdminRecord(path, fields))
  // Null is the sign of a misfit, so this function can't serve a shape for which null is a valid
  // answer.
  if (read === null) throw new Failure('busy', 'The network gave an answer that makes no sense. Try again later.')
  return read
}

/**
 * The field fresh is sent only when it is true; otherwise the order goes out with no fields rather
 * than with fresh set to false.
 */
export const askHouse = (isFresh: boolean): Promise<HouseAnswer> =>
  order('/admin/house/money', HouseMoney, isFresh ? { fresh: true } : {})
export const askHalls = () => order('/admin/halls/look', Halls)
