// Ranks: sixty levels, from Bronze I with one pip to Diamond III with four.

const METALS = ['bronze', 'silver', 'gold', 'platinum', 'diamond'] as const
const TOP_LEVEL = 59
const GRADES = ['I', 'II', 'III']

export interface RankInfo {
  /** 0 to 59. */
  readonly i: number
  readonly metal: (typeof METALS)[number]
  /** 1 to 3. */
  readonly grade: number
  /** 1 to 4. */
  readonly pips: number
  /** The name of the badge's picture, such as "silver-1-2". */
  readonly badge: string
  /** "Silver I". */
  readonly name: string
}

export function rankOf(level: unknown): RankInfo {
  const known = typeof level === 'number' && !Number.isNaN(level) ? level : 0
  const i = Math.min(TOP_LEVEL, Math.max(0, Math.floor(known)))
  const metal = METALS[Math.floor(i / 12)] ?? 'bronze'
  const grade = Math.floor((i % 12) / 4) + 1
  const pips = (i % 4) + 1
  const name = `${metal.charAt(0).toUpperCase()}${metal.slice(1)} ${GRADES[grade - 1]}`
  return { i, metal, grade, pips, badge: `${metal}-${grade}-${pips}`, name }
}

/** "Silver I, 2 pips". */
export const rankText = ({ name, pips }: { name: string; pips: number }): string =>
  `${name}, ${pips} ${pips === 1 ? 'pip' : 'pips'}`

/** How far the player has got on the way to the next rank, from 0 to 1. */
export const rankProgress = ({ xp, from, next }: { xp: number; from: number; next: number | null }): number =>
  next === null ? 1 : Math.min(1, Math.max(0, (xp - from) / Math.max(1, next - from)))

/** Returns the weapons that only the new list has. Without an old list, no weapon counts as new. */
export const weaponsNewlyOpened = (before: readonly string[] | null, open: readonly string[]): string[] =>
  before ? open.filter((id) => !before.includes(id)) : []
