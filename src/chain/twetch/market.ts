// Twetch's market of Sigils: its collections and their pieces.
import { fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import { pick, printed } from '#common/json.ts'
import type { Request } from '#common/request.ts'
import type { MarketCollection, MarketToken, MarketTokenDetail } from '#common/types/twetch-market.ts'
import { pictureUrls } from './pictures.ts'
import { readTwetch } from './requests.ts'

/**
 * Rows asked for per request when reading whole lists, and the upper limit for a single page in
 * `twetchTokens`. The totals of 1,000 collections and 4,000 pieces are this times the page limits,
 * so they change with it.
 */
const PAGE = 100
const COLLECTION_PAGES_MAX = 10
/**
 * Matches either case; the code that uses an id lower-cases it, so one collection has one
 * spelling.
 */
const ID = /^[0-9a-f]{64}$/i

/**
 * Treats an empty string like a missing one, so that the `??` fallbacks of the callers take
 * effect.
 */
const textAt = (from: unknown, ...path: string[]): string | null => {
  const value = pick(from, ...path)
  return typeof value === 'string' && value !== '' ? value : null
}
/**
 * Missing or malformed numbers count as 0, which the result can't tell from a real 0. Where 0
 * would mislead, as for a price or a rank, callers wrap this in `aboveZero` to get null.
 */
const numberAt = (from: unknown, ...path: string[]): number => {
  const value = pick(from, ...path)
  return typeof value === 'number' && Number.isFinite(value) ? value : 0
}
const aboveZero = (number: number): number | null => (number > 0 ? number : null)

interface Page {
  readonly items: unknown[]
  readonly next: string | null
}

async function readPage(path: string, send?: Request): Promise<Page> {
  const answer = await readTwetch(path, 20, send)
  // A missing list is an error here, whereas `twetchToken` turns the same null answer into a null
  // result.
  if (answer === null) throw new Failure('refused', 'Twetch answered 404.')
  const data = pick(answer, 'data')
  const next = pick(answer, 'nextCursor')
  // Data that is not a list becomes an empty page, which ends the loop in `readPages`. A cursor
  // may arrive as a number, so it is made text.
  return { items: Array.isArray(data) ? data : [], next: next ? String(next) : null }
}

/** Reads page after page, until one is empty or the last, or `maxPages` are read. */
async function readPages(page: (cursor: string | null) => Promise<Page>, maxPages: number): Promise<unknown[]> {
  const items: unknown[] = []
  let cursor: string | null = null
  // The page count bounds the loop even if the service hands out new cursors without end.
  for (let read = 0; read < maxPages; read++) {
    const found: Page = await page(cursor)
    items.push(...found.items)
    cursor = found.next
    // Checked after the push, so the rows of the last page are kept. An empty page ends the
    // reading even when it names a next cursor.
    if (!cursor || found.items.length === 0) break
  }
  return items
}

/**
 * Gives null for a row without a valid id of 64 hex digits; `twetchCollections` then drops that
 * row and keeps the others.
 */
function collectionOf(item: unknown): MarketCollection | null {
  const id = textAt(item, 'contractAddress')?.toLowerCase()
  if (!id || !ID.test(id)) return null
  const picture = textAt(item, 'profileImage')
  const pictureFallback = textAt(item, 'profileFallbackImage')
  const banner = textAt(item, 'bannerImage')
  return {
    id,
    lock: toHex(hash160(fromHex(id))),
    name: textAt(item, 'name') ?? 'A Twetch collection',
    description: textAt(item, 'description'),
    picture,
    pictureFallback,
    banner,
    pictureUrls: pictureUrls(picture ?? ''),
    fallbackUrls: pictureUrls(pictureFallback ?? ''),
    bannerUrls: pictureUrls(banner ?? ''),
    circulating: numberAt(item, 'circulating'),
    total: numberAt(item, 'total'),
    owners: numberAt(item, 'owners'),
    floorSats: aboveZero(numberAt(item, 'floorSats')),
    listings: numberAt(item, 'numListings'),
    sales: numberAt(item, 'salesCount'),
    volumeSats: numberAt(item, 'volumeSats'),
    hidden: pick(item, 'hidden') === true,
  }
}

/**
 * Begins with "&", so it must follow another parameter. The cursor is encoded because it is the
 * service's own text and may hold characters that would split the query.
 */
const cursorQuery = (cursor: string | null) => (cursor ? `&cursor=${encodeURIComponent(cursor)}` : '')

/** The collections of the market, 1,000 at most. */
export async function twetchCollections(send?: Request): Promise<MarketCollection[]> {
  const page = (cursor: string | null) =>
    readPage(`/v1/market/collections?all=1&limit=${PAGE}${cursorQuery(cursor)}`, send)
  // `flatMap` flattens the empty array that stands in for null, so unusable rows vanish without
  // leaving gaps.
  return (await readPages(page, COLLECTION_PAGES_MAX)).flatMap((item) => collectionOf(item) ?? [])
}

/**
 * Unlike `collectionOf`, this keeps every row: a piece without a number becomes 0 and, if it has
 * no name either, is called "#0".
 */
function tokenOf(item: unknown): MarketToken {
  const number = numberAt(item, 'number')
  const picture = textAt(item, 'image')
  const model = textAt(item, 'model')
  const outpoint = textAt(item, 'outpoint')?.toLowerCase() ?? ''
  const attributes = pick(item, 'attributes')
  return {
    number,
    name: textAt(item, 'name') ?? `#${number}`,
    picture,
    pictureUrls: pictureUrls(picture ?? ''),
    model,
    modelUrls: pictureUrls(model ?? ''),
    outpoint: /^[0-9a-f]{64}_\d+$/.test(outpoint) ? outpoint : null,
    rank: aboveZero(numberAt(item, 'rank')),
    rarity: textAt(item, 'rarity'),
    attributes: (Array.isArray(attributes) ? attributes : []).map((one: unknown) => ({
      name: textAt(one, 'traitType') ?? textAt(one, 'trait_type') ?? '',
      value: printed(pick(one, 'value')),
      count: aboveZero(numberAt(one, 'count')),
    })),
  }
}

/**
 * Checks the id before it goes into a path, so a text with slashes or a query can't change which
 * address is asked.
 */
function collectionPath(collectionId: string): string {
  if (!ID.test(collectionId)) throw new Failure('invalid', 'That is not a collection id.')
  return collectionId.toLowerCase()
}

async function tokenPage(collectionId: string, cursor: string | null, limit: number, all: boolean, send?: Request) {
  const query = `${all ? 'all=1&' : ''}limit=${limit}${cursorQuery(cursor)}`
  return readPage(`/v1/market/collections/${collectionPath(collectionId)}/tokens?${query}`, send)
}

/** One page of a collection's pieces. */
export async function twetchTokens(
  collectionId: string,
  cursor: string | null = null,
  limit = 60,
  send?: Request,
  all = false,
): Promise<{ tokens: MarketToken[]; next: string | null }> {
  // Rounds down and keeps the size from 1 to 100: 0 becomes 1, 12.7 becomes 12 and 250 becomes
  // 100.
  const size = Math.min(PAGE, Math.max(1, Math.floor(limit)))
  const { items, next } = await tokenPage(collectionId, cursor, size, all, send)
  // Without `all`, rows beyond the requested size are cut off; with it, the page is passed on as
  // it came.
  return { tokens: (all ? items : items.slice(0, size)).map(tokenOf), next }
}

/** The pieces of a collection, 4,000 at most unless `maxPages` says otherwise. */
export async function twetchAllTokens(collectionId: string, send?: Request, maxPages = 40): Promise<MarketToken[]> {
  const items = await readPages((cursor) => tokenPage(collectionId, cursor, PAGE, true, send), maxPages)
  return items.map(tokenOf)
}

/** Who owns a piece and what it costs; null if Twetch does not know the piece. */
export async function twetchToken(
  collectionId: string,
  number: number,
  send?: Request,
): Promise<MarketTokenDetail | null> {
  const token = await readTwetch(`/v1/tokens/${collectionPath(collectionId)}/${Math.floor(number)}`, 15, send)
  if (!token) return null
  // User numbers start above 0, so the 0 that `numberAt` gives for a missing owner becomes a null
  // owner below.
  const owner = numberAt(token, 'ownerUser', 'id')
  // Only an explicit false hides the price. If the field is missing, the price decides: one above
  // 0 is returned, and a missing or zero price gives null.
  const forSale = pick(token, 'listing', 'forSale') !== false
  return {
    owner: owner > 0 ? { id: owner, name: textAt(token, 'ownerUser', 'name') } : null,
    ownerAddress: textAt(token, 'state', 'ownerAddress'),
    outpoint: textAt(token, 'state', 'currentOutpoint'),
    priceSats: forSale ? aboveZero(numberAt(token, 'listing', 'priceSats')) : null,
  }
}
