// The plots of the open district, 200 at most, and what the first free one costs.
import { type Quote, quoteOf } from '#games/land/quote.ts'
import { freeIn, type Parcel, readRows } from '../data/rows.ts'

export interface Parcels {
  /** The plots in order, the Seat first. */
  readonly rows: readonly Parcel[]
  /** The plots that nobody has founded. They may lie behind those in `rows`. */
  readonly free: readonly string[]
  /** The price of the first free plot; null if there is none, or if it could not be read. */
  readonly quote: Quote | null
}

/** Counts plots that were paid for as taken, even before the reader lists them. */
export function withPaid(parcels: Parcels, paid: ReadonlyMap<string, string>): Parcels {
  const free = parcels.free.filter((parcel) => !paid.has(parcel))
  if (free.length === parcels.free.length) return parcels
  const rows = parcels.rows.map((row) => ({ ...row, founder: row.founder ?? paid.get(row.parcel) ?? null }))
  return { rows, free, quote: free.length > 0 ? parcels.quote : null }
}

export async function readParcels(height: number, address: string | null): Promise<Parcels> {
  const rows = await readRows(height)
  const free = await freeIn(height, rows)
  return { rows, free, quote: free[0] ? await quoteOf(free[0], address) : null }
}
