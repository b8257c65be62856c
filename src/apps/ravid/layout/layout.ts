// Plans the city: where each house stands, and how high it is. The plan depends only on the list of apps and how busy
// they are.
import { hashUtf16 } from '#common/seeded.ts'
import {
  ARENA_OFFSET,
  ARENA_RADIUS,
  CIVIC_PLACES,
  CIVIC_SIZE,
  type CivicKey,
  districtHue,
  EMPTY_LOT_APP,
  LOT_PITCH,
  LOT_SIZE,
  OASIS_DISTRICTS,
  type OasisApp,
  PALM_RING_RADIUS,
  ROAD_WIDTH,
} from './places.ts'

/** How busy each app is, by its id: a count of records and posts. */
export type ActivityByApp = Readonly<Record<string, number>>

/** The middle of a doorway, and the direction out of it. */
export interface OasisDoor {
  x: number
  z: number
  nx: number
  nz: number
}

interface Spot {
  x: number
  z: number
}

export interface OasisBuilding {
  app: OasisApp
  /** Set only for the four civic buildings. */
  civic?: CivicKey
  /** Whether this is the free lot, which waits for somebody's app. */
  lot: boolean
  i: number
  j: number
  ring: number
  /** The middle of the house's ground. */
  cx: number
  cz: number
  w: number
  d: number
  h: number
  door: OasisDoor
  /** Where people stand in front of the door. */
  stand: Spot
  hue: number
  busy: number
}

export interface OasisGate extends OasisDoor {
  id: string
  /** The id of the app whose world is behind the gate. */
  to: string
  label: string
}

export interface OasisArena extends Spot {
  r: number
  h: number
  door: OasisDoor
  stand: Spot
}

export interface OasisLayout {
  /** The civic houses, then the apps, then the free lot. */
  buildings: readonly OasisBuilding[]
  gates: readonly OasisGate[]
  arena: OasisArena
  rings: number
  /** Half the side of the built city, and half the side of the area where people can walk. */
  edge: number
  bound: number
  palms: readonly Spot[]
}

interface LotCell {
  i: number
  j: number
  ring: number
  cx: number
  cz: number
}

const STAND_OFF = 7
const ARENA_HEIGHT = 15
const TURN = Math.PI * 2

const lotRingOf = (cell: number): number => (cell < 0 ? -cell - 1 : cell)
const middleOf = (cell: number): number => (cell + 0.5) * LOT_PITCH

/** The lots of the first `rings` rings: ring by ring, clockwise from the north. */
export function lotsByRing(rings: number): LotCell[] {
  const lots: (LotCell & { angle: number })[] = []
  for (let i = -rings - 1; i <= rings; i++)
    for (let j = -rings - 1; j <= rings; j++) {
      const ring = Math.max(lotRingOf(i), lotRingOf(j))
      if (ring === 0) continue
      const cx = middleOf(i)
      const cz = middleOf(j)
      lots.push({ i, j, ring, cx, cz, angle: (Math.atan2(cx, -cz) + TURN) % TURN })
    }
  return lots.sort((a, b) => a.ring - b.ring || a.angle - b.angle).map(({ angle, ...lot }) => lot)
}

/** The door of a house, which faces the square. */
function doorOf(cx: number, cz: number, w: number, d: number): OasisDoor {
  if (Math.abs(cx) >= Math.abs(cz)) {
    const nx = cx > 0 ? -1 : 1
    return { x: cx + (nx * w) / 2, z: cz, nx, nz: 0 }
  }
  const nz = cz > 0 ? -1 : 1
  return { x: cx, z: cz + (nz * d) / 2, nx: 0, nz }
}

const before = ({ x, z, nx, nz }: OasisDoor): Spot => ({ x: x + STAND_OFF * nx, z: z + STAND_OFF * nz })

/**
 * Returns a height between 9 and 58 units. It grows by about 8.5 each time an app is ten times as busy, and varies a
 * little with the app's id.
 */
export function buildingHeight(busy: number, id: string): number {
  const height = 9 + 8.5 * Math.log10(1 + busy) + (hashUtf16(`${id}:h`) % 400) / 100
  return Math.round(10 * Math.min(58, height)) / 10
}

/** Returns each app once, sorted by district. */
function inOrder(apps: readonly OasisApp[]): OasisApp[] {
  const once = new Map<string, OasisApp>()
  for (const app of apps) if (!once.has(app.id)) once.set(app.id, app)
  const place = ({ district }: OasisApp) => {
    const at = OASIS_DISTRICTS.findIndex(({ id }) => id === district)
    return at < 0 ? OASIS_DISTRICTS.length : at
  }
  return [...once.values()].sort((a, b) => place(a) - place(b))
}

const isCivic = ({ i, j }: LotCell): boolean => CIVIC_PLACES.some((place) => place.i === i && place.j === j)

/**
 * Returns how many rings are needed for this many lots, and the lots of those rings, without the civic houses' lots.
 */
function lotsFor(many: number): { rings: number; lots: LotCell[] } {
  // The square in the middle takes four lots.
  const others = 4 + CIVIC_PLACES.length
  let rings = 1
  while ((2 * rings + 2) ** 2 - others < many) rings++
  return { rings, lots: lotsByRing(rings).filter((lot) => !isCivic(lot)) }
}

function houseOf(app: OasisApp, lot: LotCell, counted: number | undefined): OasisBuilding {
  const busy = Math.max(0, Number(counted) || 0)
  const hash = hashUtf16(app.id)
  const w = 12 + (hash % 7)
  const d = 12 + ((hash >>> 3) % 7)
  const door = doorOf(lot.cx, lot.cz, w, d)
  const h = buildingHeight(busy, app.id)
  return { ...lot, app, lot: false, w, d, h, door, stand: before(door), hue: districtHue(app.district), busy }
}

function freeLot(lot: LotCell): OasisBuilding {
  // On the empty lot, the post with the sign takes the place of a door.
  const door = doorOf(lot.cx, lot.cz, 4, 4)
  const side = LOT_SIZE - 4
  const hue = districtHue(EMPTY_LOT_APP.district)
  return { ...lot, app: EMPTY_LOT_APP, lot: true, w: side, d: side, h: 0, door, stand: before(door), hue, busy: 0 }
}

const civicHouses = (): OasisBuilding[] =>
  CIVIC_PLACES.map(({ key, i, j, app, height: h, hue }) => {
    const cx = middleOf(i)
    const cz = middleOf(j)
    const door = doorOf(cx, cz, CIVIC_SIZE.w, CIVIC_SIZE.d)
    const place = { i, j, ring: 1, cx, cz, ...CIVIC_SIZE }
    return { ...place, app, civic: key, lot: false, h, door, stand: before(door), hue, busy: 0 }
  })

function gatesAt(g: number): OasisGate[] {
  return [
    { id: 'gate:maze', to: 'maze', label: 'To the Velmora Maze', x: 0, z: -g, nx: 0, nz: 1 },
    { id: 'gate:halls', to: 'halls', label: 'To rur Idezo', x: g, z: 0, nx: -1, nz: 0 },
    { id: 'gate:map', to: 'map', label: 'To Velmora, the land', x: 0, z: g, nx: 0, nz: -1 },
    { id: 'gate:conquest', to: 'conquest', label: 'To Viv Evizu', x: -g, z: 0, nx: 1, nz: 0 },
  ]
}

/** The arena, outside the north-eastern corner. Its door faces the city. */
function arenaAt(a: number): OasisArena {
  const nx = -Math.SQRT1_2
  const nz = Math.SQRT1_2
  const door = { x: a + ARENA_RADIUS * nx, z: -a + ARENA_RADIUS * nz, nx, nz }
  return { x: a, z: -a, r: ARENA_RADIUS, h: ARENA_HEIGHT, door, stand: before(door) }
}

export function layOutOasis(apps: readonly OasisApp[], activity: ActivityByApp = {}): OasisLayout {
  const sorted = inOrder(apps)
  const { rings, lots } = lotsFor(sorted.length + 1)
  const onLots = lots.slice(0, sorted.length + 1).map((lot, at) => {
    const app = sorted[at]
    return app ? houseOf(app, lot, activity[app.id]) : freeLot(lot)
  })
  const edge = (rings + 1) * LOT_PITCH - ROAD_WIDTH / 2
  const arena = arenaAt(edge + ARENA_OFFSET)
  return {
    buildings: [...civicHouses(), ...onLots],
    gates: gatesAt(edge + 7),
    arena,
    rings,
    edge,
    bound: arena.x + arena.r + 14,
    palms: Array.from({ length: 12 }, (_, palm) => {
      const angle = ((palm + 0.5) / 12) * TURN
      return { x: Math.sin(angle) * PALM_RING_RADIUS, z: -Math.cos(angle) * PALM_RING_RADIUS }
    }),
  }
}
