// The name, people and year in a city's last save on chain, for lists that show the city without opening it. Each city
// is remembered until the page closes.
import { readCitySaves, savesInLine } from '../saves/chain/read-saves.ts'
import type { Era } from '../sim/rules/calendar.ts'

export interface ChainGlance {
  name: string
  pop: number
  year: number
}

const known = new Map<string, Promise<ChainGlance | null>>()

/**
 * Returns null if nobody has saved a city on the plot, and throws if its saves can't be read. In both cases, the next
 * call asks again.
 */
export function chainGlance(parcel: string): Promise<ChainGlance | null> {
  let glance = known.get(parcel)
  if (!glance) {
    glance = readGlance(parcel)
    known.set(parcel, glance)
    const forget = () => known.delete(parcel)
    glance.then((found) => found ?? forget(), forget)
  }
  return glance
}

async function readGlance(parcel: string): Promise<ChainGlance | null> {
  const last = savesInLine((await readCitySaves(parcel)).saves).at(-1)
  return last ? { name: last.name ?? '', pop: last.pop ?? 0, year: last.year ?? 1880 } : null
}

export const eraOfYear = (year: number): Era => (year >= 2000 ? 3 : year >= 1950 ? 2 : year >= 1910 ? 1 : 0)
