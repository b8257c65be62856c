// A raid between two cities: turns the defender's city into a battle field, and the fought battle into a record to
// file.
import { cleanArmy, copyArmy, EMPTY_ARMY } from '../sim/army/army.ts'
import { PLOT_BUILDINGS, type PlotBuildingKind } from '../sim/army/plot-buildings.ts'
import type { Era } from '../sim/rules/calendar.ts'
import { CIVIC_BY_KIND } from '../sim/rules/civic.ts'
import { CITY_H, CITY_W, TERRAIN_OPEN } from '../sim/rules/map.ts'
import { TROOP_KINDS } from '../sim/rules/troops.ts'
import type { Army, CityBuilding, CityState } from '../sim/state.ts'
import { RaidBattle } from './battle.ts'
import { type BattleField, type BattleSite, type BattleUnit, DEFENDERS, type Edge, RAIDERS } from './field.ts'
import { encodeRaidCommands, type RaidLogEntry } from './orders.ts'

type BuildingClass = 'home' | 'works' | 'civic' | 'base'
/**
 * Hit points for each tile of a building in the first era. Unfinished ones have half as many, landmarks 1.5 times as
 * many.
 */
const BUILDING_HP: Readonly<Record<BuildingClass, number>> = { home: 120, works: 150, civic: 220, base: 360 }
const BUILDING_ARMOR: Readonly<Record<BuildingClass, number>> = { home: 1, works: 1, civic: 2, base: 3 }
const LEAST_HP = 60
const TOWER_FIRE: ReadonlyMap<string, NonNullable<BattleSite['shoots']>> = new Map([
  ['police', { range: 6, damage: 4, every: 15 }],
  ['base', { range: 7, damage: 6, every: 12 }],
])
const LAST_HOMES = 3
const SEAT_RINGS = 6
/**
 * At most this many citizens help to defend the town hall. In the first era, every `HELPERS` of them add one hit point.
 */
const MOST_HELPERS = 50_000
const HELPERS = 10
/** Raiders who win take a tenth of the defender's money. */
const LOOT_SHARE = 10

const LABELS: ReadonlyMap<string, PlotBuildingKind> = new Map([
  ['seat', 'seat'],
  ['base', 'hall'],
  ['statue', 'monument'],
])
const battleKind = (kind: string): PlotBuildingKind => LABELS.get(kind) ?? 'warehouse'

function buildingClass(kind: string, zone: number): BuildingClass {
  if (kind === 'base') return 'base'
  if (zone > 0) return zone <= LAST_HOMES ? 'home' : 'works'
  return 'civic'
}

function seatSite({ id, x, y, w, h }: CityBuilding, { army, stats }: CityState): BattleSite {
  const usual = PLOT_BUILDINGS.seat
  const guard = usual.garrison ?? EMPTY_ARMY
  const garrison = cleanArmy(army)
  for (const kind of TROOP_KINDS) garrison[kind] += guard[kind]
  const hp = usual.hp + Math.floor(Math.min(stats.pop, MOST_HELPERS) / HELPERS)
  return { id, kind: 'seat', x, y, w, h, hp, garrison, ring: SEAT_RINGS }
}

function siteOf({ id, kind, x, y, w, h, z, state }: CityBuilding): BattleSite {
  const type = buildingClass(kind, z)
  const halves = state === 'up' ? 1 : 2
  const hp = Math.max(LEAST_HP, Math.floor((BUILDING_HP[type] * w * h * halves) / 2))
  const isLandmark = CIVIC_BY_KIND.get(kind)?.group === 'landmark'
  return {
    id,
    kind: battleKind(kind),
    x,
    y,
    w,
    h,
    hp: isLandmark ? Math.floor((hp * 3) / 2) : hp,
    armor: BUILDING_ARMOR[type],
    shoots: (state === 'ok' && TOWER_FIRE.get(kind)) || null,
    garrison: null,
  }
}

/** The open tiles along an edge. */
function entriesOf({ terrain, bld }: CityState, length: number, cellAt: (along: number) => number): number[] {
  return Array.from({ length }, (_, along) => along).filter((along) => {
    const cell = cellAt(along)
    return terrain[cell] === TERRAIN_OPEN && bld[cell] === 0
  })
}

/** Turns a city into a battle field. `ids` holds the city's own ids of the field's buildings, in the same order. */
export function battleFieldOfCity(city: CityState): { plot: BattleField; ids: number[] } {
  const standing = city.buildings.filter(({ state }) => state !== 'rubble')
  const seat = standing.find(({ kind }) => kind === 'seat')
  const others = standing.filter((one) => one !== seat).map(siteOf)
  const buildings = seat ? [seatSite(seat, city), ...others] : others
  const entries: Record<Edge, number[]> = {
    n: entriesOf(city, CITY_W, (x) => x),
    s: entriesOf(city, CITY_W, (x) => (CITY_H - 1) * CITY_W + x),
    w: entriesOf(city, CITY_H, (y) => y * CITY_W),
    e: entriesOf(city, CITY_H, (y) => y * CITY_W + CITY_W - 1),
  }
  const { parcel, terrain, era } = city
  const plot = { parcel, w: CITY_W, h: CITY_H, ground: terrain.slice(), buildings, entries, era }
  return { plot, ids: buildings.map(({ id }) => id) }
}

/**
 * Sets up the battle of a raid. `edge`, `seed`, `army` and `era` can be any value, because a filed raid is fought again
 * with whatever it contains.
 */
export function startRaidBattle(defender: CityState, edge: unknown, seed: unknown, army: unknown, era: unknown) {
  const { plot, ids } = battleFieldOfCity(defender)
  return { battle: new RaidBattle(plot, cleanArmy(army), edge, seed, era), plot, ids }
}

export const raidLoot = (winner: unknown, funds: number): number =>
  winner === 'raider' ? Math.floor(Math.max(0, funds) / LOOT_SHARE) : 0

function countUnits(units: readonly BattleUnit[], isCounted: (unit: BattleUnit) => boolean): Army {
  const counts = { ...EMPTY_ARMY }
  for (const unit of units) if (isCounted(unit)) counts[unit.kind]++
  return counts
}

/**
 * The troops that each side lost. The town hall's own guard fights together with the city's army and shares its losses:
 * if half of all defending archers fell, the army loses half of its archers.
 */
export function raidLosses(
  { units, army }: Pick<RaidBattle, 'units' | 'army'>,
  defenders: Army,
): { raiders: Army; defenders: Army } {
  const home = countUnits(units, ({ team, hp }) => team === RAIDERS && hp > 0)
  const posted = countUnits(units, ({ team }) => team === DEFENDERS)
  const held = countUnits(units, ({ team, hp }) => team === DEFENDERS && hp > 0)
  const lost = { raiders: { ...EMPTY_ARMY }, defenders: { ...EMPTY_ARMY } }
  for (const kind of TROOP_KINDS) {
    lost.raiders[kind] = Math.max(0, (army[kind] ?? 0) - home[kind])
    const fallen = (posted[kind] - held[kind]) * defenders[kind]
    lost.defenders[kind] = posted[kind] ? Math.min(defenders[kind], Math.floor(fallen / posted[kind])) : 0
  }
  return lost
}

/** A fought raid as it is filed. */
export interface RaidBody {
  era: Era
  army: Army
  commands: RaidLogEntry[]
  result: {
    winner: 'raider' | 'defender'
    ticks: number
    hash: string
    /** The step at which the raiders turned back; left out if they fought to the end. */
    calledOff?: number
  }
  loot: number
  lost: { raiders: Army; defenders: Army }
}

export function foughtRaid(battle: RaidBattle, army: Army, era: Era, defender: CityState): RaidBody {
  const { result, t } = battle
  const { winner, ticks, hash } = result ?? { winner: 'defender', ticks: t, hash: battle.hash() }
  return {
    era,
    army: copyArmy(army),
    commands: encodeRaidCommands(battle.log),
    result: { winner, ticks, hash, ...(!result && { calledOff: t }) },
    loot: raidLoot(winner, defender.funds),
    lost: raidLosses(battle, cleanArmy(defender.army)),
  }
}
