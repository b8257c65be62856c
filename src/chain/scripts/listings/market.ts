// What is for sale on the public market of 1Sat ordinals.
import { toBase64, utf8 } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf, pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import type { OrdinalListing } from '#common/types/facade-assets.ts'

/**
 * Asks the market for one page and turns its untyped answer into listings. The collection id is
 * brought to one form first, because it goes into the query and is then compared with the rows. A
 * bad id or a refused request throws, while an unsuitable row is dropped silently.
 */
const PATIENCE_MS = 20_000
const MOST_ROWS = 100

const textOr = (value: unknown, otherwise: string): string => (typeof value === 'string' && value ? value : otherwise)

function readRow(row: unknown, collectionId: string): OrdinalListing | null {
  const outpoint = pick(row, 'outpoint')
  const price = Number(pick(row, 'data', 'list', 'price'))
  const labels = pick(row, 'origin', 'data', 'map')
  const collection = pick(labels, 'subTypeData', 'collectionId')
  // A missing price becomes NaN. NaN > 0 is false, so the negated test drops the row, where price
  // <= 0 would keep it.
  if (typeof outpoint !== 'string' || !(price > 0) || pick(row, 'spend')) return null
  // Missing satoshis count as 1, and a row that names no collection is kept.
  if ((pick(row, 'satoshis') ?? 1) !== 1 || (collection && collection !== collectionId)) return null

  // Null is kept apart because Number(null) is 0, which would pass for a mint number.
  const number = pick(labels, 'subTypeData', 'mintNumber') ?? null
  const origin = textOr(pick(row, 'origin', 'outpoint'), '')
  return {
    outpoint,
    price,
    name: textOr(pick(labels, 'name'), 'Untitled'),
    number: number !== null && Number.isFinite(Number(number)) ? Number(number) : null,
    origin,
    contentType: textOr(pick(row, 'origin', 'data', 'insc', 'file', 'type'), ''),
    seller: textOr(pick(row, 'owner'), ''),
    picture: origin && `${hosts.content[0]}/content/${origin}`,
  }
}

/** One page of a collection's open listings, cheapest first. */
export async function ordinalListingsOf(
  collectionId: string,
  { limit = MOST_ROWS, offset = 0 }: { limit?: number; offset?: number } = {},
): Promise<OrdinalListing[]> {
  const id = collectionId.replace('.', '_')
  if (!/^[0-9a-f]{64}_\d+$/i.test(id)) throw new Failure('invalid', 'That is not a collection id.')
  // A limit of 250 is sent as 100, and 0 as 1; an offset of -5 is sent as 0.
  const query = new URLSearchParams({
    sort: 'price',
    dir: 'asc',
    limit: String(Math.min(Math.max(Math.floor(limit), 1), MOST_ROWS)),
    offset: String(Math.max(Math.floor(offset), 0)),
    q: toBase64(utf8(JSON.stringify({ map: { subTypeData: { collectionId: id } } }))),
  })
  const answer = await request(`${hosts.ordinals}/market?${query}`, { signal: deadline(PATIENCE_MS) })
  if (!answer.ok) throw new Failure('refused', `The 1Sat market said ${answer.status}.`)
  const rows: unknown = await jsonOf(answer)
  // Rows are dropped after the market has cut the page, so a result shorter than the limit does
  // not prove that the listings have ended.
  return Array.isArray(rows) ? rows.flatMap((row) => readRow(row, id) ?? []) : []
}
