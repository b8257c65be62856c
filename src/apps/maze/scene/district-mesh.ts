// Builds the walls, floors, ceilings, stairs and pools of a district, with one mesh for each material.
import { Color, Group, type Material, Mesh } from 'three'
import { biomeKey, isDarkDistrict, isIcyDistrict } from '#games/draws/variety.ts'
import { Quads } from '#games/world3d/quads.ts'
import type { Track } from '#games/world3d/track.ts'
import { CELL_SIZE, DIRECTIONS, keyX, keyY, toWorld } from '../layout/ground/grid.ts'
import { isWetDistrict } from '../layout/rules/district.ts'
import type { HurdlePlace, Maze, MazeCell, MazeDistrict, RisePlace } from '../layout/types.ts'
import { ceilingOf } from '../walk/ground.ts'
import { surfaceOf } from './look.ts'
import type { Sheet, Surfaces } from './surfaces.ts'
import { PLINTH } from './things.ts'

const HALF = CELL_SIZE / 2
/** The size of a picture on walls, floors and ceilings, in units. */
const WALL_SCALE = 5
const FLOOR_SCALE = 10
const CEILING_SCALE = 12.5
/** Ceilings fill half of a phone's view, so they are darker than walls. */
const CEILING_TONE = 0.6
/** How deep a pit looks, in units. */
const DEPTH = 14
const VOID_LIGHT = 0.16
const DEEP = [0.02, 0.35] as const
const PLANK = { color: new Color(0x9a7048), wide: 4, thick: 0.25 }
const STEPS = 4

const floorOf = ({ lift, pool }: MazeCell): number => (pool === 'drop' ? lift - DEPTH : lift)

/** `away` is the distance from the player to the district, in cells. */
export function buildDistrict(
  maze: Maze,
  district: MazeDistrict,
  surfaces: Pick<Surfaces, 'lit' | 'glowing' | 'sheet'>,
  track: Track,
  away: number,
): Group {
  const { grid, rooms, rises, hurdles } = maze
  const room = rooms.get(district.height)
  const isDark = isDarkDistrict(district)
  const parts = new Map<Material, Quads>()
  const into = (material: Material): Quads => {
    const known = parts.get(material)
    if (known) return known
    const quads = new Quads()
    parts.set(material, quads)
    return quads
  }
  const lit = (name: string, dark = false) => into(surfaces.lit(name, dark, away))
  const walls = lit(surfaceOf(district, 'wall'), isDark)
  const stone = lit('floor-stone')
  const film = sheetOf(district)

  for (const key of maze.cells.get(district.height) ?? []) {
    const cell = grid.atKey(key)
    const gx = keyX(key)
    const gy = keyY(key)
    const isInside = room !== undefined && gx > room.x0 && gx < room.x1 && gy > room.y0 && gy < room.y1
    const x = toWorld(gx)
    const z = toWorld(gy)
    const x0 = x - HALF
    const z0 = z - HALF
    const x1 = x + HALF
    const z1 = z + HALF
    const floor = floorOf(cell)
    const ceiling = ceilingOf(maze, key)

    const ground = isInside ? lit(surfaceOf(district, 'floor'), isDark) : stone
    if (cell.pool === 'lava') into(surfaces.glowing('lava-1', away)).flat(x0, z0, x1, z1, floor, { scale: FLOOR_SCALE })
    else if (floor < cell.lift)
      into(surfaces.glowing('void-floor', away, VOID_LIGHT)).flat(x0, z0, x1, z1, floor, { scale: FLOOR_SCALE })
    else ground.flat(x0, z0, x1, z1, floor, { scale: FLOOR_SCALE })
    if (cell.bridge) addPlank(stone, x, z, cell.lift, acrossDrop(maze, gx, gy))
    if (cell.pool === 'water') into(surfaces.sheet('pool')).flat(x0, z0, x1, z1, floor + 0.3)
    else if (film && isInside && !cell.pool) into(surfaces.sheet(film.kind)).flat(x0, z0, x1, z1, floor + film.high)

    const vault = isInside ? lit(surfaceOf(district, 'ceiling'), isDark) : lit('ceiling-stone')
    vault.flat(x0, z0, x1, z1, ceiling, { up: false, scale: CEILING_SCALE, tone: CEILING_TONE })

    for (const [dx, dy] of DIRECTIONS) {
      const next = grid.at(gx + dx, gy + dy)
      // The two ends of the wall, from left to right as seen from this cell.
      const ex = x + dx * HALF
      const ez = z + dy * HALF
      const from = [ex + dy * HALF, ez - dx * HALF] as const
      const to = [ex - dy * HALF, ez + dx * HALF] as const
      const face = (low: number, high: number, tones?: readonly [number, number]) =>
        high > low && walls.wall(from, to, [low, high], [-dx, -dy], { scale: WALL_SCALE, ...(tones && { tones }) })
      // The sides of a pit are dark, because light doesn't reach far down.
      if (floor < cell.lift && next.pool !== 'drop') face(floor, cell.lift, DEEP)
      if (next.wall) {
        face(cell.lift, ceiling)
        continue
      }
      // If the next cell has a higher floor or a lower ceiling, build its edge.
      face(cell.lift, next.lift)
      face(ceilingOf(maze, key + dx * 4096 + dy), ceiling)
    }
    const rise = rises.get(key)
    if (rise?.kind === 'stairs') addStairs(stone, rise)
    const hurdle = hurdles.get(key)
    if (hurdle?.kind === 'low-wall') addLowWall(walls, hurdle)
  }
  // The monument stands on a stone of its own.
  for (const { x, z, lift, height, monument } of maze.decor) {
    if (!monument || height !== district.height) continue
    const half = PLINTH.wide / 2
    stone.block(x - half, lift, z - half, x + half, lift + PLINTH.tall, z + half)
  }
  return groupOf(parts, track)
}

function sheetOf(district: MazeDistrict): { kind: Sheet; high: number } | null {
  if (isIcyDistrict(district)) {
    const hasOwnFloor = surfaceOf(district, 'floor') === `${biomeKey(district)}-floor`
    return { kind: hasOwnFloor ? 'ice' : 'thick ice', high: 0.06 }
  }
  if (!isWetDistrict(district)) return null
  return { kind: district.underwater ? 'sea' : 'mire', high: 0.25 }
}

/** Whether the pit runs from north to south, so that people cross it from west to east. */
const acrossDrop = ({ grid }: Maze, gx: number, gy: number): boolean =>
  !grid.at(gx - 1, gy).pool && !grid.at(gx + 1, gy).pool

/** Adds the plank over a pit. It is exactly as wide as the area where people can walk. */
function addPlank(stone: Quads, x: number, z: number, lift: number, across: boolean): void {
  const { color, wide, thick } = PLANK
  const [east, south] = across ? [HALF, wide / 2] : [wide / 2, HALF]
  stone.block(x - east, lift - thick, z - south, x + east, lift, z + south, color, 0.5)
}

/** Four steps that climb towards the high side. */
function addStairs(stone: Quads, { cx, cz, dx, dy, low, high }: RisePlace): void {
  const deep = CELL_SIZE / STEPS
  for (let step = 0; step < STEPS; step++) {
    const at = -HALF + deep * (step + 0.5)
    const x = cx + dx * at
    const z = cz + dy * at
    const [wide, long] = dx === 0 ? [HALF, deep / 2] : [deep / 2, HALF]
    const top = low + ((high - low) * (step + 1)) / STEPS
    stone.block(x - wide, low, z - long, x + wide, top, z + long)
  }
}

function addLowWall(walls: Quads, { x, z, lift, across }: HurdlePlace): void {
  const [wide, long] = across ? [HALF, 1.25] : [1.25, HALF]
  walls.block(x - wide, lift, z - long, x + wide, lift + 1.1, z + long)
}

function groupOf(parts: ReadonlyMap<Material, Quads>, track: Track): Group {
  const group = new Group()
  for (const [material, quads] of parts) {
    const geometry = quads.geometry()
    if (!geometry) continue
    const mesh = new Mesh(track(geometry), material)
    mesh.matrixAutoUpdate = false
    group.add(mesh)
  }
  group.matrixAutoUpdate = false
  return group
}
