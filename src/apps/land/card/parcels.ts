// The plots of the open district, and what the first free one costs.
import { type Quote, quoteOf } from '../data/quote.ts'
import { type Parcel, readRows } from '../data/rows.ts'

export interface Parcels {
  /** In order: the Seat first. */
  readonly rows: readonly Parcel[]
  /** Those that nobody founded. */
  readonly free: readonly string[]
  /** Of the first free one; null when there is none, or it could not be read. */
  readonly quote: Quote | null
}

export async function readParcels(height: number, address: string | null): Promise<Parcels> {
  const rows = await readRows(height)
  const free = rows.flatMap(({ parcel, founder }) => (founder ? [] : parcel))
  return { rows, free, quote: free[0] ? await quoteOf(free[0], address) : null }
}
