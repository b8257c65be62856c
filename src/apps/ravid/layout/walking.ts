// Answers questions about places in the city: whether people can walk there, which door is near, and what the place is
// called.
import { slide } from '../slide.ts'
import type { OasisArena, OasisBuilding, OasisDoor, OasisGate, OasisLayout } from './layout.ts'
import { OASIS_DISTRICTS, PLAZA_HALF, PLAZA_OUTER_R } from './places.ts'

/** How far people are kept from everything in their way. */
const COLLIDE_MARGIN = 0.4
const PALM = 0.45
/** Half the side of a gate's post, and how far it stands from the gate's middle. */
const POST = 0.8
const POST_ASIDE = 5

/** Whether something is in the way at this point. This is asked several times a frame, so it takes no square roots. */
export function oasisBlocked({ bound, palms, gates, buildings, arena }: OasisLayout, x: number, z: number): boolean {
  const within = (cx: number, cz: number, radius: number) =>
    (x - cx) * (x - cx) + (z - cz) * (z - cz) < (radius + COLLIDE_MARGIN) * (radius + COLLIDE_MARGIN)
  const inBox = (cx: number, cz: number, halfX: number, halfZ: number) =>
    Math.abs(x - cx) < halfX + COLLIDE_MARGIN && Math.abs(z - cz) < halfZ + COLLIDE_MARGIN
  if (Math.abs(x) > bound || Math.abs(z) > bound) return true
  if (within(0, 0, PLAZA_OUTER_R) || within(arena.x, arena.z, arena.r)) return true
  for (const palm of palms) if (within(palm.x, palm.z, PALM)) return true
  for (const gate of gates) {
    // If the gate faces along z, its posts stand side by side along x.
    const ax = POST_ASIDE * Math.abs(gate.nz)
    const az = POST_ASIDE * Math.abs(gate.nx)
    if (inBox(gate.x + ax, gate.z + az, POST, POST) || inBox(gate.x - ax, gate.z - az, POST, POST)) return true
  }
  for (const { lot, cx, cz, w, d } of buildings) if (!lot && inBox(cx, cz, w / 2, d / 2)) return true
  return false
}

/** Returns where a step ends. People slide along obstacles. */
export const slideMove = (
  layout: OasisLayout,
  x: number,
  z: number,
  dx: number,
  dz: number,
): { x: number; z: number } => slide((x, z) => oasisBlocked(layout, x, z), { x, z }, [dx, dz], 0.3)

/** Returns the nearest place without an obstacle. This is needed when a house has been built where somebody stands. */
export function freeSpotNear(layout: OasisLayout, x: number, z: number): { x: number; z: number } {
  for (let far = 0; far < 2 * layout.bound; far += 0.5)
    for (let turn = 0; turn < (far ? 32 : 1); turn++) {
      const angle = (turn / 32) * Math.PI * 2
      const spot = { x: x + far * Math.sin(angle), z: z - far * Math.cos(angle) }
      if (!oasisBlocked(layout, spot.x, spot.z)) return spot
    }
  return { x: 0, z: PLAZA_HALF - 2.5 }
}

/** What people can go into: a house, a gate or the arena. */
export type OasisTarget =
  | { building: OasisBuilding; gate?: undefined; arena?: undefined }
  | { gate: OasisGate; building?: undefined; arena?: undefined }
  | { arena: OasisArena; building?: undefined; gate?: undefined }

const DOOR_DEPTH = 8.5
const DOOR_SPAN = 3.5
const GATE_DEPTH = 13

/** The door, gate or arena that somebody stands in front of; the nearest if there are several. */
export function buildingAt({ buildings, gates, arena }: OasisLayout, x: number, z: number): OasisTarget | null {
  let found: OasisTarget | null = null
  let nearest = Number.POSITIVE_INFINITY
  const look = (target: OasisTarget, door: OasisDoor, behind: number, depth: number, span: number) => {
    const ox = x - door.x
    const oz = z - door.z
    const ahead = ox * door.nx + oz * door.nz
    const aside = Math.abs(ox * door.nz - oz * door.nx)
    const far = Math.hypot(ox, oz)
    if (ahead < -behind || ahead > depth || aside > span || far >= nearest) return
    nearest = far
    found = target
  }
  for (const building of buildings) look({ building }, building.door, 0.5, DOOR_DEPTH, DOOR_SPAN)
  // A gate can also be used from behind.
  for (const gate of gates) look({ gate }, gate, 8, GATE_DEPTH, 6)
  look({ arena }, arena.door, 0.5, DOOR_DEPTH, DOOR_SPAN + 1)
  return found
}

const NEAR_PLACE = 12

/** Whether somebody is near enough to open what they point at. */
export function nearPlace(target: OasisTarget | null, x: number, z: number): boolean {
  if (target?.gate) return Math.hypot(x - target.gate.x, z - target.gate.z) <= NEAR_PLACE
  if (target?.arena) return Math.hypot(x - target.arena.x, z - target.arena.z) <= target.arena.r + NEAR_PLACE
  if (!target) return false
  const { lot, cx, cz, w, d } = target.building
  const [halfX, halfZ] = lot ? [3, 3] : [w / 2, d / 2]
  return Math.hypot(Math.max(0, Math.abs(x - cx) - halfX), Math.max(0, Math.abs(z - cz) - halfZ)) <= NEAR_PLACE
}

/** Names a place in the city, for example "Talk · by Varnok". */
export function placeNameAt(layout: OasisLayout, x: number, z: number): string {
  const { arena, edge, buildings } = layout
  if (Math.abs(x) <= PLAZA_HALF && Math.abs(z) <= PLAZA_HALF) return 'The Genesis'
  if (Math.hypot(x - arena.x, z - arena.z) < arena.r + 26) return 'By the Arena'
  if (Math.abs(x) > edge || Math.abs(z) > edge) return 'Outside the city'
  const far = ({ cx, cz }: OasisBuilding) => (x - cx) ** 2 + (z - cz) ** 2
  const [first, ...others] = buildings
  const nearest = first && others.reduce((best, one) => (far(one) < far(best) ? one : best), first)
  const by = buildingAt(layout, x, z)?.building ?? nearest
  if (!by) return 'The Ravid'
  const district = OASIS_DISTRICTS.find(({ id }) => id === by.app.district)?.name ?? 'The Ravid'
  return `${by.civic ? 'The city center' : district} · by ${by.app.name}`
}
