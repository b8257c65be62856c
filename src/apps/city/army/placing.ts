// Who stands where when a battle begins.
import { PLOT_BUILDINGS } from '../sim/army/plot-buildings.ts'
import { troopStats } from '../sim/army/troop-stats.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { TROOP_KINDS, type TroopKind } from '../sim/rules/troops.ts'
import type { Army } from '../sim/state.ts'
import type { RaidBattle } from './battle.ts'
import {
  type BattleBuilding,
  type BattleField,
  type BattleSite,
  type BattleUnit,
  DEFENDERS,
  type Edge,
  RAIDERS,
} from './field.ts'
import { eraScaled, MAX_RAIDERS, middleOf, wholeOf } from './measures.ts'
import type { Paths } from './paths.ts'

const RINGS = 3
/** How far from the map's edge the raiders can gather, in tiles. */
const GATHERING_DEPTH = 9
/** Where troops stand when several have to share a tile, measured from its middle. */
const BESIDE = [
  [0, 0],
  [-64, -64],
  [64, 64],
  [64, -64],
  [-64, 64],
] as const
const FACES: Readonly<Record<Edge, number>> = { s: 2, n: 0, w: 3, e: 1 }

/** The troops of an army that take part in a raid: at most 200, taken in the order of `TROOP_KINDS`. */
export function marching(army: Readonly<Partial<Record<TroopKind, unknown>>>): Partial<Army> {
  const counts: Partial<Army> = {}
  let left = MAX_RAIDERS
  for (const kind of TROOP_KINDS) {
    const count = Math.max(0, Math.min(left, wholeOf(army[kind])))
    left -= count
    if (count > 0) counts[kind] = count
  }
  return counts
}

export function buildingOf(site: BattleSite, id: number, era: Era): BattleBuilding {
  const usual = PLOT_BUILDINGS[site.kind]
  return {
    id,
    kind: site.kind,
    tx: site.x,
    ty: site.y,
    w: site.w ?? usual.w,
    h: site.h ?? usual.h,
    hp: eraScaled(site.hp ?? usual.hp, era),
    cd: 0,
    fallen: -1,
    armor: site.armor ?? usual.armor,
    // Null means that the building has none; undefined, that it has what is usual for its kind.
    shoots: site.shoots === undefined ? usual.shoots : site.shoots,
    garrison: site.garrison === undefined ? usual.garrison : site.garrison,
    ring: site.ring ?? RINGS,
  }
}

type Spot = readonly [x: number, y: number]

/** The free tiles around a building, the innermost ring first. */
function spotsAround({ tx, ty, w, h, ring }: BattleBuilding, paths: Paths): Spot[] {
  const spots: Spot[] = []
  for (let s = 1; s <= ring; s++)
    for (let y = ty - s; y < ty + h + s; y++)
      for (let x = tx - s; x < tx + w + s; x++) {
        const isBorder = y === ty - s || y === ty + h + s - 1 || x === tx - s || x === tx + w + s - 1
        if (isBorder && paths.isFree(x, y)) spots.push([x, y])
      }
  return spots
}

type Place = Pick<BattleUnit, 'team' | 'kind' | 'era' | 'x' | 'y' | 'home' | 'face'>

function addUnit(battle: RaidBattle, { team, kind, era, x, y, home, face }: Place): void {
  const { hp } = troopStats(kind, era)
  const id = battle.buildings.length + battle.units.length + 1
  // List all fields here, so that every unit has them in the same order. That keeps thousands of steps fast.
  const fields = {
    id,
    team,
    kind,
    era,
    x,
    y,
    hp,
    cd: 0,
    order: null,
    target: 0,
    home,
    face,
    swung: -100,
    moving: false,
  }
  battle.units.push(fields)
}

/** Places each garrison around its building, as far as there is room. */
export function postGarrisons(battle: RaidBattle): void {
  for (const building of battle.buildings) {
    const { garrison } = building
    if (!garrison) continue
    const spots = spotsAround(building, battle.paths).values()
    for (const kind of TROOP_KINDS)
      for (let n = 0; n < garrison[kind]; n++) {
        const { value } = spots.next()
        if (!value) break
        const home = { x: middleOf(value[0]), y: middleOf(value[1]) }
        addUnit(battle, { ...home, home, kind, team: DEFENDERS, era: battle.defenderEra, face: 0 })
      }
  }
}

const MARCHING_ORDER = ['brute', 'militia', 'archer'] as const

/** Lines the raiders up at their edge of the map, the heaviest troops in front. */
export function muster(battle: RaidBattle, { entries }: Pick<BattleField, 'entries'>): void {
  const { army, edge, paths } = battle
  const troops = MARCHING_ORDER.flatMap((kind) => Array<TroopKind>(army[kind] ?? 0).fill(kind))
  if (troops.length === 0) return
  const spots = gatheringSpots(edge, entries[edge], paths, troops.length)
  for (const [at, kind] of troops.entries()) {
    const [x, y] = spots[at % spots.length] ?? [0, 0]
    const [dx, dy] = BESIDE[Math.floor(at / spots.length) % BESIDE.length] ?? [0, 0]
    const place = { x: middleOf(x) + dx, y: middleOf(y) + dy, home: null, face: FACES[edge] }
    addUnit(battle, { ...place, kind, team: RAIDERS, era: battle.raiderEra })
  }
}

function gatheringSpots(edge: Edge, entries: readonly number[], paths: Paths, most: number): Spot[] {
  const { w, h } = paths
  const runsAcross = edge === 'n' || edge === 's'
  const middle = Math.floor((runsAcross ? w : h) / 2)
  const [from = middle] = entries.toSorted((a, b) => Math.abs(a - middle) - Math.abs(b - middle) || a - b)
  const alongOf = ([x, y]: Spot) => (runsAcross ? x : y)
  const depthOf = ([x, y]: Spot) => ({ s: h - 1 - y, n: y, w: x, e: w - 1 - x })[edge]
  const start: Spot = ({ s: [from, h - 1], n: [from, 0], w: [0, from], e: [w - 1, from] } as const)[edge]

  const seen = new Set([start[1] * w + start[0]])
  const queue = [start]
  const spots: Spot[] = []
  for (const spot of queue) {
    const [x, y] = spot
    if (paths.isFree(x, y)) spots.push(spot)
    if (spots.length === most) break
    for (const next of [
      [x, y - 1],
      [x + 1, y],
      [x, y + 1],
      [x - 1, y],
    ] satisfies Spot[]) {
      const cell = next[1] * w + next[0]
      if (seen.has(cell) || !paths.isFree(...next) || depthOf(next) > GATHERING_DEPTH) continue
      seen.add(cell)
      queue.push(next)
    }
  }
  if (spots.length === 0) return [start]
  return spots.sort(
    (one, other) =>
      depthOf(other) - depthOf(one) ||
      Math.abs(alongOf(one) - from) - Math.abs(alongOf(other) - from) ||
      alongOf(one) - alongOf(other),
  )
}
