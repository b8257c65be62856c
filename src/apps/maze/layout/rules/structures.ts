// Decides which districts have locks, switches, secret places, teleporters, pools and hurdles, and roughly where.
import { hashUnit } from '#common/seeded.ts'
import type { HurdleKind, KeyColor, MazeDistrict, PoolKind } from '../types.ts'
import { poolKindOf } from './district.ts'

type Draw = (name: string) => number

/** Returns the random numbers for a rule; null if the rule doesn't apply to this district. */
function drawsOf({ hash, height }: MazeDistrict, rule: string, from: number, chance: number): Draw | null {
  if (!hash || height < from) return null
  const draw: Draw = (name) => hashUnit(hash, `structures-1/${rule}/${name}`)
  return draw('is') < chance ? draw : null
}

const oneOf = <Item>(items: readonly [Item, ...Item[]], draw: number): Item =>
  items[Math.min(items.length - 1, Math.floor(draw * items.length))] ?? items[0]

/** A position in a room, from 0 to 1: `u` from west to east, `v` from north to south. */
interface Fractions {
  readonly u: number
  readonly v: number
}
const placeOf = (draw: Draw): Fractions => ({ u: draw('u'), v: draw('v') })

/**
 * The lock on the way into a district, and the position of its key in the district before; null if there is no lock.
 */
export function districtLock(district: MazeDistrict): { color: KeyColor; key: Fractions } | null {
  const draw = drawsOf(district, 'lock', 8, 0.25)
  return draw && { color: oneOf(['red', 'blue', 'yellow'], draw('color')), key: placeOf(draw) }
}

/**
 * The switch that opens the way into a district; null if there is none. The switch is in the district before, and
 * `wall.u` (from 0 to 1) decides where on the walls.
 */
export function districtSwitch(district: MazeDistrict): { wall: Fractions } | null {
  const draw = drawsOf(district, 'switch', 12, 0.2)
  return draw && !districtLock(district) ? { wall: placeOf(draw) } : null
}

/**
 * The secret place of a district; null if it has none. `at` (from 0 to 1) is where along the room's walls to start
 * searching for a place.
 */
export function districtSecret(district: MazeDistrict): { at: number; egg: string } | null {
  const draw = drawsOf(district, 'secret', 5, 1 / 12)
  return draw && { at: draw('where'), egg: oneOf(['egg-coin', 'egg-vyk', 'egg-rig', 'egg-scroll'], draw('egg')) }
}

/** The teleporter of a district; null if it has none. `end` (from 0 to 1) decides which dead end it leads to. */
export function districtTeleport(district: MazeDistrict): { room: Fractions; end: number } | null {
  const draw = drawsOf(district, 'teleport', 15, 0.1)
  return draw && { room: placeOf(draw), end: draw('end') }
}

export interface PoolRule {
  readonly kind: PoolKind
  readonly across: boolean
  readonly line: number
  readonly bridge: number
}

export function districtPool(district: MazeDistrict): PoolRule | null {
  const kind = poolKindOf(district)
  const draw = kind && drawsOf(district, 'pool', 20, 0.3)
  return draw && { kind, across: draw('across') < 0.5, line: draw('line'), bridge: draw('bridge') }
}

export function districtHurdle(district: MazeDistrict): (Fractions & { kind: HurdleKind; across: boolean }) | null {
  const draw = drawsOf(district, 'hurdle', 10, 0.2)
  return draw && { kind: draw('kind') < 0.5 ? 'rubble' : 'low-wall', ...placeOf(draw), across: draw('across') < 0.5 }
}
