// What people have written, as things on the map. Each has a name, and a picture if it shows one.
import { appOfRecord } from '#apps/ravid/data/activity.ts'
import { listIn } from '#common/json.ts'
import type { World } from '../../../../world.ts'
import { fileAt } from '../../../content.ts'
import { allRecords, genuineRecords, type IndexedRecord } from '../../records/index.ts'
import { appOfAssertion } from '../feed/everywhere.ts'

export interface Thing {
  readonly id: string
  readonly label: string
  readonly about?: string
  readonly txid?: string
  /** A picture: "/api/content/…". */
  readonly img?: string
}

const LONGEST = 60

/** As many whole words as a label has room for. */
export function firstWords(value: unknown, otherwise: string): string {
  const words = String(value ?? '')
    .replace(/\s+/g, ' ')
    .trim()
  return words.length > LONGEST ? `${words.slice(0, LONGEST).replace(/ [^ ]*$/, '')}…` : words || otherwise
}

/** Fields that name a record, the best first. */
const NAMED = ['title', 'name', 'b', 'body', 'q', 'text', 'm', 'subject']

/** The picture that a record shows or is, as a path of the reader; undefined if it is anything but a picture. */
function pictureOf({ main }: World, { txid, vout, tag, record }: IndexedRecord): string | undefined {
  const shown = [record?.img, ...listIn(record?.imgs)].find((one) => typeof one === 'string')
  const file = String(shown ?? (tag.startsWith('map:') ? `${txid}_${vout}` : '')).replace(/^(b|ord):\/\//, '')
  if (!file || !fileAt(main, file)?.type.startsWith('image/')) return undefined
  return `/api/${file.includes('_') ? 'content' : 'b'}/${file}`
}

export function thingOf(world: World, entry: IndexedRecord, otherwise: string): Thing {
  const { txid, vout, tag, record } = entry
  const said = { ...record, ...Object(record?.payload) }
  const img = pictureOf(world, entry)
  return {
    id: tag.startsWith('map:') ? `${txid}_${vout}` : txid,
    txid,
    label: firstWords(NAMED.map((field) => said[field]).find(Boolean), otherwise),
    ...(typeof said.a === 'string' && { about: said.a }),
    ...(img && { img }),
  }
}

/** All records of a kind, as things. */
export const thingsOf = (world: World, kind: string, otherwise: string) =>
  genuineRecords(world.main, kind).map((entry) => ({
    record: entry.record,
    thing: thingOf(world, entry, otherwise),
  }))

const appOf = ({ tag, record }: IndexedRecord): string | null | undefined =>
  tag === 'morvik-assert' && record ? appOfAssertion(record) : appOfRecord(tag, record)

/** What was written in an app, with each name only once. */
export function writtenIn(world: World, app: string): Thing[] {
  const entries = allRecords(world.main).filter((entry) => appOf(entry) === app)
  const things = entries.map((entry) => thingOf(world, entry, '')).filter(({ label }) => label)
  return [...new Map(things.map((thing) => [thing.label, thing])).values()]
}
