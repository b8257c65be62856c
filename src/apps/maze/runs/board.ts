// Reads the leaderboard of the maze.

import { count, flag, listOf, maybe, or, type Read, record, text } from '#common/shape.ts'
import { PersonName } from '#people/person-name.ts'
import { askReader } from '#reader/answer.ts'

const Entry = record({
  addr: text,
  name: maybe(PersonName),
  /** The handle, with or without the "$" in front. */
  handle: maybe(text),
  number: maybe(count),
  online: or(flag, false),
  kills: or(count, 0),
  furthest: or(count, 0),
  best: or(count, 0),
})
export type MazeBoardEntry = Read<typeof Entry>

/** Each list is in the order in which it is shown. */
const Board = record({ current: listOf(Entry), best: listOf(Entry), online: listOf(Entry) })
export type MazeBoardData = Read<typeof Board>

export const readBoard = (): Promise<MazeBoardData> => askReader('/api/maze/board', Board, { first: true })

/** "#12 Juno", "$okta", or the beginning of the address. */
export function boardName({
  addr,
  name,
  handle,
  number,
}: Pick<MazeBoardEntry, 'addr' | 'name' | 'handle' | 'number'>): string {
  const called = name || (handle && `$${handle.replace(/^\$/, '')}`)
  return [number !== undefined && `#${number}`, called].filter(Boolean).join(' ') || `${addr.slice(0, 6)}…`
}

/** 3660 seconds are "1h 1m". */
export function formatRunMinutes(seconds: number): string {
  const minutes = Math.floor(seconds / 60)
  return minutes < 60 ? `${minutes}m` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`
}
