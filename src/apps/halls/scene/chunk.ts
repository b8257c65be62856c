// Builds one chunk of the halls, eight by eight cells, with one mesh for each material.
import { type BufferGeometry, Color, Group, Mesh } from 'three'
import { type Corners, type Point, Quads } from '#games/world3d/quads.ts'
import {
  type FramePoint,
  framePoint,
  framesOfCell,
  HALLS_CELL,
  HALLS_PILLAR,
  HALLS_WALL_HEIGHT,
  HALLS_WALL_THICKNESS,
  type HallsFrame,
  hasLight,
  hasPillar,
  hasWall,
} from '../layout.ts'
import { hangFrame } from './frame.ts'
import { FOG_END, type LightAt, panelLight } from './light.ts'
import type { HallsMaterials } from './materials.ts'

const HALLS_CHUNK_CELLS = 8
const SIDE = HALLS_CHUNK_CELLS * HALLS_CELL
/**
 * The length of the parts that walls and floors are divided into. Light is only calculated for the corners of these
 * parts.
 */
const STEP = 2

/** A frame in which a picture may hang. `key` is unique within the halls. */
export interface HangingSpot {
  key: string
  frame: HallsFrame
  point: FramePoint
}

export interface HallsChunk {
  cx: number
  cz: number
  group: Group
  spots: HangingSpot[]
  dispose(): void
}

export const chunkAt = (x: number, z: number) => ({ cx: Math.floor(x / SIDE), cz: Math.floor(z / SIDE) })

/** Returns the distance from a spot to a chunk; 0 inside it. */
export function distanceTo({ cx, cz }: Pick<HallsChunk, 'cx' | 'cz'>, x: number, z: number): number {
  const away = (from: number, at: number) => Math.max(from - at, at - from - SIDE, 0)
  return Math.hypot(away(cx * SIDE, x), away(cz * SIDE, z))
}

/** Whether a chunk is near enough to be seen through the fog. */
export const isInSight = (chunk: Pick<HallsChunk, 'cx' | 'cz'>, x: number, z: number): boolean =>
  distanceTo(chunk, x, z) < FOG_END

export function buildChunk(seed: number, cx: number, cz: number, materials: HallsMaterials): HallsChunk {
  const startX = cx * HALLS_CHUNK_CELLS
  const startZ = cz * HALLS_CHUNK_CELLS
  const light = panelLight(seed, startX, startZ, HALLS_CHUNK_CELLS)
  const quads: Record<keyof HallsMaterials, Quads> = {
    floor: new Quads(),
    ceiling: new Quads(),
    wall: new Quads(),
    light: new Quads(),
    frame: new Quads(),
    blank: new Quads(),
    wash: new Quads(),
  }
  const spots: HangingSpot[] = []
  layFloors(quads.floor, quads.ceiling, startX * HALLS_CELL, startZ * HALLS_CELL, light)
  for (let z = startZ; z < startZ + HALLS_CHUNK_CELLS; z++)
    for (let x = startX; x < startX + HALLS_CHUNK_CELLS; x++) {
      const wx = HALLS_CELL * x
      const wz = HALLS_CELL * z
      const block = (alongX: number, alongZ: number, half: number) =>
        buildBox(quads.wall, [wx - half, wz - half, wx + alongX + half, wz + alongZ + half], light)
      // Each cell builds only its west and north walls. Its neighbours build the other two.
      if (hasWall(seed, 'v', x, z)) block(0, HALLS_CELL, HALLS_WALL_THICKNESS / 2)
      if (hasWall(seed, 'h', x, z)) block(HALLS_CELL, 0, HALLS_WALL_THICKNESS / 2)
      if (hasPillar(seed, x, z)) block(0, 0, HALLS_PILLAR)
      if (hasLight(seed, x, z)) {
        quads.light.flat(wx + 1.3, wz + 1.3, wx + 2.7, wz + 2.7, HALLS_WALL_HEIGHT - 0.02, { up: false })
        // The polished floor reflects the ceiling panel above it.
        quads.wash.flat(wx + 0.5, wz + 0.5, wx + 3.5, wz + 3.5, 0.004, { tone: SHEEN })
      }
      for (const frame of framesOfCell(seed, x, z)) {
        const point = framePoint(frame)
        spots.push({ key: `${x},${z},${frame.facing}`, frame, point })
        hangFrame(point, quads)
      }
    }
  const group = new Group()
  const geometries: BufferGeometry[] = []
  for (const [name, material] of Object.entries(materials)) {
    const geometry = quads[name as keyof HallsMaterials].geometry()
    if (!geometry) continue
    geometries.push(geometry)
    const mesh = new Mesh(geometry, material)
    mesh.matrixAutoUpdate = false
    group.add(mesh)
  }
  return {
    cx,
    cz,
    group,
    spots,
    dispose() {
      for (const geometry of geometries) geometry.dispose()
    },
  }
}

const SHEEN = new Color(0.3, 0.24, 0.36)

const times = (tones: Corners<Color>, factor: number): Corners<Color> => {
  const [a, b, c, d] = tones
  const scaled = (tone: Color) => tone.clone().multiplyScalar(factor)
  return [scaled(a), scaled(b), scaled(c), scaled(d)]
}

function layFloors(floor: Quads, ceiling: Quads, left: number, top: number, light: LightAt): void {
  const many = SIDE / STEP + 1
  // Four squares share each corner, so the light there is worked out once for all of them.
  const tones = Array.from({ length: many * many }, (_, at) =>
    light(left + STEP * (at % many), top + STEP * Math.floor(at / many)),
  )
  const toneAt = (column: number, row: number) => tones[row * many + column] ?? SHEEN
  for (let row = 0; row < many - 1; row++)
    for (let column = 0; column < many - 1; column++) {
      const x = left + STEP * column
      const z = top + STEP * row
      const X = x + STEP
      const Z = z + STEP
      const nw = toneAt(column, row)
      const ne = toneAt(column + 1, row)
      const sw = toneAt(column, row + 1)
      const se = toneAt(column + 1, row + 1)
      const uv = (x: number, z: number) => [x / STEP, z / STEP] as const
      const H = HALLS_WALL_HEIGHT
      floor.quad(
        ...([
          [x, 0, Z],
          [X, 0, Z],
          [X, 0, z],
          [x, 0, z],
          [0, 1, 0],
        ] as const),
        [uv(x, Z), uv(X, Z), uv(X, z), uv(x, z)],
        times([sw, se, ne, nw], 2),
      )
      ceiling.quad(
        ...([
          [x, H, z],
          [X, H, z],
          [X, H, Z],
          [x, H, Z],
          [0, -1, 0],
        ] as const),
        [uv(x, z), uv(X, z), uv(X, Z), uv(x, Z)],
        times([nw, ne, se, sw], 0.8),
      )
    }
}

type Box = readonly [x0: number, z0: number, x1: number, z1: number]

function buildBox(wall: Quads, [x0, z0, x1, z1]: Box, light: LightAt): void {
  buildSide(wall, [x0, z1, x1, z1], [0, 1], light)
  buildSide(wall, [x1, z0, x0, z0], [0, -1], light)
  buildSide(wall, [x1, z1, x1, z0], [1, 0], light)
  buildSide(wall, [x0, z0, x0, z1], [-1, 0], light)
}

/** Builds one side of a wall in parts. The top is as bright as the room that the side faces, and the foot is darker. */
function buildSide(wall: Quads, [x0, z0, x1, z1]: Box, [nx, nz]: readonly [number, number], light: LightAt): void {
  const long = Math.hypot(x1 - x0, z1 - z0)
  const parts = Math.max(1, Math.round(long / STEP))
  const corner = (part: number) => {
    const x = x0 + ((x1 - x0) * part) / parts
    const z = z0 + ((z1 - z0) * part) / parts
    const tone = light(x + nx, z + nz)
    return { x, z, tone, foot: tone.clone().multiplyScalar(0.55), u: ((nx ? z0 : x0) + (long * part) / parts) / 2 }
  }
  let a = corner(0)
  for (let part = 1; part <= parts; part++) {
    const b = corner(part)
    const low = (at: typeof a): Point => [at.x, 0, at.z]
    const high = (at: typeof a): Point => [at.x, HALLS_WALL_HEIGHT, at.z]
    wall.quad(
      ...([low(a), low(b), high(b), high(a), [nx, 0, nz]] as const),
      [
        [a.u, 0],
        [b.u, 0],
        [b.u, 1],
        [a.u, 1],
      ],
      [a.foot, b.foot, b.tone, a.tone],
    )
    a = b
  }
}
