// What the reader asks for a plot.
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
    /** Satoshis for one plot; null when the answer names no price. */
    sats: free ? 0 : priceSats === undefined ? null : Math.max(0, Math.floor(priceSats)),
  }),
)
export type Quote = Read<typeof QuoteShape>

/** What a plot costs an identity; null when the reader does not say. */
export async function quoteOf(parcel: string, address: string | null): Promise<Quote | null> {
  const whose = address ? `?for=${address}` : ''
  const path = `/api/velmora/parcel/${encodeURIComponent(parcel)}${whose}`
  // Only the first host knows the land.
  const quote = await askReader(path, QuoteShape, { first: true }).catch(() => null)
  return quote?.error ? null : quote
}
