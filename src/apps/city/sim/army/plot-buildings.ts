// The four kinds of buildings in a battle, and what is usual for each. A raid replaces most of this with the defender's
// own.
import type { Army } from '../state.ts'

export type PlotBuildingKind = 'seat' | 'hall' | 'monument' | 'warehouse'

interface PlotBuilding {
  w: number
  h: number
  hp: number
  armor: number
  /** `range` is in tiles, `every` is in steps between two shots. Null if the building does not shoot. */
  shoots: { range: number; damage: number; every: number } | null
  garrison: Army | null
}

export const PLOT_BUILDINGS: Readonly<Record<PlotBuildingKind, PlotBuilding>> = {
  seat: {
    w: 4,
    h: 4,
    hp: 2_400,
    armor: 3,
    shoots: { range: 7, damage: 7, every: 12 },
    garrison: { militia: 2, archer: 2, brute: 0 },
  },
  hall: {
    w: 3,
    h: 3,
    hp: 1_400,
    armor: 2,
    shoots: { range: 5, damage: 5, every: 15 },
    garrison: { militia: 3, archer: 0, brute: 1 },
  },
  monument: { w: 2, h: 2, hp: 1_600, armor: 4, shoots: null, garrison: null },
  warehouse: { w: 3, h: 3, hp: 900, armor: 2, shoots: null, garrison: null },
}
