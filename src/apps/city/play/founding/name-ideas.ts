// Ideas for the name of a new city. Every device has the same ones for a plot.
import { hashUtf16 } from '#common/seeded.ts'
import type { LandClass } from '../../sim/ground/land-class.ts'

const words = (text: string): readonly string[] => text.split(' ')

const FIRSTS = words(
  'Ash Bramble Cedar Clay Elder Fern Hart Hazel Kestrel Lark Linden Marl Oak Pell Quill Rook Sable Tamar Wren Yarrow Juniper Copper Alder Birch Morrow Thistle Sorrel Larch Cobble Harrow Briar Fallow',
)
const SECONDS: Readonly<Record<LandClass, readonly string[]>> = {
  sunk: words('Harbor Bay Haven Landing Shoals Port Isle Quay'),
  wet: words('Marsh Fen Landing Creek Bayou Ford Mere Hollow'),
  dry: words('Mesa Wells Flats Springs Junction Gulch Bluff Crossing'),
  forest: words('Grove Wood Glen Hollow Ridge Falls Mill Clearing'),
  cold: words('Frost Pass Ridge Point Hollow Falls Notch Reach'),
  peak: words('Summit Ridge Heights Pass Peak Crest Overlook Bluff'),
  plain: words('Field Prairie Crossing Junction Meadows Station Fork Commons'),
}
const ENDINGS = words('ford wood field ton dale mere bridge wick')

/** The n-th idea for a plot: "Juniper Crossing", "Sorreldale". */
export function cityNameIdea(parcel: string, land: LandClass, n = 0): string {
  const a = hashUtf16(`${parcel}/${n}`)
  const b = hashUtf16(`${n}/${parcel}/name`)
  const first = FIRSTS[a % FIRSTS.length]
  return a % 5 === 0 ? `${first}${ENDINGS[b % ENDINGS.length]}` : `${first} ${SECONDS[land][b % 8]}`
}

export const LONGEST_NAME = 40

/** Tidies the name of a city: "  New   Harbor " → "New Harbor". Returns null if it is empty or too long. */
export function cleanCityName(typed: string): string | null {
  const name = typed.trim().replace(/\s+/g, ' ')
  return name && name.length <= LONGEST_NAME ? name : null
}
