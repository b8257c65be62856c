// The measures of the city, its districts and its four civic buildings. Lengths are in units of about a metre. The
// monument is at (0, 0), x grows to the east, z to the south.
import { DISTRICT_APPS } from '#ui/icons/districts.ts'

export const ROAD_WIDTH = 8
export const LOT_SIZE = 22
/** How far it is from the middle of a lot to the middle of the next. */
export const LOT_PITCH = LOT_SIZE + ROAD_WIDTH
/** Half the side of the square in the middle of the city. */
export const PLAZA_HALF = LOT_PITCH - ROAD_WIDTH / 2
/** Inner and outer radius of the ring of water around the monument. */
export const PLAZA_INNER_R = 4.5
export const PLAZA_OUTER_R = 10.5
export const PALM_RING_RADIUS = 14.5
export const ARENA_RADIUS = 16
export const ARENA_OFFSET = 30

/**
 * An app that has a house in the city. `glyph` is an emoji or another character, or "img:" with the address of a
 * picture.
 */
export interface OasisApp {
  id: string
  name: string
  glyph: string
  note: string
  /** One of `OASIS_DISTRICTS`; apps of any other district come last. */
  district: string
}

const HUES: Readonly<Record<string, number>> = {
  talk: 205,
  play: 330,
  money: 42,
  make: 145,
  explore: 268,
  you: 18,
}

interface OasisDistrict {
  id: string
  name: string
  hue: number
}

/** The districts, in their order around the city. */
export const OASIS_DISTRICTS: readonly OasisDistrict[] = [
  ...DISTRICT_APPS.map(({ id, name }) => ({ id, name, hue: HUES[id] ?? 0 })),
  { id: 'network', name: 'From the network', hue: 176 },
]

export const districtHue = (id: string): number => OASIS_DISTRICTS.find((one) => one.id === id)?.hue ?? 0

export type CivicKey = 'hall' | 'library' | 'market' | 'net'

interface CivicPlace {
  key: CivicKey
  i: number
  j: number
  app: OasisApp
  height: number
  hue: number
  /** The id of the app that the "Open" button opens. */
  opens: string
}

const civic = (key: CivicKey, name: string, glyph: string, note: string): OasisApp => ({
  id: `oasis:${key}`,
  name,
  glyph,
  note,
  district: 'network',
})

/** The four civic buildings around the square: two in the north, two in the south. */
export const CIVIC_PLACES: readonly CivicPlace[] = [
  {
    key: 'hall',
    i: -1,
    j: -2,
    height: 19,
    hue: 12,
    opens: 'vote',
    app: civic('hall', 'City hall', '🏛️', "The town board, Brevhold's towns to visit, and Quenrix's polls"),
  },
  {
    key: 'library',
    i: 0,
    j: -2,
    height: 15,
    hue: 40,
    opens: 'dravo',
    app: civic('library', 'The library', '📚', "Dravo on the shelves: every page of the network's library"),
  },
  {
    key: 'market',
    i: -1,
    j: 1,
    height: 11,
    hue: 145,
    opens: 'market',
    app: civic('market', 'The market', '🛍️', "Quenrix's market: what people have for sale, on the shelves"),
  },
  {
    key: 'net',
    i: 0,
    j: 1,
    height: 9,
    hue: 190,
    opens: 'directory',
    app: civic('net', 'The internet cafe', '🖥️', 'The web, and the sites on chain'),
  },
]

/** How wide and how deep the civic houses are. */
export const CIVIC_SIZE = { w: 18, d: 14 } as const

/** The texts for the empty lot. */
export const EMPTY_LOT_APP: OasisApp = {
  id: 'oasis:lot',
  name: 'Your app here',
  glyph: '＋',
  note: 'list your app, game or site and it stands here',
  district: 'network',
}
