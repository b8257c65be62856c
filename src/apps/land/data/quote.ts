// Finds out what a number of plots cost together, and which of them the user may found.
import { mapLimited } from '#common/map-limited.ts'
import { type Quote, quoteOf } from '#games/land/quote.ts'
import { splitParcel } from './parcel-id.ts'
import { groupBy } from './people.ts'
import { readRows } from './rows.ts'

interface QuoteHere {
  quote: Quote | null
  /**
   * The plots to found. If founding costs money, plots that are known to be taken are left out, so that nobody pays for
   * them.
   */
  ids: readonly string[]
}

/**
 * Asks for the price of plots in one district. The quote is for the first of them that nobody has founded. If there is
 * none, the quote's `founded` is true.
 */
async function quoteHere(ids: readonly string[], address: string | null): Promise<QuoteHere> {
  let quote: Quote | null = null
  for (const id of ids) {
    quote = await quoteOf(id, address)
    if (!quote?.founded) break
  }
  const [first = ''] = ids
  if (!quote?.sats || quote.founded || ids.length === 1) return { quote, ids }
  const rows = await readRows(splitParcel(first)[0]).catch(() => [])
  const held = new Set(rows.flatMap(({ parcel, founder }) => (founder ? parcel : [])))
  return { quote, ids: ids.filter((id) => !held.has(id)) }
}

interface Offer {
  /** The plots that this identity may found. */
  readonly ids: readonly string[]
  readonly sats: number
  /** Why a whole district is left out; null if none is. */
  readonly refusal: string | null
}

const DISTRICTS_AT_ONCE = 6
export const VYKS_ONLY = 'This district is for holders of a Glimwick.'

/**
 * Asks for prices district by district, because price and permission can differ. Returns null if one of the prices
 * could not be read.
 */
export async function offerFor(ids: readonly string[], address: string | null): Promise<Offer | null> {
  const [first = [], ...others] = groupBy(ids, (id) => splitParcel(id)[0]).values()
  const firstHere = await quoteHere(first, address)
  // Somebody with a founders' seat founds for free everywhere.
  if (firstHere.quote?.free) return { ids, sats: 0, refusal: null }
  const quotes = await mapLimited(others, DISTRICTS_AT_ONCE, (here) => quoteHere(here, address))
  const open: string[] = []
  let sats = 0
  let refusal: string | null = null
  for (const { quote, ids: here } of [firstHere, ...quotes]) {
    if (quote?.founded) {
      refusal ??= 'Somebody has founded that land already.'
      continue
    }
    if (quote?.mayFound === false) {
      refusal ??= quote.why ?? (quote.vykOnly ? VYKS_ONLY : 'That land is not yours to found.')
      continue
    }
    if (quote?.sats == null) return null
    sats += quote.sats * here.length
    open.push(...here)
  }
  return { ids: open, sats, refusal }
}
