// How the network's money is split between #1 and #2, by the ledger and by what they wrote down.
import { now } from '#common/clock.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { DAY_MS, dayOf, grouped } from './days.ts'
import { type Earning, earnings } from './earnings.ts'
import { isCounted, type Move } from './kept.ts'

/**
 * A missing amount counts as 0, because entries may carry only dollars or only sats.
 */
const sum = <T>(list: readonly T[], amountOf: (one: T) => number | undefined): number =>
  list.reduce((all, one) => all + (amountOf(one) ?? 0), 0)

const shareOf = (earned: readonly Earning[], payee: Earning['to']): number =>
  sum(earned, ({ to, sats }) => (to === payee ? sats : 0))

/**
 * Payments are different transactions, not earnings: if one transaction brings 60 sats to 'one'
 * and 40 to 'two', `sats` is 100 and `payments` is 1.
 */
function countOf(earned: readonly Earning[]) {
  const [one, two, house] = (['one', 'two', 'house'] as const).map((payee) => shareOf(earned, payee)) as [
    number,
    number,
    number,
  ]
  return { sats: one + two + house, payments: new Set(earned.map(({ txid }) => txid)).size, one, two, house }
}

/** The payments since the last fresh start, and how far #2 is ahead in them. */
export function chainCount(world: World) {
  const { fresh, moves } = world.apps.founders
  const all = earnings(world)
  // A payment taken at the very millisecond of the fresh start belongs to the time before it.
  // Without a fresh start everything counts.
  const since = fresh ? all.filter(({ at }) => at > fresh.at) : all
  const count = countOf(since)
  // Only returns that are counted and younger than the fresh start lessen the lead; a waiting
  // return changes nothing yet.
  const back = sum(
    moves.filter((move) => move.kind === 'return' && isCounted(move) && !isBefore(world, move)),
    ({ sats }) => sats,
  )
  // Half the difference is what would have to change hands to make them even. With one = 400, two
  // = 1000 and 100 sats returned, that is 300 - 100 = 200. Below zero, #1 is ahead. What went to
  // the house plays no part.
  return { ...count, all, since, ahead2: Math.round((count.two - count.one) / 2) - back }
}

/** Whether the last fresh start settled a payment between them. It leaves the money through Zorta as it was. */
const isBefore = ({ apps }: World, { kind, ts }: Move): boolean =>
  kind !== 'zorta' && ts * 1000 < (apps.founders.fresh?.at ?? 0)

/**
 * Looks up each txid in `told` and adds up the outputs locked to #2, or to the general payee if #2
 * has no address. A txid that the ledger does not know is left out; one without such an output
 * stays, with 0 sats. A payment counts as soon as it is in a block.
 */
const paidToTwo = (world: World) => {
  const lock = world.main.lockOf(housePayees(world).network.two ?? housePayees(world).payTo).join()
  return [...world.apps.founders.told].flatMap((txid) => {
    const tx = world.main.tx(txid)
    const sats = tx ? sum(tx.outputs, ({ script, satoshis }) => (script.join() === lock ? satoshis : 0)) : 0
    return tx ? [{ txid, sats, ts: Math.floor(tx.takenAt / 1000), isCounted: tx.block !== null }] : []
  })
}

/**
 * Payments not yet in a block do not lessen the debt, and paying too much leaves 0, not a negative
 * debt.
 */
export const owedToTwo = (world: World): number =>
  Math.max(0, world.apps.founders.owedBefore - sum(paidToTwo(world), ({ sats, isCounted }) => (isCounted ? sats : 0)))

/**
 * Brings two currencies together: the chain's sats are turned into cents at today's price and
 * joined with the Zorta income and the other moves, which are kept in cents. A positive lead
 * belongs to #2 throughout, a negative one to #1.
 */
export function splitOf(world: World, tz: string | undefined) {
  const { income, moves, pressed, fresh } = world.apps.founders
  const { network } = housePayees(world)
  // At 50 dollars a coin this is 2,000,000 sats to the dollar, so 1,000,000 sats make 50 cents.
  // Old payments are valued at the current price too, so the cents move with it.
  const satsPerUsd = Math.round(SATS_PER_BSV / world.price.usd)
  const cents = (sats: number) => Math.round((sats / satsPerUsd) * 100)
  // What remains in `count` (sats, payments, one, two, house) covers the time since the fresh
  // start; `ever` below covers all payments.
  const { all, since, ahead2, ...count } = chainCount(world)
  const ever = countOf(all)

  const right = income.filter(({ counted, gone }) => counted && !gone)
  const zortaIn = sum(right, ({ usdCents }) => usdCents)
  // An odd cent goes to #1: of 1001 cents, 501 are due to #1, and `two` below takes the remaining
  // 500, so the halves always add up to the income.
  const due1 = Math.round(zortaIn / 2)
  // Picks moves of one kind, either counted or waiting. Those from before a fresh start drop out,
  // except Zorta moves, whose income is not reset either.
  const of = (kind: string, counted: boolean) =>
    moves.filter((move) => move.kind === kind && isCounted(move) === counted && !isBefore(world, move))
  const paid1 = sum(of('zorta', true), ({ usdCents }) => usdCents)
  // Money from #1 puts #2 further ahead, money from #2 does the opposite.
  const other2 = sum(of('other', true), ({ from, usdCents = 0 }) => (from === 1 ? usdCents : -usdCents))
  // An example in cents: 300 ahead on chain, 500 due to #1, 200 of it paid and 100 given by #2
  // otherwise make 300 + 500 - 200 - 100 = 500.
  const ahead = cents(ahead2) + due1 - paid1 + other2
  // The base for the share of #1 below. If #1 has 300 and #2 has 700, the lead is 200 of 1000 and
  // the share (0.5 - 0.2) * 100 = 30. At zero the share is left out, which avoids a division by
  // zero.
  const shared = cents(count.one + count.two) + zortaIn

  let so = 0
  // The running total is carried from one day to the next, so the days must come in order of time.
  // Only the shown value is rounded, so half sats are not lost on the way. Returns are not taken
  // off here, unlike in `ahead2`.
  const days = [...grouped(since, ({ at }) => dayOf(at, tz))].map(([day, of]) => {
    so += (shareOf(of, 'two') - shareOf(of, 'one')) / 2
    return { day, ahead2: Math.round(so) }
  })
  // Taken from all payments, so a fresh start does not change which one the story begins with.
  const [first] = all
  return {
    seats: { one: network.one, two: network.two },
    rate: { satsPerUsd },
    ahead: { seat: ahead === 0 ? 0 : ahead > 0 ? 2 : 1, usdCents: Math.abs(ahead) },
    even: Math.abs(ahead) < 100,
    ...(shared > 0 && { share: { one: Math.min(100, Math.max(0, (0.5 - ahead / shared) * 100)) } }),
    in: { usdCents: cents(ever.sats) + zortaIn },
    sources: [
      {
        id: 'chain',
        ...count,
        usdCents: cents(count.sats),
        ...(fresh && { ever: { sats: ever.sats, payments: ever.payments, usdCents: cents(ever.sats) } }),
      },
    ],
    chain: {
      ahead2,
      ahead2Cents: cents(ahead2),
      advance: Math.max(0, ahead2),
      returning: sum(of('return', false), ({ sats }) => sats),
      freshDrops: { advance: Math.max(0, ahead2), owed: owedToTwo(world) },
      ...(pressed.size > 0 && { freshOpen: { one: pressed.has(1), two: pressed.has(2) } }),
      ...(fresh && { fresh }),
    },
    zorta: {
      in: zortaIn,
      two: zortaIn - due1,
      due1,
      paid1,
      ahead2: due1 - paid1,
      waiting1: sum(of('zorta', false), ({ usdCents }) => usdCents),
      waitingIn: sum(
        income.filter(({ counted, gone }) => !counted && !gone),
        ({ usdCents }) => usdCents,
      ),
    },
    other2,
    income,
    moves: moves.map((move) => ({ ...move, counted: isCounted(move), before: isBefore(world, move) })),
    line: days,
    story: [
      ...(first
        ? [{ what: 'first', says: 'The first payment that was split.', txid: first.txid, day: dayOf(first.at, tz) }]
        : []),
      ...(fresh ? [{ what: 'fresh', says: 'Both started fresh: the count began at zero.', day: fresh.day }] : []),
      { what: 'now', says: `Now: ${Math.abs(ahead2).toLocaleString('en-US')} sats from even.`, day: dayOf(now(), tz) },
    ],
    funnels: [
      {
        source: 'quenrix',
        days: [...grouped(all, ({ at }) => dayOf(at, tz))].map(([day, of]) => ({
          day,
          sats: sum(of, ({ sats }) => sats),
        })),
      },
      {
        source: 'zorta',
        days: [...grouped(right, ({ day }) => day)].map(([day, of]) => ({
          day,
          usdCents: sum(of, ({ usdCents }) => usdCents),
        })),
      },
    ],
  }
}

const NAMES: Readonly<Record<string, string>> = {
  'morvik-blast': 'Clicks',
  'morvik-deed': 'Land',
  'morvik-domain': 'Names',
  'morvik-assert': 'Paint and cities',
  'morvik-post': 'Posts',
  'morvik-order': 'Orders',
  '': 'Without a record',
}

/** What came in, by period and by what was paid for, and what #2 is still owed from before. */
export function moneyOf(world: World, tz: string | undefined) {
  // All payments, not those since the fresh start: starting fresh leaves these figures alone.
  const { all } = chainCount(world)
  // A window that ends now, while `day` below follows the calendar in the given time zone. At one
  // in the morning, a payment from two hours ago is in the week but not in the day.
  const within = (days: number) => sum(all, ({ at, sats }) => (at > now() - days * DAY_MS ? sats : 0))
  const today = dayOf(now(), tz)
  const paid = paidToTwo(world)
  return {
    total: {
      day: sum(all, ({ at, sats }) => (dayOf(at, tz) === today ? sats : 0)),
      week: within(7),
      month: within(30),
      all: sum(all, ({ sats }) => sats),
    },
    days: [...grouped(all, ({ at }) => dayOf(at, tz))].map(([day, of]) => ({ day, sats: sum(of, ({ sats }) => sats) })),
    forwards: [],
    owed: { two: owedToTwo(world), fresh: world.apps.founders.fresh !== null, streams: {}, oldPlan: {} },
    streams: [...grouped(all, ({ what }) => what)].map(([id, of]) => {
      // Takes `sats` out of the count because the stream reports that number as `all`.
      const { sats, ...count } = countOf(of)
      const month = sum(of, ({ at, sats }) => (at > now() - 30 * DAY_MS ? sats : 0))
      return { id, name: NAMES[id] ?? id, month, all: sats, ...count }
    }),
    payouts: paid.filter(({ isCounted }) => isCounted),
    waiting: paid.filter(({ isCounted }) => !isCounted).map(({ txid }) => ({ txid })),
  }
}
