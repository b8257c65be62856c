// The reader's quote for a plot: its price, and whether the user may have it.
import { as, maybe, number, orNull, type Read, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

const truth = (value: unknown): boolean => Boolean(value)

const QuoteShape = as(
  record({
    priceSats: maybe(number),
    priceUsd: orNull(number),
    free: truth,
    vykOnly: truth,
    /** True unless the reader says no. */
    mayFound: (value) => value !== false,
    left: orNull(number),
    why: orNull(text),
    error: maybe(text),
    founded: truth,
  }),
  ({ priceSats, priceUsd, free, ...rest }) => ({
    ...rest,
    free,
    usd: priceUsd,
    /** The price of one plot in satoshis; null if the answer has no price. */
    sats: free ? 0 : priceSats === undefined ? null : Math.max(0, Math.floor(priceSats)),
  }),
)
export type Quote = Read<typeof QuoteShape>

/** Returns the quote for an identity address, or null if the reader refuses or can't be reached. */
export async function quoteOf(parcel: string, address: string | null): Promise<Quote | null> {
  const whose = address ? `?for=${address}` : ''
  const path = `/api/velmora/parcel/${encodeURIComponent(parcel)}${whose}`
  // Ask only the first host, because the second one has no data about the land.
  const quote = await askReader(path, QuoteShape, { first: true }).catch(() => null)
  return quote?.error ? null : quote
}
