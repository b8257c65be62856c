// Says in a few words what a record is: where it was written and what about, never by whom.
import { now } from '#common/clock.ts'

export interface Happening {
  readonly app: AppName
  /**
   * The level of the map on which the record was written. It is "" for the encyclopedia, whose records belong to
   * subjects.
   */
  readonly path: string
  /** Pages of the encyclopedia that the record touches. */
  readonly subjects: readonly string[]
  readonly words: string
}

export const APPS = {
  posts: { name: 'Posts', hue: 28 },
  varnok: { name: 'Varnok', hue: 140 },
  velmoria: { name: 'Velmoria', hue: 95 },
  dravo: { name: 'Dravo', hue: 205 },
  memes: { name: 'Memes', hue: 95 },
  oramel: { name: 'Oramel', hue: 220 },
  market: { name: 'Market', hue: 15 },
  dwelm: { name: 'Dwelm List', hue: 350 },
  names: { name: 'Names', hue: 265 },
} as const

type AppName = keyof typeof APPS

const KINDS: Readonly<Record<string, AppName>> = {
  'morvik-post': 'posts',
  'morvik-like': 'posts',
  'morvik-repost': 'posts',
  'morvik-chat': 'varnok',
  'varnok-anchor': 'varnok',
  'morvik-deed': 'velmoria',
  'map:morvik-deed': 'velmoria',
  'morvik-article': 'dravo',
  'morvik-edge': 'dravo',
  'morvik-edgestate': 'dravo',
  'map:skorvy-library': 'memes',
  'morvik-oramel': 'oramel',
  'morvik-order': 'market',
  'morvik-classified': 'dwelm',
  'morvik-domain': 'names',
  'map:morvik-domain': 'names',
  'morvik-name': 'names',
}

/** Records of these apps are left out. */
const KEPT_APPS = new Set(['hexrel', 'ploove', 'declare', 'music', 'podcast'])

const PREDICATES: Readonly<Record<string, string>> = {
  'subclass-of': 'is a kind of',
  'instance-of': 'is a',
  'part-of': 'is part of',
  'has-part': 'has',
  'located-in': 'is in',
  'related-to': 'is tied to',
}

type Fields = Readonly<Record<string, unknown>>

export function happeningOf(kind: string, record: Fields): Happening | null {
  const app = Object.hasOwn(KINDS, kind) ? KINDS[kind] : undefined
  if (!app || record.scope === 'local' || KEPT_APPS.has(textOf(record.app).toLowerCase())) return null
  const subjects = app === 'dravo' ? [record.subject, record.object].map(textOf).filter(Boolean) : []
  return { app, path: pathOf(app, kind, record), subjects, words: wordsOf(app, kind, record) }
}

function pathOf(app: AppName, kind: string, record: Fields): string {
  if (app === 'dravo') return ''
  if (app === 'varnok') return `varnok/${textOf(record.room) || 'global'}`
  return kind === 'morvik-post' ? `posts/${monthOf(record.t)}` : app
}

/**
 * The month of a record, such as "2026-10". `time` is in seconds or in milliseconds; if it is missing or wrong, the
 * present month counts.
 */
function monthOf(time: unknown): string {
  const told = Number(time) || now()
  const date = new Date(told > 1e12 ? told : told * 1000)
  return Number.isNaN(date.getTime()) ? monthOf(now()) : date.toISOString().slice(0, 7)
}

function wordsOf(app: AppName, kind: string, record: Fields): string {
  const { subject, object, title, name, b, body } = record
  switch (app) {
    case 'dravo':
      return kind === 'morvik-article' ? `a page: ${plainWords(title || subject)}` : tieWords(subject, object, record)
    case 'oramel':
      return record.q
        ? `learned: ${plainWords(record.q, 44)}${record.a ? `: ${plainWords(record.a, 40)}` : ''}`
        : 'learned something'
    case 'varnok': {
      const room = roomName(textOf(record.room))
      return kind === 'varnok-anchor' ? `${room} kept on chain` : `${room}: ${plainWords(body) || 'a line'}`
    }
    case 'posts':
      return plainWords(b || body) || `a ${kind.replace('morvik-', '')}`
    case 'names':
      return name ? `${plainWords(name, 40)}.vyk` : 'a name'
    case 'velmoria':
      return 'a deed'
    case 'memes':
      return plainWords(title || name) || 'a meme'
    default:
      return plainWords(title || name || b) || 'something new'
  }
}

function tieWords(subject: unknown, object: unknown, { predicate }: Fields): string {
  if (!subject || !object) return 'a link between pages'
  const said = textOf(predicate)
  const tie = Object.hasOwn(PREDICATES, said) ? PREDICATES[said] : said.replaceAll('-', ' ') || 'is tied to'
  return [plainWords(subject, 30), plainWords(tie, 30), plainWords(object, 30)].join(' ')
}

const roomName = (room: string) => (room.startsWith('b:') ? `/${room.slice(2)}/` : `#${room || 'global'}`)

const textOf = (value: unknown) => (typeof value === 'string' ? value : typeof value === 'number' ? String(value) : '')

const ADDRESS = /\b[13mn][1-9A-HJ-NP-Za-km-z]{25,34}\b/g
const ID = /[0-9a-f]{24,}/gi

/** Returns one short line, without any addresses, keys or transaction ids, which could tell who wrote the record. */
export function plainWords(value: unknown, longest = 74): string {
  const words = textOf(value).replace(ID, '…').replace(ADDRESS, '…').replace(/\s+/g, ' ').trim()
  return words.length > longest ? `${words.slice(0, longest - 1)}…` : words
}
