// What the reader knows about land: what a parcel costs, who holds it, and how its deed looks. A parcel is called
// "<district>.<index>".
import { deadline, pause } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import { listIn, parseJson, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { PriceAnswer } from '../payments/network-split.ts'

const ASK_MS = 20_000
const LIST_TRIES = 4
const PICTURE_TRIES = 5
const WAIT_MS = 1_500

export const isParcelId = (text: string): boolean => /^\d+\.\d+$/.test(text)

/** The reader's parsed answer. If it refuses, throws with the reader's own words. */
async function askLand(url: string, body?: object): Promise<unknown> {
  const post = body && {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
  }
  const answer = await request(url, { ...post, signal: deadline(ASK_MS) })
  const said = parseJson(await answer.text())
  if (answer.ok && typeof said === 'object' && said !== null) return said
  const error = pick(said, 'error')
  throw new Failure('busy', typeof error === 'string' && error ? error : `the reader answered ${answer.status}`)
}

export interface ParcelQuote extends PriceAnswer {
  founded: boolean
  /** Whether this identity never pays for land. */
  free: boolean
  /** Satoshis; 0 if the identity never pays for land. */
  price: number
}

/**
 * What a parcel costs an identity. Throws if the identity may not found it, or if the reader does not say the price.
 */
export async function quoteOf(reader: string, parcel: string, identityAddress: string): Promise<ParcelQuote> {
  const url = `${reader}/api/velmora/parcel/${encodeURIComponent(parcel)}?for=${encodeURIComponent(identityAddress)}`
  const answer = await askLand(url)
  const error = pick(answer, 'error')
  const why = pick(answer, 'why')
  if (error) throw new Failure('busy', String(error))
  const founded = Boolean(pick(answer, 'founded'))
  if (!founded && !pick(answer, 'district')) throw new Failure('refused', 'that district is not mined yet')
  if (!founded && pick(answer, 'mayFound') === false)
    throw new Failure('refused', typeof why === 'string' && why ? why : `Plot ${parcel} is not yours to found.`)
  const isFree = Boolean(pick(answer, 'free'))
  const price = Number(pick(answer, 'priceSats'))
  // Don't take a missing price for 0: land that is founded without paying for it is lost.
  if (!founded && !isFree && !(price >= 0 && pick(answer, 'priceSats') != null))
    throw new Failure('busy', 'The network did not say what that land costs. Try again in a moment.')
  return { ...(answer as PriceAnswer), founded, free: isFree, price: isFree ? 0 : Math.floor(price) || 0 }
}

/** Who founded a parcel, or bought its deed since; null if nobody did, or if the reader does not say. */
export async function founderOf(reader: string, parcel: string): Promise<string | null> {
  const answer = await askLand(`${reader}/api/velmora/parcel/${encodeURIComponent(parcel)}`).catch(() => null)
  const founder = pick(answer, 'founder')
  return typeof founder === 'string' && founder ? founder : null
}

const ROWS_MAX = 200
const FREE_MAX = 5_000

const indexOf = (parcel: string): number => Number(parcel.slice(parcel.indexOf('.') + 1))

/**
 * Which of these parcels of a district are founded, as far as the reader says. `free` is another parcel of the
 * district, which nobody has founded.
 */
export async function foundedAmong(reader: string, parcels: readonly string[], free: string): Promise<Set<string>> {
  const district = free.slice(0, free.indexOf('.'))
  const list = async (path: string) =>
    listIn(pick(await askLand(`${reader}/api/velmora/${path}`).catch(() => null), 'parcels'))
  const rows = await list(`parcels/${district}?limit=${ROWS_MAX}`)
  const founded = rows.flatMap((row) => (pick(row, 'founder') ? String(pick(row, 'parcel')) : []))
  // That list ends after 200 parcels. Of later ones, the reader only lists those that are free.
  const later = parcels.filter((id) => indexOf(id) >= ROWS_MAX)
  const open = new Set(later.length > 0 ? (await list(`free?from=${district}&limit=${FREE_MAX}`)).map(String) : [])
  const last = [...open].at(-1)
  // Without the free parcel, something is wrong with the list.
  if (!last || !open.has(free)) return new Set(founded)
  const end = last.startsWith(`${district}.`) ? indexOf(last) : Number.POSITIVE_INFINITY
  return new Set([...founded, ...later.filter((id) => indexOf(id) < end && !open.has(id))])
}

/** The parcels that an identity founded or bought and still holds, and whether each has its deed card. */
export async function foundedBy(reader: string, identityAddress: string): Promise<Map<string, { hasCard: boolean }>> {
  for (let tried = 1; ; tried++) {
    try {
      const deeds = pick(await askLand(`${reader}/api/velmora/founded/${identityAddress}`), 'deeds')
      if (!Array.isArray(deeds)) throw new Failure('busy', 'the reader listed none')
      return new Map(deeds.map((deed) => [String(pick(deed, 'parcel')), { hasCard: Boolean(pick(deed, 'card')) }]))
    } catch (error) {
      if (tried >= LIST_TRIES)
        throw new Failure(
          'busy',
          `The reader could not say which deeds are yours just now (${withoutStop(messageOf(error))}).`,
          {
            cause: error,
          },
        )
      await pause(WAIT_MS * tried)
    }
  }
}

const isPicture = (text: unknown): text is string => typeof text === 'string' && text.startsWith('<svg')

/** The picture of a parcel's deed, as SVG. */
export async function deedPicture(reader: string, parcel: string): Promise<string> {
  for (let tried = 1; tried <= PICTURE_TRIES; tried++) {
    const url = `${reader}/api/deed/land/${encodeURIComponent(parcel)}.svg`
    const svg = await request(url, { signal: deadline(ASK_MS) }).then(
      (answer) => answer.text(),
      () => '',
    )
    if (isPicture(svg)) return svg
    if (tried < PICTURE_TRIES) await pause(WAIT_MS * tried)
  }
  throw new Failure(
    'busy',
    `The reader could not draw the deed for plot ${parcel} just now. Refresh the map and try again; nothing was paid.`,
  )
}

const GROUP_TRIES = 3
/** In characters. Larger pictures would cost their holder too much. */
const PICTURE_MAX = 30_000

/** The pictures of many deeds, by parcel. Those that are too large, or that the reader does not send, are missing. */
export async function deedPictures(reader: string, parcels: readonly string[]): Promise<Map<string, string>> {
  const pictures = new Map<string, string>()
  for (let tried = 1; tried <= GROUP_TRIES && pictures.size < parcels.length; tried++) {
    if (tried > 1) await pause(WAIT_MS * (tried - 1))
    const cards = pick(await askLand(`${reader}/api/deed/land/cards`, { parcels }).catch(() => null), 'cards')
    for (const parcel of parcels) {
      const svg = pick(cards, parcel)
      if (isPicture(svg) && svg.length < PICTURE_MAX) pictures.set(parcel, svg)
    }
  }
  return pictures
}
