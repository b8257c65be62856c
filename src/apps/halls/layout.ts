// The plan of the endless halls. Walls, pillars, lights and frames all follow from a seed, so everybody who uses the
// same seed sees the same halls, and no plan is stored or sent.
import { hashUtf16, mixed } from '#common/seeded.ts'

/** The side of a cell, in units of about a metre. x grows to the east, z to the south. */
export const HALLS_CELL = 4
/** How many cells long and wide a block is. */
const HALLS_BLOCK_CELLS = 4
/** The thickness of a wall. Its middle lies on a line of the grid. */
export const HALLS_WALL_THICKNESS = 0.24
export const HALLS_WALL_HEIGHT = 3.4
/** Half the side of a pillar. */
export const HALLS_PILLAR = 0.35
/** Where people enter the halls. */
export const HALLS_START = { x: 6, z: 6 } as const
/** Where the janitor is when somebody enters. */
export const JANITOR_START = { x: 7.1, z: 7.4 } as const

type BlockKind = 'hall' | 'maze' | 'pillars' | 'corridors'
/** A side of a cell: "v" is the west side, "h" the north side. */
export type Edge = 'v' | 'h'
/** The direction that a picture faces. A picture that faces east hangs on the west wall of its cell. */
type Facing = 'e' | 'w' | 's' | 'n'

/** A frame on a wall. `x` and `z` are the coordinates of its cell. */
export interface HallsFrame {
  x: number
  z: number
  facing: Facing
  /** The frame's place on the ring of works, which decides the work that it shows. */
  key: number
}

/**
 * Numbers that go into the hashes of the plan, one for each kind of decision. They keep the decisions independent of
 * each other.
 */
const ABOUT = {
  kind: 11,
  west: 12,
  north: 13,
  maze: 14,
  partition: 15,
  frame: 16,
  light: 17,
  second: 18,
  key: 19,
} as const

/**
 * Returns the number for a typed seed. Upper and lower case make no difference, nor does white space around the seed.
 * An empty seed counts as "quenrix".
 */
export const hallsSeedHash = (seed: string): number => hashUtf16(seed.trim().toLowerCase() || 'quenrix')

export function hallsHash(...values: number[]): number {
  let hash = 0x9e3779b9
  for (const value of values) {
    let part = Math.imul(value, 0xcc9e2d51)
    part = (part << 15) | (part >>> 17)
    hash ^= Math.imul(part, 0x1b873593)
    hash = (hash << 13) | (hash >>> 19)
    hash = (Math.imul(hash, 5) + 0xe6546b64) | 0
  }
  return mixed(hash)
}

const blockOfCell = (cell: number): number => Math.floor(cell / HALLS_BLOCK_CELLS)
const withinBlock = (cell: number): number => cell - blockOfCell(cell) * HALLS_BLOCK_CELLS

export function blockKind(seed: number, bx: number, bz: number): BlockKind {
  if (bx === 0 && bz === 0) return 'hall'
  const part = hallsHash(seed, ABOUT.kind, bx, bz) % 100
  if (part < 34) return 'hall'
  if (part < 66) return 'maze'
  return part < 84 ? 'pillars' : 'corridors'
}

/**
 * Whether one of the four edges between a block and its west ("v") or north ("h") neighbour is a doorway. At least one
 * of the four always is.
 */
export function boundaryOpen(seed: number, edge: Edge, bx: number, bz: number, index: number): boolean {
  const way = hallsHash(seed, edge === 'v' ? ABOUT.west : ABOUT.north, bx, bz)
  if (way % 100 < 20) return true
  const first = (way >>> 8) % 4
  if (index === first) return true
  const second = hallsHash(seed, ABOUT.second, edge === 'v' ? 1 : 2, bx, bz)
  return second % 3 === 0 && index === (first + 1 + ((second >>> 4) % 3)) % 4
}

const MAZES_MAX = 4096
const mazes = new Map<string, ReadonlySet<string>>()

/** Returns the edges inside a maze block that have no wall, for example "v2,0". They connect all its cells. */
export function mazeOpenEdges(seed: number, bx: number, bz: number): ReadonlySet<string> {
  const key = `${seed},${bx},${bz}`
  const known = mazes.get(key)
  if (known) return known
  const open = growMaze(seed, bx, bz)
  if (mazes.size > MAZES_MAX) mazes.clear()
  mazes.set(key, open)
  return open
}

function growMaze(seed: number, bx: number, bz: number): Set<string> {
  const edges: { id: string; a: number; b: number; weight: number }[] = []
  for (let iz = 0; iz < 4; iz++)
    for (let ix = 0; ix < 4; ix++) {
      const cell = iz * 4 + ix
      const weight = (way: 1 | 2) => hallsHash(seed, ABOUT.maze, bx, bz, way, ix, iz)
      if (ix) edges.push({ id: `v${ix},${iz}`, a: cell - 1, b: cell, weight: weight(1) })
      if (iz) edges.push({ id: `h${ix},${iz}`, a: cell - 4, b: cell, weight: weight(2) })
    }
  edges.sort((one, other) => one.weight - other.weight || (one.id < other.id ? -1 : 1))
  const above = Array.from({ length: 16 }, (_, cell) => cell)
  const top = (cell: number): number => {
    const next = above[cell] ?? cell
    return next === cell ? cell : top(next)
  }
  const open = new Set<string>()
  for (const { id, a, b, weight } of edges) {
    const one = top(a)
    const other = top(b)
    if (one !== other) above[one] = other
    else if ((weight >>> 7) % 100 >= 32) continue
    open.add(id)
  }
  return open
}

/** Whether there is a wall on an edge inside a block of this kind. */
function innerWall(seed: number, kind: BlockKind, edge: Edge, bx: number, bz: number, ix: number, iz: number): boolean {
  if (kind === 'pillars') return false
  if (kind === 'maze') return !mazeOpenEdges(seed, bx, bz).has(`${edge}${ix},${iz}`)
  const way = hallsHash(seed, ABOUT.partition, bx, bz)
  const [line, along] = edge === 'v' ? [ix, iz] : [iz, ix]
  if (kind === 'hall') {
    const runs = (way >>> 4) % 2 ? 'h' : 'v'
    return way % 2 === 0 && edge === runs && line === 2 && (along === 1 || along === 2)
  }
  if (edge !== (way % 2 ? 'h' : 'v')) return false
  return (line === 1 && along !== (way >>> 4) % 4) || (line === 3 && along !== (way >>> 8) % 4)
}

/** Whether the west ("v") or north ("h") side of a cell is a wall. */
export function hasWall(seed: number, edge: Edge, x: number, z: number): boolean {
  const bx = blockOfCell(x)
  const bz = blockOfCell(z)
  const ix = withinBlock(x)
  const iz = withinBlock(z)
  if (edge === 'v' && ix === 0) return !boundaryOpen(seed, edge, bx, bz, iz)
  if (edge === 'h' && iz === 0) return !boundaryOpen(seed, edge, bx, bz, ix)
  return innerWall(seed, blockKind(seed, bx, bz), edge, bx, bz, ix, iz)
}

/**
 * Whether a pillar stands on the north-west corner of a cell. Blocks of the kind "pillars" have one pillar, in their
 * middle.
 */
export const hasPillar = (seed: number, x: number, z: number): boolean =>
  withinBlock(x) === 2 && withinBlock(z) === 2 && blockKind(seed, blockOfCell(x), blockOfCell(z)) === 'pillars'

export const hasLight = (seed: number, x: number, z: number): boolean => hallsHash(seed, ABOUT.light, x, z) % 100 < 46

/**
 * The four sides of a cell. `dx` and `dz` lead to the cell whose west or north side this is; `nx` and `nz` point into
 * the room.
 */
const SIDES: readonly { facing: Facing; edge: Edge; dx: number; dz: number; nx: number; nz: number }[] = [
  { facing: 'e', edge: 'v', dx: 0, dz: 0, nx: 1, nz: 0 },
  { facing: 'w', edge: 'v', dx: 1, dz: 0, nx: -1, nz: 0 },
  { facing: 's', edge: 'h', dx: 0, dz: 0, nx: 0, nz: 1 },
  { facing: 'n', edge: 'h', dx: 0, dz: 1, nx: 0, nz: -1 },
]

export function framesOfCell(seed: number, x: number, z: number): HallsFrame[] {
  const frames: HallsFrame[] = []
  for (const { facing, edge, dx, dz } of SIDES) {
    if (!hasWall(seed, edge, x + dx, z + dz)) continue
    const face = hallsHash(seed, ABOUT.frame, x + dx, z + dz, edge === 'v' ? 1 : 2, facing.charCodeAt(0))
    if (face % 100 >= 24) frames.push({ x, z, facing, key: hallsHash(face, ABOUT.key) })
  }
  return frames
}

/** The middle of a frame, and the direction (`nx`, `nz`) that its picture faces. */
export interface FramePoint {
  x: number
  y: number
  z: number
  nx: number
  nz: number
}

const FRAME_HEIGHT = 1.65
/** The distance from the middle of a cell to a frame on its wall. */
const TO_WALL = HALLS_CELL / 2 - HALLS_WALL_THICKNESS / 2 - 0.02

export function framePoint({ x, z, facing }: HallsFrame): FramePoint {
  const { nx, nz } = SIDES.find((side) => side.facing === facing) ?? { nx: 0, nz: 0 }
  const middle = HALLS_CELL / 2
  return {
    x: HALLS_CELL * x + middle - TO_WALL * nx,
    y: FRAME_HEIGHT,
    z: HALLS_CELL * z + middle - TO_WALL * nz,
    nx,
    nz,
  }
}

export const blockOf = (x: number, z: number): { bx: number; bz: number } => ({
  bx: blockOfCell(Math.floor(x / HALLS_CELL)),
  bz: blockOfCell(Math.floor(z / HALLS_CELL)),
})

/** Names a block by its direction and distance from the entrance: "South 5", "North-East 3·2". */
export function hallsPlaceName(bx: number, bz: number): string {
  if (bx === 0 && bz === 0) return 'The way in'
  const words = [bz && (bz < 0 ? 'North' : 'South'), bx && (bx < 0 ? 'West' : 'East')].filter(Boolean)
  const distances = [Math.abs(bz), Math.abs(bx)].filter(Boolean)
  return `${words.join('-')} ${distances.join('·')}`
}
