// The measures of a battle. All are whole numbers: whoever fights it again must get the same one.
import { type ByEra, clampEra } from '../sim/rules/calendar.ts'

/** Parts of a tile's side; tile 3 reaches from 768 to 1023. */
export const TILE_UNITS = 256
export const TILE_MIDDLE = 128
export const BATTLE_STEPS_PER_SECOND = 10
/** Then the defenders have held out. */
export const BATTLE_MAX_STEPS = 1_800
export const MAX_RAIDERS = 200
export const MAX_BATTLE_COMMANDS = 4_000
/** Two troops keep so far apart. */
export const UNIT_SPACING = 96
/** The distance of what cannot be reached. */
export const BATTLE_FAR = 2 ** 30 - 1

/** Percent: what the defenders' buildings can take and give. */
const ERA_STRENGTH: ByEra = [100, 150, 200, 300]

export const eraScaled = (value: number, era: unknown): number =>
  Math.floor((value * ERA_STRENGTH[clampEra(era)]) / 100)

/** Every blow takes something. */
export const hitDamage = (damage: number, armor: number): number => Math.max(1, damage - armor)

/** The whole part of a square root. */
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

/** A number out of anything, rounded down; 0 for what is none. */
export function wholeOf(value: unknown): number {
  const number = Math.floor(Number(value))
  return Number.isFinite(number) ? number : 0
}
