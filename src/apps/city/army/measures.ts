// The measures of a battle. All are whole numbers, so that a battle always ends the same when it is fought again.
import { type ByEra, clampEra } from '../sim/rules/calendar.ts'

/** Units along a tile's side: tile 3 goes from 768 to 1023. */
export const TILE_UNITS = 256
export const TILE_MIDDLE = 128
export const BATTLE_STEPS_PER_SECOND = 10
/** How many steps a battle lasts at most. If the town hall still stands then, the defenders have won. */
export const BATTLE_MAX_STEPS = 1_800
export const MAX_RAIDERS = 200
export const MAX_BATTLE_COMMANDS = 4_000
/** Troops closer together than this are pushed apart. */
export const UNIT_SPACING = 96
/** The cost of a walk to a place that can't be reached. */
export const BATTLE_FAR = 2 ** 30 - 1

/**
 * How strong the defenders' buildings are in each era, in percent of the first era. This applies to their hit points
 * and to the damage of their shots.
 */
const ERA_STRENGTH: ByEra = [100, 150, 200, 300]

export const eraScaled = (value: number, era: unknown): number =>
  Math.floor((value * ERA_STRENGTH[clampEra(era)]) / 100)

/** Every blow takes at least one hit point. */
export const hitDamage = (damage: number, armor: number): number => Math.max(1, damage - armor)

/** The square root, rounded down. */
export function isqrt(n: number): number {
  if (n <= 0) return 0
  let root = Math.floor(Math.sqrt(n))
  while (root * root > n) root--
  while ((root + 1) * (root + 1) <= n) root++
  return root
}

export const distance = (dx: number, dy: number): number => isqrt(dx * dx + dy * dy)

export const tileOf = (units: number): number => Math.floor(units / TILE_UNITS)
export const middleOf = (tile: number): number => tile * TILE_UNITS + TILE_MIDDLE

/** Turns any value into a whole number, rounded down; 0 if it is not a number. */
export function wholeOf(value: unknown): number {
  const number = Math.floor(Number(value))
  return Number.isFinite(number) ? number : 0
}
