// Reads the plots of a district, 200 at most, and the price of the first unclaimed one.
import { type Quote, quoteOf } from '#games/land/quote.ts'
import { freeIn, type Parcel, readRows } from '../data/rows.ts'

export interface Parcels {
  /** The plots in order, the Seat first. */
  readonly rows: readonly Parcel[]
  /** The ids of unclaimed plots. If every plot in `rows` is taken, these are later ones. */
  readonly free: readonly string[]
  /** The price of the first unclaimed plot; null if there is no such plot, or if the price could not be read. */
  readonly quote: Quote | null
}

/** Marks plots as taken if the user has just paid for them, because the reader may still list them as unclaimed. */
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
