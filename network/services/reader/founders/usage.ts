// Who uses what, counted off the records on chain.
import { now } from '#common/clock.ts'
import type { World } from '../../../world.ts'
import { ordersOf } from '../apps/market/orders.ts'
import { deedsOf } from '../land.ts'
import { allRecords, genuineRecords, isGenuine } from '../records/index.ts'
import { DAY_MS, dayOf, grouped, lastDays, perDay } from './days.ts'
import { earnings } from './earnings.ts'

export interface Use {
  app: string
  day: string
  at: number
  /** Null if nobody signed it. */
  by: string | null
}

/** Which app a record belongs to if it does not say so, by its kind. */
const APP_OF_KIND: Readonly<Record<string, string>> = {
  'morvik-deed': 'map',
  'morvik-domain': 'names',
  'morvik-name': 'names',
  'morvik-profile': 'id',
  'morvik-vote': 'polls',
  'morvik-poll': 'polls',
  'morvik-listing': 'market',
}
const PERIODS = [7, 30, 90] as const

/**
 * The app that a record names comes first, then its kind, then the general one. A 'morvik-vote'
 * without an app belongs to 'polls'; an empty name counts as none.
 */
const appOf = (record: Readonly<Record<string, unknown>>): string =>
  (typeof record.app === 'string' && record.app) || APP_OF_KIND[String(record.p)] || 'hexrel'

function usesOf({ main }: World, tz: string | undefined): Use[] {
  return allRecords(main).flatMap((entry) => {
    const { record, txid, author } = entry
    // An entry whose record could not be had is no use of anything and is left out.
    if (!record) return []
    const said = Number(record.t) * 1000
    // The record's own time is in seconds and wins if it is above zero, but never reaches past the
    // present. A missing one becomes NaN, fails the comparison and gives way to the time when the
    // ledger took the transaction.
    const at = said > 0 ? Math.min(said, now()) : (main.tx(txid)?.takenAt ?? now())
    // A record that is not genuine still counts as a use of the app, but for nobody, so it never
    // adds to the signers.
    return [{ app: appOf(record), day: dayOf(at, tz), at, by: isGenuine(entry) ? author : null }]
  })
}

/**
 * The type repeats the numbers in PERIODS, because `fromEntries` loses them: change both together.
 */
const peopleIn = (uses: readonly Use[]) =>
  Object.fromEntries(PERIODS.map((days) => [days, signersSince(uses, days).size])) as Record<7 | 30 | 90, number>

/**
 * Each signer once, however often they signed. The window runs back from this moment, not from
 * midnight.
 */
export const signersSince = (uses: readonly Use[], days: number): Set<string> =>
  new Set(uses.flatMap(({ at, by }) => (by && at > now() - days * DAY_MS ? [by] : [])))

/** How many different people signed something on each day. */
const signersPerDay = (days: readonly string[], uses: readonly Use[]) =>
  perDay(
    days,
    [...new Set(uses.flatMap(({ day, by }) => (by ? [`${day} ${by}`] : [])))].map(
      (seen) => [seen.slice(0, 10), 1] as const,
    ),
  )

export function usage(world: World, tz: string | undefined) {
  const uses = usesOf(world, tz)
  const days = lastDays(tz)
  // Only the totals, and with them the order of the apps, are limited to these 90 days. An app
  // without recent use stays in the list with a total of 0.
  const recent = uses.filter(({ at }) => at > now() - 90 * DAY_MS)
  const apps = [...grouped(uses, ({ app }) => app)]
    .map(([id, of]) => ({
      id,
      people: signersPerDay(days, of),
      peopleIn: peopleIn(of),
      tx: perDay(
        days,
        of.map(({ day }) => [day, 1]),
      ),
      total: recent.filter(({ app }) => app === id).length,
    }))
    .sort((a, b) => b.total - a.total)
  const earned = perDay(
    days,
    earnings(world).map(({ at, sats }) => [dayOf(at, tz), sats]),
  )
  return {
    uses,
    series: { days, earned, numbers: days.map(() => 0), peopleIn: peopleIn(uses), apps },
  }
}

const WEEK = 7

/** The last week and month at a glance. */
export function activity(world: World, uses: readonly Use[]) {
  const { main, numbers, apps, reader } = world
  const held = [...numbers.values()].flat()
  // Orders carry seconds, the clock milliseconds.
  const orders = ordersOf(world, apps.market).filter(({ ts }) => ts * 1000 > now() - WEEK * DAY_MS)
  const posts = genuineRecords(main, 'morvik-post')
  const asked = uses.filter(({ app }) => app === 'assistant')
  // Reports with the same app, place and message are one trouble; its size becomes the count
  // below.
  const troubles = grouped(reader.reports, ({ app, where, message }) => `${app} ${where} ${message}`)
  return {
    people: { active: { month: signersSince(uses, 30).size }, numbers: { month: 0, all: held.length } },
    nodes: { online: 1, all: 1, paidWeek: 0 },
    market: {
      ordersWeek: orders.length,
      volumeWeek: orders.reduce((sum, { total }) => sum + total, 0),
      listings: genuineRecords(main, 'morvik-listing').length,
    },
    oramel: { answers: asked.length, people: new Set(asked.map(({ by }) => by)).size },
    things: {
      land: { all: deedsOf(world).size },
      names: { all: genuineRecords(main, 'morvik-domain').length },
      boards: new Set(posts.flatMap(({ record }) => record.board ?? [])).size,
    },
    errors: [...troubles.values()].map((same) => {
      // The last report of a group lends its time, which is the latest only as long as reports are
      // kept in the order they came. It is turned from milliseconds into seconds below.
      const { app, where, message, at } = same.at(-1) ?? {}
      const place = where && String(where)
      return { app, place, message: String(message), count: same.length, last_seen: Math.floor(Number(at) / 1000) }
    }),
  }
}
