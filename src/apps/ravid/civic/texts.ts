import { counted } from '#common/texts/numbers.ts'
import type { Town, TownPoll } from './reading.ts'

/** Describes a town: "12 buildings and townsfolk · 3 there now". */
export function townWords({ plan, people }: Pick<Town, 'plan' | 'people'>): string {
  const buildings = plan.filter((key) => key !== 'folk').length
  const built = buildings > 0 ? counted(buildings, 'building') : 'Bare land so far'
  const folk = plan.includes('folk') ? ' and townsfolk' : ''
  return `${built}${folk} · ${people > 0 ? `${people} there now` : 'nobody there right now'}`
}

/**
 * How long until a time in unix seconds: "30 min", "9 hours" or "3 days". If less than 30 seconds are left, this is
 * "any minute".
 */
export function closesIn(closes: number, now: number): string {
  const minutes = Math.round((closes * 1000 - now) / 60_000)
  if (minutes <= 0) return 'any minute'
  if (minutes < 90) return `${minutes} min`
  if (minutes < 2_880) return `${Math.round(minutes / 60)} hours`
  return `${Math.round(minutes / 1_440)} days`
}

/** Describes the state of a poll: "Open · closes in 9 hours · 312 votes". */
export function pollWords(poll: Omit<TownPoll, 'txid' | 'question' | 'options'>, now: number): string {
  const { status, closes, counts, total, voters, votes, mode } = poll
  const isClosed = status === 'closed'
  const open = `Open · closes in ${closes === undefined ? 'its own time' : closesIn(closes, now)}`
  const stands = status === 'open' ? open : isClosed ? 'Closed' : 'Opens soon'
  const hidden = isClosed ? 'its count not out yet' : 'its count shows when it closes'
  return [stands, counted(total ?? voters ?? votes ?? 0, 'vote'), ...(counts || mode === 'open' ? [] : [hidden])].join(
    ' · ',
  )
}
