// What one troop can do in battle, by the era of the city it fights for.
import { type ByEra, clampEra } from '../rules/calendar.ts'
import type { TroopKind } from '../rules/troops.ts'

export interface TroopStats {
  hp: number
  armor: number
  /** Damage of one blow: `dmg` against a troop, `vsBuilding` against a building. */
  dmg: number
  vsBuilding: number
  /** In 256ths of a tile, measured to a building's wall or roughly to a troop's edge. */
  reach: number
  /** Tiles. */
  sight: number
  /** 256ths of a tile for each step of the battle. */
  speed: number
  /** Steps between two blows. */
  every: number
  about: string
}

const troop = (
  hp: number,
  armor: number,
  dmg: number,
  vsBuilding: number,
  reach: number,
  sight: number,
  speed: number,
  every: number,
  about: string,
): TroopStats => ({ hp, armor, dmg, vsBuilding, reach, sight, speed, every, about })

const TROOP_STATS: Readonly<Record<TroopKind, ByEra<TroopStats>>> = {
  // hp, armor, blow, against a building, reach, sight, speed, steps between blows
  militia: [
    troop(60, 1, 7, 5, 300, 7, 32, 10, 'rifle and bayonet'),
    troop(75, 1, 9, 6, 300, 7, 34, 10, 'rifle and bayonet'),
    troop(90, 2, 11, 7, 320, 8, 34, 10, 'rifles, and better armor'),
    troop(110, 3, 13, 8, 340, 9, 36, 9, 'rifles and body armor'),
  ],
  archer: [
    troop(38, 0, 5, 2, 1400, 8, 30, 14, 'from range'),
    troop(45, 0, 4, 2, 1500, 9, 32, 6, 'a hail of light shots, from range'),
    troop(55, 1, 14, 26, 1500, 9, 30, 20, 'slow to load, and hard on buildings and armor'),
    troop(60, 1, 26, 3, 2400, 13, 32, 22, 'one heavy shot, from far off'),
  ],
  brute: [
    troop(130, 2, 11, 24, 320, 6, 24, 16, 'slow, and breaks buildings'),
    troop(220, 4, 10, 30, 900, 7, 40, 12, 'fast and armored, and breaks buildings'),
    troop(420, 6, 18, 40, 1600, 9, 30, 18, 'heavy armor and a long gun'),
    troop(560, 8, 22, 48, 1800, 10, 34, 16, 'the heaviest armor and the longest gun'),
  ],
}

export const troopStats = (kind: TroopKind, era: unknown = 0): TroopStats => TROOP_STATS[kind][clampEra(era)]
