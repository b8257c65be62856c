// The land that somebody may build on: each deed is a plot for one city.
import { listOf, type Read, record, text } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'

const Deed = record({ parcel: text })
const Deeds = record({ deeds: listOf(Deed) })
export type CityDeed = Read<typeof Deed>

/** In the network's order. */
export const readDeeds = async (address: string): Promise<CityDeed[]> =>
  (await askReader(`/api/velmora/founded/${address}`, Deeds)).deeds
