/*
 * Lists the Sigils at an address by asking the ordinals indexer page by page, without reading any
 * script. Each row is cut down to what a list needs, and fields that are missing or odd become
 * null or empty. The request function can be passed in by the caller.
 */
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf, pick } from '#common/json.ts'
import { type Request, request } from '#common/request.ts'
import type { SigilSeen } from '#common/types/facade-twetch.ts'
import { pictureUrls } from '../twetch/pictures.ts'

const PAGE = 200
const MOST = 400
const TIME_LIMIT_MS = 20_000

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)

function sigilSeen(row: unknown): SigilSeen {
  // The output's own Sigil data goes first; the data of its origin is used only when the output
  // has none.
  const sigil = pick(row, 'data', 'sigil') ?? pick(row, 'origin', 'data', 'sigil')
  // A missing number becomes '' and is then caught below, because Number('') would be 0. The text
  // "12" gives 12.
  const number = pick(sigil, 'number') ?? ''
  return {
    outpoint: String(pick(row, 'outpoint') ?? ''),
    name: text(pick(sigil, 'name')) ?? text(pick(sigil, 'title')),
    number: number !== '' && Number.isFinite(Number(number)) ? Number(number) : null,
    pictureUrls: pictureUrls(text(pick(sigil, 'image')) ?? ''),
  }
}

/** The Sigils that the ordinals indexer lists at an address, 400 at most by default. */
export async function sigilsHeldAt(address: string, fetch: Request = request, max = MOST): Promise<SigilSeen[]> {
  if (!looksLikeAddress(address)) throw new Failure('invalid', 'That is not an address.')
  const found: SigilSeen[] = []
  // With the default of 400 this asks at offsets 0 and 200. `max` limits the offset, and pages are
  // kept whole.
  for (let offset = 0; offset < max; offset += PAGE) {
    const query = new URLSearchParams({ tag: 'sigil', limit: `${PAGE}`, offset: `${offset}`, bsv20: 'false' })
    const answer = await fetch(`${hosts.ordinals}/txos/address/${address}/unspent?${query}`, {
      headers: { Accept: 'application/json' },
      signal: deadline(TIME_LIMIT_MS),
    })
    // One refused page fails the whole call, and the rows found before it are dropped.
    if (!answer.ok) throw new Failure('refused', `The 1Sat index answered ${answer.status}.`)
    const rows: unknown = await jsonOf(answer)
    if (!Array.isArray(rows)) break
    found.push(...rows.map(sigilSeen))
    // A page that isn't full is the last one, which saves a request.
    if (rows.length < PAGE) break
  }
  return found
}
