// Finds what a straight line hits first. This is used for shots, for flying things, and to find out whether a foe can
// see the player.
import { FOE_HEIGHT, type MazeFoe } from '../foes/foe.ts'
import { CELL_SIZE, cellKey, GRID_CENTRE } from '../layout/ground/grid.ts'
import { ceilingOf } from '../walk/ground.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import type { Point } from './fight.ts'

export interface GridHit {
  readonly at: Point
  /** The direction that the surface faces. */
  readonly normal: Point
  readonly prop?: MazeProp
  readonly isDoor?: boolean
}

const MOST_CELLS = 600
/** Shots can pass a door that is at least this far open, from 0 to 1. */
const OPEN = 0.8
const FOE_BODY = 1.3
/** In the view from above, shots hit a foe at this share of the foe's height. */
const CHEST = 0.6

export const along = ({ x, y, z }: Point, dir: Point, far: number): Point => ({
  x: x + dir.x * far,
  y: y + dir.y * far,
  z: z + dir.z * far,
})
export const distance = (a: Point, b: Point): number => Math.hypot(a.x - b.x, a.y - b.y, a.z - b.z)

type Solid = Pick<MazeWorld, 'maze' | 'ground' | 'props'>

/**
 * Returns the first wall, shut door, floor, ceiling, barrel or crate on a line of at most `most` units; null if there
 * is none. `dir` must have the length 1. `isFlat` is for the view from above: steps in the floor don't stop the line,
 * and barrels and crates are hit at any height.
 */
export function marchRay(
  { maze, ground, props }: Solid,
  from: Point,
  dir: Point,
  most: number,
  isFlat = false,
): GridHit | null {
  const fx = from.x / CELL_SIZE + GRID_CENTRE + 0.5
  const fz = from.z / CELL_SIZE + GRID_CENTRE + 0.5
  let gx = Math.floor(fx)
  let gy = Math.floor(fz)
  const stepX = dir.x > 0 ? 1 : -1
  const stepZ = dir.z > 0 ? 1 : -1
  const perX = CELL_SIZE / Math.abs(dir.x)
  const perZ = CELL_SIZE / Math.abs(dir.z)
  let nextX = dir.x === 0 ? Number.POSITIVE_INFINITY : (stepX > 0 ? gx + 1 - fx : fx - gx) * perX
  let nextZ = dir.z === 0 ? Number.POSITIVE_INFINITY : (stepZ > 0 ? gy + 1 - fz : fz - gy) * perZ
  let gone = 0
  for (let cells = 0; cells < MOST_CELLS && gone < most; cells++) {
    const key = cellKey(gx, gy)
    const end = Math.min(nextX, nextZ, most)
    const level = dir.y < 0 ? lowOf(maze, key) : ceilingOf(maze, key)
    const flat = dir.y === 0 ? Number.POSITIVE_INFINITY : (level - from.y) / dir.y
    const meetsFlat = flat >= gone && flat <= end
    const prop = props.get(key)
    const hit = prop && !prop.gone ? rayProp(prop, from, dir, gone, end, isFlat) : null
    if (hit && prop && !(meetsFlat && flat < hit.far)) return { at: hit.at, normal: hit.normal, prop }
    if (meetsFlat) return { at: along(from, dir, flat), normal: { x: 0, y: dir.y < 0 ? 1 : -1, z: 0 } }
    if (end >= most) return null

    const isAcross = nextX < nextZ
    gone = end
    if (isAcross) {
      gx += stepX
      nextX += perX
    } else {
      gy += stepZ
      nextZ += perZ
    }
    const { wall } = maze.grid.at(gx, gy)
    const next = cellKey(gx, gy)
    const isShut = ground.doorAt(next) < OPEN
    // A higher floor or a lower ceiling in the next cell has an edge that can be hit.
    const y = from.y + dir.y * gone
    const isEdge = !isFlat && (y < lowOf(maze, next) || y > ceilingOf(maze, next))
    if (wall || isShut || isEdge) {
      const normal = isAcross ? { x: -stepX, y: 0, z: 0 } : { x: 0, y: 0, z: -stepZ }
      return { at: along(from, dir, gone), normal, isDoor: isShut && !wall }
    }
  }
  return null
}

const lowOf = ({ grid, rises }: MazeWorld['maze'], key: number): number => rises.get(key)?.low ?? grid.atKey(key).lift

/** Returns the distance at which a line enters an upright cylinder; null if it misses. */
function reachRound(from: Point, dir: Point, x: number, z: number, r: number): number | null {
  const dx = from.x - x
  const dz = from.z - z
  const a = dir.x * dir.x + dir.z * dir.z
  if (a < 1e-9) return null
  const b = dx * dir.x + dz * dir.z
  const under = b * b - a * (dx * dx + dz * dz - r * r)
  return under < 0 ? null : (-b - Math.sqrt(under)) / a
}

function rayProp(
  { x, z, r, lift, tall }: MazeProp,
  from: Point,
  dir: Point,
  least: number,
  most: number,
  isFlat: boolean,
) {
  const far = reachRound(from, dir, x, z, r)
  if (far === null || far < least - 1e-6 || far > most) return null
  const at = along(from, dir, far)
  if (!isFlat && (at.y < lift || at.y > lift + tall)) return null
  const normal = { x: (at.x - x) / r, y: 0, z: (at.z - z) / r }
  return { far, normal, at: isFlat ? { ...at, y: lift + tall / 2 } : at }
}

/** Returns the nearest living foe on a line. */
export function rayFoes(foes: readonly MazeFoe[], from: Point, dir: Point, most: number, isFlat = false) {
  let nearest: { foe: MazeFoe; at: Point; far: number } | null = null
  for (const foe of foes) {
    if (foe.state === 'down') continue
    // Make the foe thinner if the line starts inside the foe's body. Otherwise, the line could not hit the foe.
    const r = Math.min(FOE_BODY, 0.99 * Math.hypot(from.x - foe.x, from.z - foe.z))
    const far = reachRound(from, dir, foe.x, foe.z, r)
    if (far === null || far <= 0 || far >= (nearest?.far ?? most)) continue
    const y = from.y + dir.y * far
    if (!isFlat && (y < foe.floor || y > foe.floor + FOE_HEIGHT)) continue
    const at = along(from, dir, far)
    nearest = { foe, far, at: isFlat ? { ...at, y: foe.floor + FOE_HEIGHT * CHEST } : at }
  }
  return nearest
}

/**
 * Returns the direction in which the player's weapon points, with a random error: at most half of `spread` (in radians)
 * up or down, and at most as much to the left or right.
 */
export function aimDirection({ hand, player, chance }: MazeWorld, spread = 0): Point {
  const { yaw, pitch } = hand ?? player
  const kick = hand ? 0 : player.recoil
  const stray = () => (spread === 0 ? 0 : (chance() - 0.5) * spread)
  const up = pitch + kick + stray()
  const round = yaw + stray()
  return { x: -Math.sin(round) * Math.cos(up), y: Math.sin(up), z: -Math.cos(round) * Math.cos(up) }
}

export const aimOrigin = ({ hand, player }: MazeWorld): Point => {
  const { x, y, z } = hand ?? player
  return { x, y, z }
}
