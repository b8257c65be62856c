// Tells the chain wallpapers what is being written on the network. They share one feed, which only runs while one of
// them is shown.

import { every, pause } from '#common/clock.ts'
import { listOf, number, or, readAs, record, text } from '#common/shape.ts'
import { readerAnswer } from '#reader/answer.ts'
import type { LiveWallHandle } from '../renderer.ts'
import { recordClassOf } from './record-classes.ts'
import { eventTimeline, type SeenRecord } from './timeline.ts'

const READ_MS = 60_000
const FIRST_READ = 300
const NEXT_READ = 100
const MOST_ROWS = 600
const MOST_BURSTS = 40
const BURST_MS = 220

const Records = record({
  records: listOf(
    record({
      id: number,
      seen: or(number, 0),
      tag: or(text, ''),
      record: or(record({ type: or(text, '') }), { type: '' }),
    }),
  ),
})

type FeedWall = Pick<LiveWallHandle, 'feed' | 'burst'>

interface Feed {
  shown: Set<FeedWall>
  /** The newest records seen, oldest first. */
  rows: SeenRecord[]
  /** The highest id so far. */
  last: number
  /** Whether the wallpapers already have the records of the recent past, which they replay. */
  fed: boolean
  end: AbortController
}

let feed: Feed | null = null

async function readRecords({ fed, last }: Feed) {
  const query = fed ? `limit=${NEXT_READ}&after=${last}` : `limit=${FIRST_READ}`
  const { ok, body } = await readerAnswer(`/api/quelvistor/records?${query}`, { first: true })
  return ok ? (readAs(Records, body)?.records ?? []) : []
}

async function burstInTurn({ shown, end }: Feed, rows: readonly SeenRecord[]): Promise<void> {
  for (const { recordClass } of rows) {
    for (const wall of shown) wall.burst(recordClass)
    await pause(BURST_MS, end.signal)
  }
}

async function read(current: Feed): Promise<void> {
  const records = await readRecords(current)
  if (current.end.signal.aborted) return
  const fresh = records.filter(({ id }) => id > current.last).sort((a, b) => a.id - b.id)
  const rows = fresh.map((row) => ({ seen: row.seen, recordClass: recordClassOf(row.tag, row.record.type) }))
  current.last = fresh.at(-1)?.id ?? current.last
  current.rows = [...current.rows, ...rows].slice(-MOST_ROWS)
  if (current.fed) return burstInTurn(current, rows.slice(-MOST_BURSTS))
  if (current.rows.length === 0) return
  current.fed = true
  for (const wall of current.shown) wall.feed(eventTimeline(current.rows))
}

function startFeed(): Feed {
  const started: Feed = { shown: new Set(), rows: [], last: 0, fed: false, end: new AbortController() }
  // This is only decoration: if a reading fails, nothing new is shown, and the next reading tries again.
  const tryReading = () => void read(started).catch(() => {})
  const stopReading = every(READ_MS, () => document.hidden || tryReading())
  started.end.signal.addEventListener('abort', stopReading)
  tryReading()
  return started
}

/**
 * Gives the wallpaper the network's recent past, and then the new records once a minute, until the returned function is
 * called.
 */
export function subscribeLiveFeed(wall: FeedWall): () => void {
  feed ??= startFeed()
  const joined = feed
  joined.shown.add(wall)
  if (joined.fed) wall.feed(eventTimeline(joined.rows))
  return () => {
    joined.shown.delete(wall)
    if (joined.shown.size > 0 || feed !== joined) return
    joined.end.abort()
    feed = null
  }
}
