// Reads the network's data for the city: how busy apps are, new records, ads, and the levels of the network's map.
import { deadline, now, within } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { loadPicture } from '#common/picture.ts'
import {
  anything,
  bookOf,
  count,
  listOf,
  maybe,
  number,
  orNull,
  readAs,
  record,
  type Shape,
  text,
} from '#common/shape.ts'
import { bodyOf, networkAnswerError, readerAnswer } from '#reader/answer.ts'
import type { ActivityByApp } from '../layout/layout.ts'
import { appActivity } from './activity.ts'
import { loadOasisAds, type OasisAd } from './ads.ts'
import { Level, type SumarisLevel, type SumarisNode } from './level.ts'

const Row = record({ id: count, tag: text, record: orNull(bookOf(anything)) })
const Rows = record({ records: listOf(Row) })

export interface NetworkRecord {
  /** Newer records have a higher id. */
  id: number
  /** The record's kind, such as "morvik-post". */
  tag: string
  record: Readonly<Record<string, unknown>>
}

interface RecordPage {
  /** The id of the newest record that was seen; 0 if there is none. */
  latest: number
  records: NetworkRecord[]
}

export interface OasisHost {
  /**
   * Asks how busy each app is, and keeps the answer. If that fails, all apps count as idle, and the next call asks
   * again.
   */
  busy(): Promise<ActivityByApp>
  /**
   * Returns up to 50 records that are newer than the one with the id `after`. Without `after`, it returns no records,
   * only the id of the newest one.
   */
  records(after?: number): Promise<RecordPage>
  /** A picture to paint with; null if it can't be loaded. */
  picture(address: string): Promise<HTMLImageElement | null>
  ads(): Promise<OasisAd[]>
  /** The URL of a thing's picture; null if the thing has none on chain. */
  itemPicture(item: SumarisNode): string | null
  /** Reads a level of the network's map by its path. Levels are kept for five minutes. */
  level(at: string): Promise<SumarisLevel>
}

const Counted = listOf(record({ app: maybe(text), n: number }))
const Status = record({ byTag: bookOf(number) })
const Network = record({
  apps: Counted,
  outside: Counted,
  /**
   * If this list is missing, apps on chain are counted from `outside`. An empty list is different: it says that there
   * are none.
   */
  outsideApps: maybe((value) => (Array.isArray(value) ? Counted(value) : undefined)),
})

const ask = (path: string, init?: RequestInit) => readerAnswer(path, { ...init, first: true })

async function readOrNull<Value>(path: string, shape: Shape<Value>): Promise<Value | null> {
  try {
    return bodyOf(await ask(path), shape)
  } catch {
    return null
  }
}

const PICTURE_MS = 8_000

/**
 * Loads a picture; returns null if that fails or takes too long. A picture with a web address may be a stranger's, so
 * it is made safe first.
 */
export async function loadOasisPicture(address: string): Promise<HTMLImageElement | null> {
  if (!address || /^\s*(javascript|vbscript):/i.test(address)) return null
  const picture = loadPicture(address, { anonymous: /^(https?|data):/i.test(address) }).catch(() => null)
  return within(PICTURE_MS, picture, null)
}

const PICTURE_PATH = /^\/api\/(content\/[0-9a-f]{64}_\d+|b\/[0-9a-f]{64})$/i

const itemPicture = ({ kind, img }: SumarisNode): string | null =>
  kind === 'item' && img !== undefined && PICTURE_PATH.test(img) ? hosts.reader + img : null

const LEVEL_MS = 15_000
const LEVEL_KEPT_MS = 300_000

async function readLevel(key: string): Promise<SumarisLevel> {
  const limit = deadline(LEVEL_MS)
  try {
    const answer = await ask(`/api/sumaris?at=${encodeURIComponent(key)}`, { signal: limit })
    if (answer.status === 404) throw new Failure('not-found', 'Nothing is there now.')
    if (!answer.ok) throw networkAnswerError(answer)
    const level = readAs(Level, answer.body)
    if (!level) throw new Failure('busy', 'The network sent something that is not a map.')
    return { ...level, at: level.at ?? key, title: key ? level.title || key : 'Every kind of thing' }
  } catch (error) {
    if (limit.aborted) throw new Failure('busy', 'The network did not answer in time.', { cause: error })
    throw error
  }
}

/** Call this only once, so that all visits to the city share what was read. */
export function createOasisReader(): OasisHost {
  let activity: Promise<ActivityByApp> | null = null
  const levels = new Map<string, { at: number; level: Promise<SumarisLevel> }>()

  async function readActivity(): Promise<ActivityByApp> {
    const [status, network] = await Promise.all([
      readOrNull('/api/quelvistor/status', Status),
      readOrNull('/api/network', Network),
    ])
    if (!status && !network) activity = null
    return appActivity({ ...status, ...network })
  }

  return {
    busy() {
      activity ??= readActivity()
      return activity
    },
    async records(after = 0) {
      const path = after ? `?after=${after}&limit=50` : '?limit=1'
      const rows = bodyOf(await ask(`/api/quelvistor/records${path}`), Rows).records
      if (!after) return { latest: rows[0]?.id ?? 0, records: [] }
      const news = rows.filter(({ id }) => id > after)
      return {
        latest: Math.max(after, ...news.map(({ id }) => id)),
        records: news.map(({ id, tag, record }) => ({ id, tag, record: Object.fromEntries(record ?? []) })),
      }
    },
    picture: loadOasisPicture,
    ads: loadOasisAds,
    itemPicture,
    level(at) {
      const known = levels.get(at)
      if (known && now() - known.at < LEVEL_KEPT_MS) return known.level
      const entry = { at: now(), level: readLevel(at) }
      levels.set(at, entry)
      entry.level.catch(() => {
        if (levels.get(at) === entry) levels.delete(at)
      })
      return entry.level
    },
  }
}
