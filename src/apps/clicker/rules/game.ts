// The rules of the user's own game: levels, presses in a row, and badges.
import { parseJson } from '#common/json.ts'
import { countOf, countText } from './words.ts'

/** How many clicks in all complete a level: 10 for level 1, then 25, 50, 100, 250, 500, 1,000 … */
const levelThreshold = (level: number): number =>
  Math.round(([1, 2.5, 5][(level - 1) % 3] ?? 1) * 10 ** (1 + Math.floor((level - 1) / 3)))

interface Progress {
  readonly from: number
  readonly to: number
  /** How much of the way between `from` and `to` is done, 0 to 1. */
  readonly at: number
}

export function clickLevel(life: number): Progress & { readonly level: number } {
  const n = countOf(life)
  let level = 1
  while (levelThreshold(level) <= n) level++
  const from = level > 1 ? levelThreshold(level - 1) : 0
  const to = levelThreshold(level)
  return { level, from, to, at: (n - from) / (to - from) }
}

interface Streak {
  readonly n: number
  /** When the latest press was, in milliseconds. */
  readonly at: number
}

export const NO_STREAK: Streak = { n: 0, at: 0 }
export const STREAK_GAP_MS = 1500

export const nextStreak = (streak: Streak, now: number): Streak => ({
  n: streak.n > 0 && now - streak.at <= STREAK_GAP_MS ? streak.n + 1 : 1,
  at: now,
})

const STREAK_MARKS = [10, 25, 50, 100, 250, 500, 1000]

/** Returns a message such as "100 in a row" if this number of presses deserves one; otherwise null. */
export const streakCall = (n: number): string | null =>
  STREAK_MARKS.includes(n) || (n > 1000 && n % 1000 === 0) ? `${countText(n)} in a row` : null

export function streakProgress(row: number): Progress {
  const n = countOf(row)
  const thousands = 1000 * Math.floor(n / 1000)
  const from = thousands || (STREAK_MARKS.findLast((mark) => mark <= n) ?? 0)
  const to = thousands ? thousands + 1000 : (STREAK_MARKS.find((mark) => mark > n) ?? 1000)
  return { from, to, at: (n - from) / (to - from) }
}

/** Presses a second, over the last two seconds. */
export const pressRate = (times: readonly number[], now: number, window = 2000): number =>
  times.filter((time) => now >= time && now - time < window).length / (window / 1000)

interface Landing {
  readonly at: number
  readonly n: number
}

/** Clicks a second that reached the chain, over the last ten seconds. */
export const landingRate = (landings: readonly Landing[], now: number): number =>
  landings.reduce((sum, { at, n }) => sum + (now - at < 10_000 ? n : 0), 0) / 10

export interface ClickStats {
  /** How many clicks this device has ever put on the chain. */
  readonly life: number
  readonly row: number
  readonly speed: number
}

export interface Badge {
  readonly id: string
  readonly name: string
  readonly how: string
  isWon(stats: ClickStats): boolean
}

const byLife = (id: string, name: string, words: string, least: number): Badge => ({
  id,
  name,
  how: `Put ${words} on the chain`,
  isWon: ({ life }) => life >= least,
})
const byRow = (n: number): Badge => ({
  id: `r${n}`,
  name: `${n} in a row`,
  how: `Press ${n} times without a pause`,
  isWon: ({ row }) => row >= n,
})

export const BADGES: readonly Badge[] = [
  byLife('first', 'First click', 'one click', 1),
  byLife('c100', '100 clicks', 'a hundred clicks', 100),
  byLife('c1k', '1,000 clicks', 'a thousand clicks', 1000),
  byLife('c10k', '10,000 clicks', 'ten thousand clicks', 10_000),
  byLife('c100k', '100,000 clicks', 'a hundred thousand clicks', 100_000),
  byLife('c1m', 'A million clicks', 'a million clicks', 1_000_000),
  byRow(25),
  byRow(100),
  byRow(500),
  { id: 'fast', name: 'Ten a second', how: 'Hold the button down', isWon: ({ speed }) => speed >= 9.5 },
]

const badgesWon = (stats: ClickStats): string[] => BADGES.filter((badge) => badge.isWon(stats)).map(({ id }) => id)

export const newBadges = (have: readonly string[], stats: ClickStats): Badge[] =>
  BADGES.filter((badge) => !have.includes(badge.id) && badge.isWon(stats))

/** The stored badges; if none were stored, those that the clicks so far have earned. */
export function readBadges(stored: string | null, life: number): string[] {
  const kept = parseJson(stored ?? '')
  if (!Array.isArray(kept)) return badgesWon({ life: countOf(life), row: 0, speed: 0 })
  return BADGES.filter(({ id }) => kept.includes(id)).map(({ id }) => id)
}

/**
 * Reads how many clicks this device has put on chain. If that was never stored, returns how many clicks have had a
 * serial number.
 */
export function readLife(kept: string | null, serial: string | null): number {
  const life = kept?.trim() ? Number(kept) : Number.NaN
  return life >= 0 && Number.isFinite(life) ? Math.floor(life) : Math.max(0, countOf(serial) - 1)
}
