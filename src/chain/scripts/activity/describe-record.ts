import { groupDigits } from '#common/texts/numbers.ts'
import { CITY_FUNDS_KIND } from '../records/city-funds.ts'
import type { ReadRecord } from '../records/read.ts'
import { ASSERTION_LABELS, CLAN_LABELS, RECORD_LABELS } from './record-labels.ts'
import { clipText, joinTexts, quotedClip, satsText, scalarText } from './texts.ts'

type Fields = NonNullable<ReadRecord['record']>

/**
 * Kinds of records that each say something different. The user's own records of these kinds are not folded into one
 * line.
 */
export const CONTENT_RECORD_KINDS: ReadonlySet<string> = new Set([
  'morvik-post',
  'morvik-chat',
  'morvik-classified',
  'morvik-article',
  'morvik-listing',
  'morvik-tip',
  'morvik-order',
  'morvik-offer',
  'morvik-shop',
  'morvik-profile',
])

/** Whether the record is a click from the app `clicker`. */
export const isClickRecord = ({ tag, record }: ReadRecord): boolean =>
  tag === 'morvik-blast' && record?.app === 'clicker'

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''

const parcelOf = ({ parcel, parcels }: Fields) => {
  const many = Array.isArray(parcels) ? parcels : []
  if (many.length > 1) return `${groupDigits(many.length)} plots`
  const text = scalarText(parcel ?? many[0])
  return text && `plot ${text}`
}
const priceOf = ({ price }: Fields) => {
  const sats = satsText(price)
  return sats && `for ${sats}`
}
const titleOf = ({ title }: Fields) => clipText(title)
const nameOf = ({ name }: Fields) => clipText(name)

function assertionOf({ app, type, payload }: Fields): string | null {
  if (ASSERTION_LABELS.has(String(type))) {
    const { title, name, question } = Object(payload)
    return clipText(title) ?? clipText(name) ?? clipText(question)
  }
  const both = isText(app) && isText(type) && !type.startsWith(app)
  const text = both ? `${app} ${type}` : isText(type) ? type : isText(app) ? app : null
  return text?.replaceAll('-', ' ') ?? null
}

const DETAILS: ReadonlyMap<string, (fields: Fields) => string | null> = new Map([
  ['morvik-post', ({ b }) => clipText(b)],
  ['morvik-chat', ({ enc, body }) => (enc ? 'sealed' : clipText(body))],
  ['morvik-tip', ({ amount }) => satsText(amount)],
  ['morvik-list', (fields) => joinTexts([parcelOf(fields), priceOf(fields)])],
  ['morvik-deed', parcelOf],
  ['morvik-build', parcelOf],
  ['morvik-unlist', parcelOf],
  ['morvik-listing', titleOf],
  ['morvik-classified', titleOf],
  ['morvik-article', titleOf],
  ['morvik-name', nameOf],
  ['morvik-domain', nameOf],
  ['morvik-retarget', nameOf],
  ['morvik-playlist', nameOf],
  ['morvik-shop', nameOf],
  ['morvik-app', nameOf],
  ['varnok-channel', nameOf],
  ['morvik-assert', assertionOf],
  ['mailbox-ad', () => 'so that people can pay you by name'],
])

/**
 * The words for a kind of record. Without a label, they are made from its name: "maze-run-done" → "a run done record".
 */
function labelOf(kind: string): readonly [own: string, noun: string] {
  const known = RECORD_LABELS.get(kind)
  if (known) return known
  const words = kind.replace(/^(morvik|varnok|maze)-/, '').replaceAll('-', ' ')
  const noun = `${/^[aeiou]/i.test(words) ? 'an' : 'a'} ${words} record`
  return [`Wrote ${noun}`, noun]
}

/** The words for a record. For some kinds, they depend on what the record holds. */
function wordsOf(
  kind: string,
  { reply, board, room, parcel, type, payload, cards }: Fields,
): readonly [own: string, noun: string] {
  const [own, noun] = labelOf(kind)
  if (kind === 'morvik-post') {
    if (isText(reply)) return ['Replied', 'a reply']
    if (isText(board)) return [`${own} on /${board}/`, noun]
  }
  // `cards` is the index of the first card's output.
  if (kind === 'morvik-deed' && typeof cards === 'number') return ['Drew deed cards', noun]
  if (kind === CITY_FUNDS_KIND && scalarText(parcel)) return [`Funded the city on plot ${parcel}`, noun]
  const inClan = kind === 'morvik-assert' && type === 'clan' && CLAN_LABELS.get(String(Object(payload).op))
  if (inClan) return [inClan, noun]
  const asserted = kind === 'morvik-assert' && ASSERTION_LABELS.get(String(type))
  if (asserted) return asserted
  // Pieces, and user numbers such as #8, are listed and taken back with the same records as land, but without a parcel.
  if (kind === 'morvik-list' && !scalarText(parcel)) return ['Listed a piece for sale', 'a listing']
  if (kind === 'morvik-unlist' && !scalarText(parcel)) return ['Took a piece off sale', noun]
  if (kind === 'morvik-chat' && isText(room)) return [`${own} in ${room}`, noun]
  return [own, noun]
}

/** A record in words. What the user did is told as an action ("Posted"), what others did as a thing ("a post"). */
export function describeRecord(read: ReadRecord, own: boolean): { what: string; detail: string | null } {
  const fields = read.record ?? {}
  if (isClickRecord(read)) return { what: own ? 'Clicked' : 'a click', detail: quotedClip(fields.m) }
  const [line, noun] = wordsOf(read.tag, fields)
  // Strangers can tip one satoshi, and write that it was a million.
  const isClaim = !own && read.tag === 'morvik-tip'
  return { what: own ? line : noun, detail: isClaim ? null : (DETAILS.get(read.tag)?.(fields) ?? null) }
}
