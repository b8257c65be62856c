// Builds in the street what the map paints flat on the lots of public buildings: ponds, towers, stands, trees.
import { civicDrawing } from '../../paint/drawings/civic/civic.ts'
import { treeSpots } from '../../paint/drawings/tree-spots.ts'
import type { CityBuilding } from '../../sim/state.ts'
import { type Point3, STREET_PIXEL, STREET_TILE, type StreetMeshBuilder } from '../mesh/mesh-builder.ts'
import { civicArt } from './art.ts'
import type { Site } from './ground.ts'
import type { Obstacles } from './obstacles.ts'

/**
 * Measures are in tiles: `w` and `h` are the lot's size, and `at` counts from the lot's corner, so
 * `at(w / 2, h / 2)` is its middle. The places that `at` returns are in street units, as are the
 * radii and heights used below.
 */
interface Yard {
  readonly builder: StreetMeshBuilder
  readonly obstacles: Obstacles
  readonly w: number
  readonly h: number
  /** Turns a point on the lot into a place in the city. */
  readonly at: (u: number, v: number) => readonly [x: number, z: number]
}

/** A round pond or lawn. */
function disc(
  { builder }: Yard,
  [x, z]: readonly [number, number],
  r: number,
  y: number,
  rgb: readonly [number, number, number],
) {
  // The angle runs backwards so that middle, point and next point make a triangle whose normal
  // points up, by the right-hand rule.
  const rim = Array.from({ length: 16 }, (_, k): Point3 => {
    const turn = (-k / 16) * 2 * Math.PI
    return [x + r * Math.cos(turn), y, z + r * Math.sin(turn)]
  })
  // The remainder closes the ring: after point 15 comes point 0.
  for (const [k, point] of rim.entries()) builder.tri('decal', [x, y, z], point, rim[(k + 1) % 16] ?? point, rgb)
}

/**
 * Looked up by the kind that `civicArt` gives. A kind without an entry gets nothing but its trees.
 */
const EXTRAS: Readonly<Record<string, (yard: Yard) => void>> = {
  bigpark: (yard) => disc(yard, yard.at(0.45 * yard.w, 0.55 * yard.h), 7, 0.03, [63, 122, 171]),
  plaza({ builder, obstacles, w, h, at }) {
    const [x, z] = at(w / 2, h / 2)
    builder.cyl([x, 0, z], 0.5, 2.2, [189, 182, 168], [95, 154, 208])
    builder.cyl([x, 0.5, z], 2.4, 0.12, [232, 244, 251], [232, 244, 251], 6)
    obstacles.addRound(x, z, 2.2)
  },
  nuclear({ builder, obstacles, at }) {
    for (const [x, z] of [at(1.1, 1.1), at(2.6, 1)]) {
      // Pairs of radius and height: the wall narrows to 4.4 at a height of 13, then widens again.
      // The obstacle takes the foot's 7.5, the widest part.
      const profile = [
        [7.5, 0],
        [5.2, 9],
        [4.4, 13],
        [4.8, 15.6],
      ] as const
      builder.lathe([x, z], profile, [214, 211, 204], 16)
      obstacles.addRound(x, z, 7.5)
    }
  },
  wind({ builder, obstacles, at }) {
    const [x, z] = at(0.5, 0.5)
    const hub = 60 * STREET_PIXEL
    // The mast has a radius of 0.3, so blades 0.4 in front of its axis do not cut through it.
    const front = z + 0.4
    builder.cyl([x, 0, z], hub, 0.3, [238, 240, 242], [238, 240, 242], 6)
    obstacles.addRound(x, z, 0.4)
    // Radians, a third of a turn apart. As the sine is subtracted, -1.57 points straight up (hub +
    // 5), and the other two end about 2.5 below the hub.
    for (const turn of [-1.57, 0.52, 2.62]) {
      const tip = (angle: number): Point3 => [x + 5 * Math.cos(angle), hub - 5 * Math.sin(angle), front]
      builder.tri('solid', [x, hub, front], tip(turn), tip(turn + 0.1), [248, 248, 248])
    }
  },
  stadium(yard) {
    const { builder, obstacles, w, h, at } = yard
    const [x, z] = at(w / 2, h / 2)
    const rx = w * STREET_TILE * 0.46
    const rz = h * STREET_TILE * 0.4
    // A point on the oval: `k` counts 28ths of a turn, and `far` is the share of the full radius.
    // 28 falls on the same place as 0, which closes the ring.
    const on = (k: number, far: number, y: number): Point3 => {
      const turn = (k / 28) * 2 * Math.PI
      return [x + rx * far * Math.cos(turn), y, z + rz * far * Math.sin(turn)]
    }
    for (let k = 0; k < 28; k++) {
      builder.quad('solid', on(k, 1, 0), on(k, 1, 9), on(k + 1, 1, 9), on(k + 1, 1, 0), [154, 156, 160])
      // The stands slope from a height of 3 at 72% of the radius up to the top of the outer wall.
      builder.quad('solid', on(k, 0.72, 3), on(k + 1, 0.72, 3), on(k + 1, 1, 9), on(k, 1, 9), [106, 108, 112])
    }
    // At 0.68 of the shorter radius, the lawn ends before the stands begin at 0.72.
    disc(yard, [x, z], Math.min(rx, rz) * 0.68, 0.05, [92, 154, 64])
    // Blocks the whole rectangle around the oval, corners included.
    obstacles.add([x - rx, z - rz, x + rx, z + rz])
  },
  concert({ builder, w, h, at }) {
    const roof = 24 * STREET_PIXEL
    const profile = [
      [9, roof],
      [7.5, roof + 3],
      [4, roof + 5.5],
      [0.01, roof + 6],
    ] as const
    builder.lathe(at(w / 2, h / 2), profile, [244, 242, 236])
  },
  statue({ builder, at }) {
    const [x0, z0] = at(0.47, 0.47)
    const [x1, z1] = at(0.53, 0.53)
    const foot = 8 * STREET_PIXEL
    builder.box([x0, foot, z0], [x1, foot + 4, z1], [79, 122, 106], [79, 122, 106])
  },
  coal({ builder, at }) {
    const [x, z] = at(0.6, 0.45)
    builder.cone([x, 0, z], 3.4, 2.6, [38, 36, 34], 8)
  },
  tower({ builder, obstacles, at }) {
    for (const u of [0.38, 0.62])
      for (const v of [0.38, 0.62]) {
        const [x, z] = at(u, v)
        builder.box([x - 0.15, 0, z - 0.15], [x + 0.15, 30 * STREET_PIXEL, z + 0.15], [106, 110, 114], [106, 110, 114])
      }
    // One square over all four legs, so the ground between them is blocked too.
    obstacles.add([...at(0.35, 0.35), ...at(0.65, 0.65)])
  },
}

/**
 * The extras must come before the trees: they enter their obstacles first, and a tree is left out
 * where its spot is blocked.
 */
export function yardExtras({ builder, obstacles, plant }: Site, building: CityBuilding): void {
  if (building.state === 'rubble' || building.state === 'up') return
  const { kind } = civicArt(building)
  const { x, y, w, h } = building
  const at = (u: number, v: number) => [(x + u) * STREET_TILE, (y + v) * STREET_TILE] as const
  builder.surface = 'plain'
  // `hasOwn` keeps a kind from matching something that every object inherits, such as
  // `constructor`.
  if (Object.hasOwn(EXTRAS, kind)) EXTRAS[kind]?.({ builder, obstacles, w, h, at })
  for (const { u, v, hash } of treeSpots(w, h, civicDrawing(kind)?.trees ?? 0)) {
    const [px, pz] = at(u, v)
    // No tree grows through a roof.
    if (!obstacles.blocked(px, pz, 0)) plant('broad', px, pz, hash)
  }
}
