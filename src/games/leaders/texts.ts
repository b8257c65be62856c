// How the boards name people and write numbers.
import type { LeaderRow } from './records.ts'

/** The boards, in the order in which they are shown. "block" is the tournament. */
export const LEADER_TABS = {
  xp: 'Rank',
  block: 'This block',
  kills: 'Knockouts',
  wins: 'Wins',
  kd: 'K/D',
  accuracy: 'Accuracy',
  hits: 'Hits',
  rounds: 'Rounds',
} as const
export type LeaderTab = keyof typeof LEADER_TABS

interface Named {
  readonly addr: string
  readonly name: string | null
  readonly number: number | null
}

/** "Ann #12", "Ann", "#12", or "1AnnAB…" for somebody who has neither. */
export function playerDisplayName({ addr, name, number }: Named): string {
  const numbered = number === null ? '' : `#${number}`
  return [name, numbered].filter(Boolean).join(' ') || `${addr.slice(0, 6)}…`
}

export const percentText = (part: number): string => `${Math.round(part * 100)}%`

/** 1st, 2nd, 3rd, 4th, 11th, 21st. */
export function ordinalText(n: number): string {
  const isTeen = Math.floor(n / 10) % 10 === 1
  return `${n}${(!isTeen && ['th', 'st', 'nd', 'rd'][n % 10]) || 'th'}`
}

/** Returns what a board shows for a player. */
export function leaderValueText(board: Exclude<LeaderTab, 'block'>, row: LeaderRow): string {
  if (board === 'accuracy') return percentText(row.accuracy)
  return board === 'xp' ? `${row.xp} xp` : `${row[board]}`
}
