// The plots of the open district, and what the first free one costs.
import { listOf, maybe, orNull, type Read, record, text } from '#common/shape.ts'
import { askLand } from '../data/ask.ts'
import { type Quote, quoteOf } from '../data/quote.ts'

const MOST = 200

const Row = record({ parcel: text, structure: maybe(text), founder: orNull(text) })
export type Parcel = Read<typeof Row>
const Rows = record({ parcels: listOf(Row), error: maybe(text) })

export interface Parcels {
  /** In order: the Seat first. */
  readonly rows: readonly Parcel[]
  /** Those that nobody founded. */
  readonly free: readonly string[]
  /** Of the first free one; null when there is none, or it could not be read. */
  readonly quote: Quote | null
}

export async function readParcels(height: number, address: string | null): Promise<Parcels> {
  const { parcels, error } = await askLand(`/api/velmora/parcels/${height}?limit=${MOST}`, Rows)
  if (error) throw new Error(error)
  // Only land of this district is sold on its card.
  const rows = parcels.filter(({ parcel }) => parcel.startsWith(`${height}.`))
  const free = rows.flatMap(({ parcel, founder }) => (founder ? [] : parcel))
  return { rows, free, quote: free[0] ? await quoteOf(free[0], address) : null }
}
