// What the city is made of: its measures, its districts and the four houses by the square. Lengths are in units, about metres; the
// monument stands on (0, 0), x grows to the east, z to the south.
import { DISTRICT_APPS } from '#ui/icons/districts.ts'

export const ROAD_WIDTH = 8
export const LOT_SIZE = 22
/** How far it is from the middle of a lot to the middle of the next. */
export const LOT_PITCH = LOT_SIZE + ROAD_WIDTH
/** Half the side of the square in the middle. */
export const PLAZA_HALF = LOT_PITCH - ROAD_WIDTH / 2
/** Inner and outer radius of the ring of water around the monument. */
export const PLAZA_INNER_R = 4.5
export const PLAZA_OUTER_R = 10.5
export const PALM_RING_RADIUS = 14.5
export const ARENA_RADIUS = 16
export const ARENA_OFFSET = 30

/** An app that has a house here. Its glyph is a sign, or "img:" and a picture's address. */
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

/** The districts, in the order in which they lie round the rings. */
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
  /** The app that "Open" opens here. */
  opens: string
}

const civic = (key: CivicKey, name: string, glyph: string, note: string): OasisApp => ({
  id: `oasis:${key}`,
  name,
  glyph,
  note,
  district: 'network',
})

/** The four houses by the square: two to its north, and two to its south. */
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

/** What the free lot says. */
export const EMPTY_LOT_APP: OasisApp = {
  id: 'oasis:lot',
  name: 'Your app here',
  glyph: '＋',
  note: 'list your app, game or site and it stands here',
  district: 'network',
}
