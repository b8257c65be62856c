// Reads the week's race from the network.
import { count, line, listOf, maybe, number, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { WORD_MOST } from '../board.ts'
import type { WeekRace } from '../rules/race.ts'

/**
 * Shared by the four places that carry a word and its count, so that each is checked alike.
 */
const entry = { word: line(WORD_MOST), n: count }
const Week = record({
  week: record({ left: number }),
  standing: listOf(record(entry)),
  clicks: number,
  mine: maybe(record({ ...entry, place: maybe(count), behind: maybe(count) })),
  rival: maybe(record(entry)),
  last: maybe(record({ ...entry, clicks: count, txid: maybe(text) })),
})

export function askWeek(word: string, rival: string): Promise<WeekRace> {
  // Spreading an empty string adds no fields, so an empty word or rival is left out. If both are
  // empty, the question mark goes too.
  const query = new URLSearchParams({ ...(word && { word }), ...(rival && { rival }) }).toString()
  return askReader(`/api/clicks/race${query && `?${query}`}`, Week)
}
