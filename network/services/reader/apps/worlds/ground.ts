// Where the network's own players can walk in a room, so that nobody comes through a wall.
import {
  HALLS_CELL,
  HALLS_PILLAR,
  HALLS_WALL_THICKNESS,
  hallsSeedHash,
  hasPillar,
  hasWall,
} from '#apps/halls/layout.ts'
import { arenaBlocked } from '#apps/ravid/arena/walking.ts'
import { layOutOasis } from '#apps/ravid/layout/layout.ts'
import { LOT_PITCH, PLAZA_HALF, ROAD_WIDTH } from '#apps/ravid/layout/places.ts'
import { oasisBlocked } from '#apps/ravid/layout/walking.ts'
import { slide } from '#apps/ravid/slide.ts'
import type { Draw } from '#common/seeded.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import { worldRoomName } from '#games/rooms/room-name.ts'
import { DISTRICT_APPS } from '#ui/icons/districts.ts'
import { distance } from './members.ts'

interface Spot {
  x: number
  z: number
}

type Blocked = (x: number, z: number) => boolean

const BODY = 0.4

/** Which house is where depends on each person's own apps, so only the roads and the square are sure to be free. */
function cityBlocked(): Blocked {
  const apps = DISTRICT_APPS.flatMap(({ id: district, apps }) =>
    apps.map((id) => ({ id, district, name: '', glyph: '', note: '' })),
  )
  const layout = layOutOasis(apps)
  const isRoad = (at: number) => Math.abs(at - LOT_PITCH * Math.round(at / LOT_PITCH)) < ROAD_WIDTH / 2 - BODY
  const isSquare = (x: number, z: number) => Math.max(Math.abs(x), Math.abs(z)) < PLAZA_HALF
  return (x, z) => !(isSquare(x, z) || isRoad(x) || isRoad(z)) || oasisBlocked(layout, x, z)
}

/** The galleries of a seed: its walls, and the pillars on its corners. */
function galleriesBlocked(seed: number): Blocked {
  const wall = HALLS_WALL_THICKNESS / 2 + BODY
  const pillar = HALLS_PILLAR + BODY
  const cellOf = (at: number) => Math.floor(at / HALLS_CELL)
  const cornerOf = (at: number) => Math.round(at / HALLS_CELL)
  const near = (corner: number, at: number, reach: number) => Math.abs(at - HALLS_CELL * corner) < reach
  /** The cells along a wall that somebody touches. Near the wall's end, these are two different ones. */
  const beside = (at: number) => [cellOf(at - wall), cellOf(at + wall)]
  return (x, z) => {
    const cx = cornerOf(x)
    const cz = cornerOf(z)
    return (
      (near(cx, x, wall) && beside(z).some((cell) => hasWall(seed, 'v', cx, cell))) ||
      (near(cz, z, wall) && beside(x).some((cell) => hasWall(seed, 'h', cell, cz))) ||
      (near(cx, x, pillar) && near(cz, z, pillar) && hasPillar(seed, cx, cz))
    )
  }
}

/** Rooms whose walls are the same for everybody, by name. */
const GROUNDS: ReadonlyMap<string, Blocked> = new Map([
  ['oasis', cityBlocked()],
  ['arena', (x, z) => arenaBlocked(x, z, false)],
  [worldRoomName('halls', 'quenrix'), galleriesBlocked(hallsSeedHash('quenrix'))],
])

/** How far apart the points of a trail are, and how many of them are kept. */
const APART = 0.7
const KEPT = 200
/** Nobody walks this far between two looks: they must have used the map. */
const LEAP = 6
const TRIES = 8

/** The ground of one room, as far as it is known: its walls, and where somebody real has walked. */
export class Ground {
  private trail: WorldPose[] = []
  private readonly blocked: Blocked | undefined

  constructor(room: string) {
    this.blocked = GROUNDS.get(room)
  }

  /** Remembers where a real person walks. */
  remember(pose: WorldPose): void {
    const far = distance(this.trail.at(-1) ?? null, pose)
    if (far < APART || pose.anim === 'jump') return
    this.trail = [...(far > LEAP ? [] : this.trail.slice(-KEPT)), pose]
  }

  /** Where a step ends. In a room with unknown walls nothing stops it, but there people only step along the trail. */
  step(from: Spot, to: Spot, far: number): Spot {
    const part = Math.min(1, far / Math.max(0.01, distance(from, to)))
    const way = [(to.x - from.x) * part, (to.z - from.z) * part] as const
    return this.blocked ? slide(this.blocked, from, way, 0.25) : { x: from.x + way[0], z: from.z + way[1] }
  }

  /** Whether no wall stands between two people. */
  isOpen(from: Spot, to: Spot): boolean {
    return distance(this.step(from, to, distance(from, to)), to) < BODY
  }

  /** Another place to go to from here. */
  stroll(from: Spot, next: Draw): Spot {
    if (!this.blocked) return from
    const angle = 2 * Math.PI * next()
    const far = 2 + 5 * next()
    return this.step(from, { x: from.x + far * Math.sin(angle), z: from.z + far * Math.cos(angle) }, far)
  }

  /** The next point of the trail for somebody who lags behind. They take over its height. */
  onward(from: Spot): WorldPose | undefined {
    const away = this.trail.map((at) => distance(at, from))
    return this.trail[Math.min(this.trail.length - 1, away.lastIndexOf(Math.min(...away)) + 1)]
  }

  /** A place near somebody, at least `least` away from them; null if there is none. */
  beside(who: Spot, least: number, next: Draw): Spot | null {
    const spots = this.blocked ? Array.from({ length: TRIES }, () => this.stroll(who, next)) : this.trail.toReversed()
    return spots.find((spot) => distance(spot, who) >= least) ?? null
  }
}
