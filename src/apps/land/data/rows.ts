// Reads the plots of a district, 200 at most, and who founded them.
import { listOf, maybe, orNull, type Read, record, text } from '#common/shape.ts'
import { askLand } from './ask.ts'

const MOST = 200

const Row = record({ parcel: text, structure: maybe(text), founder: orNull(text) })
export type Parcel = Read<typeof Row>
const Rows = record({ parcels: listOf(Row), error: maybe(text) })

/** Reads the plots in order. The first one is called the Seat. */
export async function readRows(height: number): Promise<Parcel[]> {
  const { parcels, error } = await askLand(`/api/velmora/parcels/${height}?limit=${MOST}`, Rows)
  if (error) throw new Error(error)
  // Leave out plots of other districts, which the reader may return by mistake. Otherwise, the user could buy land in
  // a district that they have not opened.
  return parcels.filter(({ parcel }) => parcel.startsWith(`${height}.`))
}

const Free = record({ parcels: listOf(text), error: maybe(text) })

/** Reads the ids of free plots, beginning in the given district and continuing in later ones. */
export const readFree = (from: number, limit: number) => askLand(`/api/velmora/free?from=${from}&limit=${limit}`, Free)

/**
 * Returns free plots of a district, 200 at most. `rows` are the district's first plots. If they are all taken, asks the
 * reader for later ones.
 */
export async function freeIn(height: number, rows: readonly Parcel[]): Promise<string[]> {
  const free = rows.flatMap(({ parcel, founder }) => (founder ? [] : parcel))
  if (free.length > 0 || rows.length < MOST) return free
  const { parcels } = await readFree(height, MOST)
  return parcels.filter((parcel) => parcel.startsWith(`${height}.`))
}
