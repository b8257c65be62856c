// How many foes wait in a district, where, and how tough they are.
import { hashUnit } from '#common/seeded.ts'
import type { MazeDistrict } from '../types.ts'
import { foeDifficulty } from './district.ts'

export interface FoePlacement {
  readonly id: string
  /**
   * The position in the room, from 0 to 1 in both directions. For a foe in a corridor, `u` is the position along the
   * corridor.
   */
  readonly u: number
  readonly v: number
}

/**
 * What a foe's health, damage, speed, sight and time between attacks are multiplied by. `aim` is added to the
 * chance that a soldier's shot hits.
 */
export interface FoeGrit {
  readonly health: number
  readonly harm: number
  readonly pace: number
  readonly sight: number
  readonly rate: number
  readonly aim: number
}

/** Returns the foes in a district's room. */
export function districtFoes({ hash, height, txCount = 1 }: MazeDistrict): FoePlacement[] {
  if (!hash || height < 3) return []
  const d = foeDifficulty(height)
  const chances = [
    ['one', 0.65 + 0.3 * d],
    ['two', 0.3 + 0.4 * d],
    ['three', 0.1 + 0.35 * d],
    ['four', 0.25 * d],
  ] as const
  const base = height === 3 ? 2 : chances.filter(([name, below]) => hashUnit(hash, `foes-2/${name}`) < below).length
  // A block with 8 transactions or more adds one foe, a block with 64 or more adds two.
  const crowd = txCount >= 64 ? 2 : txCount >= 8 ? 1 : 0
  return Array.from({ length: base + crowd }, (_, i) => ({
    id: `${height}:foe:${i}`,
    u: hashUnit(hash, `foes-1/${i}/u`),
    v: hashUnit(hash, `foes-1/${i}/v`),
  }))
}

/** Returns the foes in the corridor to the next room. */
export function corridorFoes({ hash, height }: MazeDistrict): FoePlacement[] {
  if (!hash || height < 4) return []
  const d = foeDifficulty(height)
  const draw = (name: string) => hashUnit(hash, `foes-2/way/${name}`)
  const count = Number(draw('one') < 0.25 + 0.45 * d) + Number(draw('two') < 0.3 * d)
  return Array.from({ length: count }, (_, i) => ({ id: `${height}:way:${i}`, u: 0.2 + 0.6 * draw(`${i}/u`), v: 0 }))
}

export function gritForHeight(height: number): FoeGrit {
  const d = foeDifficulty(height)
  return {
    health: 1 + 0.5 * d,
    harm: 1 + 0.4 * d,
    pace: 1 + 0.2 * d,
    sight: 1 + 0.3 * d,
    rate: 1 - 0.25 * d,
    aim: 0.1 * d,
  }
}

/** Whether a foe is a soldier, who carries a gun: about one in three, from height 8 on. */
export const isSoldierPlacement = ({ hash = '', height }: MazeDistrict, { id }: Pick<FoePlacement, 'id'>): boolean =>
  height >= 8 && hashUnit(hash, `soldiers-1/${id}`) < 1 / 3
