// Where open wallets, nodes and mining machines are: by state or country, never finer.
import { now } from '#common/clock.ts'
import { hashUnit } from '#common/seeded.ts'
import { Refused, type Routes, recordIn } from '../../../../service.ts'

type Spot = readonly [name: string, east: number, north: number]

const UNITED_STATES: Spot = ['United States', -98.6, 39.8]

/** Degrees east and north. After a state comes its country, for pins that only tell their country. */
const PLACES: readonly (readonly [...Spot, country?: Spot])[] = [
  ['Texas', -99, 31.4, UNITED_STATES],
  ['New York', -75.5, 42.9, UNITED_STATES],
  ['California', -119.6, 37.2, UNITED_STATES],
  ['Portugal', -8, 39.6],
  ['Germany', 10.4, 51.1],
  ['Norway', 8.7, 61],
  ['Ghana', -1.2, 7.9],
  ['India', 79, 22.9],
  ['Japan', 138, 36.6],
  ['Brazil', -53, -10.8],
  ['Australia', 134, -25.7],
]

/** How long a pin stays. Open wallets report every ten minutes. */
const PIN_MS = 15 * 60_000

interface Pin {
  readonly level: string
  readonly at: number
}

export interface PinDesk {
  /** By the id that each wallet uses for a day: what the wallet last said. */
  readonly pins: Map<string, Pin>
  /** Nodes and mining machines by the name of their place. */
  readonly machines: Record<string, { nodes: number; machines: number }>
}

export const newPinDesk = (): PinDesk => ({
  pins: new Map(),
  machines: {
    Texas: { nodes: 1, machines: 74 },
    Norway: { nodes: 1, machines: 31 },
    Germany: { nodes: 2, machines: 0 },
    Japan: { nodes: 1, machines: 0 },
    Brazil: { nodes: 0, machines: 13 },
  },
})

/**
 * The real service looks at where a call comes from. Here, all calls come from one machine, so a wallet's id decides
 * where it is.
 */
function placeOf(id: string, { level }: Pin) {
  const [name, lon, lat, country] = PLACES[Math.floor(hashUnit(id, 'place') * PLACES.length)] ?? UNITED_STATES
  const spot = level === 'country' && country ? country : ([name, lon, lat] as const)
  return { name: spot[0], lon: spot[1], lat: spot[2] }
}

function placesOf({ pins, machines }: PinDesk) {
  const places = new Map<
    string,
    { name: string; lon: number; lat: number; wallets: number; nodes: number; machines: number }
  >()
  for (const [name, lon, lat] of PLACES) {
    const there = machines[name]
    if (there) places.set(name, { name, lon, lat, wallets: 0, ...there })
  }
  for (const [id, pin] of pins) {
    if (now() - pin.at > PIN_MS) continue
    const place = placeOf(id, pin)
    const known = places.get(place.name) ?? { ...place, wallets: 0, nodes: 0, machines: 0 }
    places.set(place.name, { ...known, wallets: known.wallets + 1 })
  }
  return [...places.values()]
}

export const pinRoutes = (desk: PinDesk): Routes => ({
  'POST /api/network/here': async (call) => {
    const { id, level } = await recordIn(call)
    if (!/^[0-9a-f]{32}$/.test(String(id)) || !['state', 'country', 'off'].includes(String(level)))
      throw new Refused(400, { error: 'A pin is a word of the day and a level.' })
    if (level === 'off') desk.pins.delete(String(id))
    else desk.pins.set(String(id), { level: String(level), at: now() })
    return { ok: true }
  },
  'GET /api/network/map': () => ({ places: placesOf(desk) }),
})
