// Who uses what, counted off the records on chain.
import { now } from '#common/clock.ts'
import type { World } from '../../../world.ts'
import { DAY_MS, dayOf, lastDays, perDay } from './days.ts'
import { earnings } from './earnings.ts'
import { deedsOf } from '../land.ts'
import { allRecords, isGenuine } from '../records/index.ts'

interface Use {
  app: string
  day: string
  at: number
  /** Nobody, for what carries no signature. */
  by: string | null
}

/** Records that say no app are of the app that writes their kind. */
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

const appOf = (record: Readonly<Record<string, unknown>>): string =>
  (typeof record.app === 'string' && record.app) || APP_OF_KIND[String(record.p)] || 'hexrel'

function usesOf({ main }: World, tz: string | undefined): Use[] {
  return allRecords(main).flatMap((entry) => {
    const { record, txid, author } = entry
    if (!record) return []
    const said = Number(record.t) * 1000
    const at = said > 0 ? Math.min(said, now()) : (main.tx(txid)?.takenAt ?? now())
    return [{ app: appOf(record), day: dayOf(at, tz), at, by: isGenuine(entry) ? author : null }]
  })
}

const peopleIn = (uses: readonly Use[]) =>
  Object.fromEntries(PERIODS.map((days) => [days, signersSince(uses, days).size])) as Record<7 | 30 | 90, number>

export const signersSince = (uses: readonly Use[], days: number): Set<string> =>
  new Set(uses.flatMap(({ at, by }) => (by && at > now() - days * DAY_MS ? [by] : [])))

/** Different people of each day. */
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
  const recent = uses.filter(({ at }) => at > now() - 90 * DAY_MS)
  const apps = [...Map.groupBy(uses, ({ app }) => app)]
    .map(([id, of]) => ({
      ...{ id, people: signersPerDay(days, of), peopleIn: peopleIn(of) },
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

/** The week and the month at a look. */
export function activity(world: World, uses: readonly Use[]) {
  const { main, numbers, apps, reader } = world
  const held = [...numbers.values()].flat()
  const since = now() - WEEK * DAY_MS
  const asked = uses.filter(({ app }) => app === 'assistant')
  const troubles = Map.groupBy(reader.reports, ({ app, place, message }) => JSON.stringify([app, place, message]))
  return {
    people: { active: { month: signersSince(uses, 30).size }, numbers: { month: 0, all: held.length } },
    nodes: { online: 1, all: 1, paidWeek: 0 },
    market: { ...ordersSince(world, since), listings: uses.filter(({ app }) => app === 'market').length },
    oramel: { answers: asked.length, people: new Set(asked.map(({ by }) => by)).size },
    things: {
      land: { all: deedsOf(world).size },
      names: { all: allRecords(main).filter(({ record }) => record?.p === 'morvik-domain').length },
      boards: apps.feed ? new Set(allRecords(main).flatMap(({ record }) => record?.board ?? [])).size : 0,
    },
    errors: [...troubles.values()].map((same) => ({
      ...same.at(-1),
      ...{ message: String(same[0]?.message ?? ''), count: same.length, last_seen: Math.floor(now() / 1000) },
    })),
  }
}
