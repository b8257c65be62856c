// What there is to do in town, and how much culture it has.
import { clampPercent } from '../../grid.ts'
import { CIVIC_BY_KIND } from '../../rules/civic.ts'
import { LEISURE_KINDS, type LeisureKind } from '../../rules/leisure.ts'
import { CULTURE_WANTED, FUN_BASE, HERITAGE_CULTURE, LEISURE_KIND_CAP, SEATS_WANTED } from '../../rules/tuning.ts'
import type { CityBuilding, CityState } from '../../state.ts'

/**
 * A kind without a `calm` value, or not in the table at all, gives undefined here and so does not
 * count.
 */
export const isCalming = ({ z, state, kind }: CityBuilding): boolean =>
  z === 0 && state === 'ok' && CIVIC_BY_KIND.get(kind)?.calm !== undefined

export interface Leisure {
  /** Community halls that stand. */
  halls: number
  /**
   * Seats after park funding, but before the cap for each kind.
   */
  seats: Record<LeisureKind, number>
  total: number
}

/** Seats that the city wants in all, and how many seats of one kind can count towards them. */
export function seatsWanted({ stats, era }: CityState): { wanted: number; cap: number } {
  // At least 1, because leisurePass divides by it even in a tiny town.
  const wanted = Math.max(1, Math.floor((stats.pop * SEATS_WANTED[era]) / 100))
  return { wanted, cap: Math.max(1, Math.floor((wanted * LEISURE_KIND_CAP) / 100)) }
}

/**
 * Writes its figures to `stats` as well as returning them. `stats.seats` and the returned `seats`
 * are one object, so a change to either shows in both.
 */
export function leisurePass(state: CityState): Leisure {
  const { buildings, stats, era, funding } = state
  const seats = { sport: 0, stage: 0, screen: 0, play: 0, night: 0, wonder: 0, outdoors: 0 }
  let points = 0
  let halls = 0
  let older = 0
  for (const building of buildings) {
    if (building.state !== 'ok') continue
    if (building.z) {
      // Zoned buildings offer no seats; those from an earlier era only add to culture as heritage.
      if (building.era < era) older++
      continue
    }
    const entry = CIVIC_BY_KIND.get(building.kind)
    // Missing power takes away only the seats. The culture and calm of the same building still
    // count below.
    if (entry?.fun && (!entry.use || building.power))
      seats[entry.fun.kind] += Math.floor((entry.fun.seats * funding.parks) / 100)
    points += entry?.culture ?? 0
    if (isCalming(building)) halls++
  }
  points += Math.min(HERITAGE_CULTURE.max, Math.floor(older / HERITAGE_CULTURE.per))
  const { pop } = stats
  const { wanted, cap } = seatsWanted(state)
  const counts = LEISURE_KINDS.map((kind) => seats[kind])
  // Seats above the cap of their kind add nothing to fun, though they stay in `total`.
  const counted = counts.reduce((sum, count) => sum + Math.min(count, cap), 0)
  // Falls in a straight line from FUN_BASE.pct without people to 0 at FUN_BASE.gone people.
  const base = Math.max(0, FUN_BASE.pct - Math.floor((pop * FUN_BASE.pct) / FUN_BASE.gone))
  const cultureWanted = Math.max(1, Math.floor((pop * CULTURE_WANTED[era]) / 1_000))
  stats.fun = pop <= 0 ? 100 : clampPercent(base + Math.floor((counted * 100) / wanted))
  // A kind counts from a twentieth of the wanted seats: with 900 wanted, from 45.
  stats.variety = counts.filter((count) => count * 20 >= wanted).length
  stats.culture = pop <= 0 ? 100 : clampPercent(Math.floor((points * 100) / cultureWanted))
  stats.points = points
  stats.seats = seats
  return { halls, seats, total: counts.reduce((sum, count) => sum + count, 0) }
}
