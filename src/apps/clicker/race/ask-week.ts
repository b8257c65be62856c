// The week's race as the network keeps it.
import { count, listOf, maybe, number, record, text, words } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import type { WeekRace } from '../rules/race.ts'

const entry = { word: words, n: count }
const Week = record({
  week: record({ left: number }),
  standing: listOf(record(entry)),
  clicks: number,
  mine: maybe(record({ ...entry, place: maybe(count), behind: maybe(count) })),
  rival: maybe(record(entry)),
  last: maybe(record({ ...entry, clicks: count, txid: maybe(text) })),
})

export function askWeek(word: string, rival: string): Promise<WeekRace> {
  const query = new URLSearchParams({ ...(word && { word }), ...(rival && { rival }) }).toString()
  return askReader(`/api/clicks/race${query && `?${query}`}`, Week)
}
