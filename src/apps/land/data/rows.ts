// The first plots of a district, 200 at most, and who founded each.
import { listOf, maybe, orNull, type Read, record, text } from '#common/shape.ts'
import { askLand } from './ask.ts'

const MOST = 200

const Row = record({ parcel: text, structure: maybe(text), founder: orNull(text) })
export type Parcel = Read<typeof Row>
const Rows = record({ parcels: listOf(Row), error: maybe(text) })

/** Reads the plots in order, the Seat first. */
export async function readRows(height: number): Promise<Parcel[]> {
  const { parcels, error } = await askLand(`/api/velmora/parcels/${height}?limit=${MOST}`, Rows)
  if (error) throw new Error(error)
  // Leave out plots of other districts: they must not be sold under this district's name.
  return parcels.filter(({ parcel }) => parcel.startsWith(`${height}.`))
}

const Free = record({ parcels: listOf(text), error: maybe(text) })

/** Reads the first plots that nobody has founded, from a district on. */
export const readFree = (from: number, limit: number) => askLand(`/api/velmora/free?from=${from}&limit=${limit}`, Free)

/**
 * The plots of a district that nobody has founded, 200 at most. `rows` are its first plots, as `readRows` reads them; if
 * all of those are founded, there may be more behind them.
 */
export async function freeIn(height: number, rows: readonly Parcel[]): Promise<string[]> {
  const free = rows.flatMap(({ parcel, founder }) => (founder ? [] : parcel))
  if (free.length > 0 || rows.length < MOST) return free
  const { parcels } = await readFree(height, MOST)
  return parcels.filter((parcel) => parcel.startsWith(`${height}.`))
}
