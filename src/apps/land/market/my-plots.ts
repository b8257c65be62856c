// Sorts the user's plots by district, and finds those that can be sold.
import type { Listing } from '../data/facts.ts'
import { splitParcel } from '../data/parcel-id.ts'
import type { OwnDeed } from '../deeds/own-deeds.ts'

export interface MyPlot extends OwnDeed {
  readonly sale: Listing | null
}

export interface MyDistrict {
  readonly height: number
  readonly plots: readonly MyPlot[]
  /** The ids of plots that have a card and are not for sale. */
  readonly pickable: readonly string[]
}

export function myDistricts(deeds: Iterable<OwnDeed>, listings: readonly Listing[]): MyDistrict[] {
  const sales = new Map(listings.map((listing) => [listing.parcel, listing]))
  const byHeight = new Map<number, MyPlot[]>()
  for (const deed of deeds) {
    const plot = { ...deed, sale: sales.get(deed.parcel) ?? null }
    const plots = byHeight.get(deed.height)
    if (plots) plots.push(plot)
    else byHeight.set(deed.height, [plot])
  }
  return [...byHeight]
    .sort(([a], [b]) => a - b)
    .map(([height, plots]) => ({
      height,
      plots: plots.sort((a, b) => splitParcel(a.parcel)[1] - splitParcel(b.parcel)[1]),
      pickable: plots.flatMap(({ parcel, outpoint, hasCard, sale }) => (outpoint && hasCard && !sale ? parcel : [])),
    }))
}
