// What people think of their mayor, and why.
import { isNewCharter } from '../city.ts'
import { clampPercent } from '../grid.ts'
import type { CityState } from '../state.ts'

export interface ApprovalPart {
  what: string
  /** Points of approval; below 0 for what people dislike. */
  d: number
}

/**
 * Adding 0 turns the -0 that Math.round gives for values such as -0.5 into a plain 0.
 */
const rounded = (value: number) => Math.round(value) + 0

/**
 * Fields that a city lacks get defaults: no figure for fun counts as 100 and gives 8 points, no
 * culture counts as 0 and costs 4. Unrest costs nothing up to 20, and 60 costs 10.
 */
function charterParts({ stats, mood }: CityState): (readonly [string, number])[] {
  const { fun = 100, culture = 0, riots = 0, festivals = 0 } = stats
  const { unrest = 0, shock = 0 } = mood ?? {}
  return [
    [fun >= 60 ? 'plenty to do' : 'little to do', (fun - 60) / 5],
    ['culture', (culture - 40) / 10],
    ['unrest in the streets', -Math.max(0, unrest - 20) / 4],
    ['riots this year', -Math.min(10, riots * 4)],
    ['festivals this year', Math.min(4, festivals * 2)],
    ['a recent disaster', -shock / 4],
  ]
}

/** What moves the approval, the weightiest first. */
export function approvalParts(state: CityState): ApprovalPart[] {
  const { stats, tax, buildings, funds } = state
  if (stats.pop <= 0) return []
  const { avg, cover, workers, idle } = stats
  // The average of the three rates is neutral at 9%, and each point above it costs 3: rates of 9,
  // 9 and 12 average 10 and give -3.
  const rate = (tax[0] + tax[1] + tax[2]) / 3
  // Coverage is neutral at 40: none at all costs 10 points, full coverage brings 15.
  const covered = (cover.police + cover.fire + cover.health + cover.education + cover.parks) / 5
  const services = 'police, fire, doctors, schools and parks'
  const standing = buildings.filter(({ z, state: stands }) => z !== 0 && stands !== 'rubble').length
  const parts: (readonly [string, number])[] = [
    [`taxes at ${rate > 9 ? '' : 'only '}${rounded(rate)}%`, -(rate - 9) * 3],
    [covered >= 40 ? `${services} nearby` : `too few ${services}`, (covered - 40) / 4],
    ['crime', -avg.crime / 6],
    ['pollution', -avg.pollution / 8],
    ['traffic', -Math.max(0, avg.traffic - 60) / 5],
    ['people without work', workers > 0 ? -(idle / workers) * 40 : 0],
    ['buildings without power or water', standing ? -((stats.dark + stats.dry) / standing) * 30 : 0],
    ['empty buildings', -Math.min(12, stats.abandoned / 2)],
    ['fires this year', -Math.min(9, stats.fires * 3)],
    ['a treasury in the red', funds < 0 ? -10 : 0],
    ...(isNewCharter(state) ? charterParts(state) : []),
  ]
  // The filter looks at the value before rounding, so a part of -0.5 stays in the list with 0
  // points. Parts of equal weight keep the order in which they are listed above.
  return parts
    .filter(([, value]) => Math.abs(value) >= 0.5)
    .map(([what, value]) => ({ what, d: rounded(value) }))
    .sort((one, other) => Math.abs(other.d) - Math.abs(one.d))
}

/** 0 to 100; 50 while nobody lives in the city. */
export function approvalPercent(state: CityState): number {
  if (state.stats.pop <= 0) return 50
  // Sums the rounded points, so the total matches the parts that are shown: parts of -10, -10, -3
  // and -3 give 34.
  return clampPercent(60 + approvalParts(state).reduce((sum, { d }) => sum + d, 0))
}
