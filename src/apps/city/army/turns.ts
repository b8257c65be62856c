// What each troop does in a step. Raiders follow their orders; without any, they fight the defenders in sight and
// attack the town hall. Defenders guard their posts.
import { type TroopStats, troopStats } from '../sim/army/troop-stats.ts'
import type { RaidBattle } from './battle.ts'
import { type BattleBuilding, type BattleUnit, DEFENDERS, RAIDERS, type UnitOrder } from './field.ts'
import { BATTLE_FAR, distance, hitDamage, middleOf, TILE_MIDDLE, TILE_UNITS, tileOf, UNIT_SPACING } from './measures.ts'

/** Troops this near to a place have arrived. */
const ARRIVED = 48
/** Raiders with the order to attack a building fight any defender this near before they go on. */
const SEAT_GUARD_SCAN = 768
/**
 * Defenders attack a raider this near to them or to their post, unless the raider is further than GUARD_LEASH from the
 * post.
 */
const GUARD_REACH = 2_560
const GUARD_LEASH = 4_096
const AT_POST = 128
/** Defenders this near to a standing monument strike harder. */
const MONUMENT_AURA = 1_536
const MONUMENT_BONUS = 2
/** Troops with a longer reach than this are drawn shooting; all others are drawn striking. */
const ARM_LENGTH = 600

export const statsOf = ({ kind, era }: BattleUnit): TroopStats => troopStats(kind, era)

/** The part of the damage that is left to chance: -1, 0 or 1. `draw` is a random whole number. */
export const spreadOf = (draw: number): number => (draw % 3) - 1

const outside = (at: number, from: number, to: number) => (at < from ? from - at : at > to ? at - to : 0)

/** The distance from a point to a building's nearest wall. */
export const toBuilding = (x: number, y: number, { tx, ty, w, h }: BattleBuilding): number =>
  distance(outside(x, tx * TILE_UNITS, (tx + w) * TILE_UNITS), outside(y, ty * TILE_UNITS, (ty + h) * TILE_UNITS))

/** The nearest standing troop of a team within a distance; null when there is none. */
function nearest(battle: RaidBattle, { x, y }: BattleUnit, team: number, within: number): BattleUnit | null {
  let found: BattleUnit | null = null
  let below = within + 1
  for (const other of battle.units) {
    if (other.team !== team || other.hp <= 0) continue
    const dx = other.x - x
    const dy = other.y - y
    if (dx * dx + dy * dy >= below * below) continue
    below = distance(dx, dy)
    found = other
  }
  return found
}

export function raiderTurn(battle: RaidBattle, unit: BattleUnit): void {
  const { order } = unit
  if (order?.k === 'move') follow(battle, unit, order)
  else if (order?.k !== 'attack' || !attack(battle, unit, order.target)) fightOn(battle, unit)
}

/**
 * Fights the nearest defender in sight. If there is none, follows an "amove" order to its place; without such an order,
 * attacks the town hall.
 */
function fightOn(battle: RaidBattle, unit: BattleUnit): void {
  const foe = nearest(battle, unit, DEFENDERS, statsOf(unit).sight * TILE_UNITS)
  if (foe) unit.target = foe.id
  else if (!isStanding(battle.building(unit.target))) {
    const seat = battle.seat()
    unit.target = unit.order?.k !== 'amove' && seat && isStanding(seat) ? seat.id : 0
  }
  if (unit.target !== 0) engage(battle, unit, unit.target)
  else if (unit.order?.k === 'amove') follow(battle, unit, unit.order)
  else unit.moving = false
}

const isStanding = (one: { hp: number } | undefined): boolean => one !== undefined && one.hp > 0

/** Goes to the order's place, and ends the order on arrival. */
function follow(battle: RaidBattle, unit: BattleUnit, { x, y }: UnitOrder): void {
  if (distance(x - unit.x, y - unit.y) > Math.max(statsOf(unit).speed, ARRIVED)) goTo(battle, unit, x, y)
  else {
    unit.order = null
    unit.moving = false
  }
}

/**
 * Attacks the order's target. If that is a building, any defender close by comes first. If the target is not a standing
 * building or defender, ends the order and returns false.
 */
function attack(battle: RaidBattle, unit: BattleUnit, id: number): boolean {
  const building = battle.building(id)
  const troop = battle.unit(id)
  if (!isStanding(building ?? troop) || troop?.team === RAIDERS) {
    unit.order = null
    unit.target = 0
    return false
  }
  const guard = building && nearest(battle, unit, DEFENDERS, SEAT_GUARD_SCAN)
  engage(battle, unit, guard ? guard.id : id)
  return true
}

export function defenderTurn(battle: RaidBattle, unit: BattleUnit): void {
  const home = unit.home ?? unit
  const before = battle.unit(unit.target)
  const isKept = before && before.hp > 0 && distance(before.x - home.x, before.y - home.y) <= GUARD_LEASH
  unit.target = isKept ? before.id : raiderToMeet(battle, unit, home)
  if (unit.target !== 0) engage(battle, unit, unit.target)
  else if (distance(home.x - unit.x, home.y - unit.y) > AT_POST) goTo(battle, unit, home.x, home.y)
  else unit.moving = false
}

/** The id of the raider nearest to the defender or to its post; 0 if none is near enough. */
function raiderToMeet({ units }: RaidBattle, unit: BattleUnit, home: { x: number; y: number }): number {
  let found = 0
  let below = GUARD_REACH + 1
  for (const raider of units) {
    if (raider.team !== RAIDERS || raider.hp <= 0) continue
    const fromPost = distance(raider.x - home.x, raider.y - home.y)
    if (fromPost > GUARD_LEASH) continue
    const near = Math.min(fromPost, distance(raider.x - unit.x, raider.y - unit.y))
    if (near >= below) continue
    below = near
    found = raider.id
  }
  return found
}

function engage(battle: RaidBattle, unit: BattleUnit, id: number): void {
  const troop = battle.unit(id)
  const building = battle.building(id)
  if (troop) engageTroop(battle, unit, troop)
  else if (building) engageBuilding(battle, unit, building)
}

function engageTroop(battle: RaidBattle, unit: BattleUnit, foe: BattleUnit): void {
  const { dmg, reach } = statsOf(unit)
  if (distance(foe.x - unit.x, foe.y - unit.y) - UNIT_SPACING > reach) goTo(battle, unit, foe.x, foe.y)
  else if (isReady(battle, unit, foe.x, foe.y)) {
    foe.hp -= hitDamage(dmg + bonusOf(battle, unit) + spreadOf(battle.roll()), statsOf(foe).armor)
    battle.shoot(unit.x, unit.y, foe.x, foe.y, reach > ARM_LENGTH)
  }
}

function engageBuilding(battle: RaidBattle, unit: BattleUnit, building: BattleBuilding): void {
  const { vsBuilding, reach } = statsOf(unit)
  const { id, tx, ty, w, h } = building
  const x = tx * TILE_UNITS + w * TILE_MIDDLE
  const y = ty * TILE_UNITS + h * TILE_MIDDLE
  if (toBuilding(unit.x, unit.y, building) > reach)
    stepToward(battle, unit, battle.paths.toBuilding(id, tx, ty, w, h), x, y)
  else if (isReady(battle, unit, x, y)) {
    building.hp -= hitDamage(vsBuilding + spreadOf(battle.roll()), building.armor)
    battle.shoot(unit.x, unit.y, x, y, reach > ARM_LENGTH)
  }
}

/** Stops the troop, and turns it towards a target in reach. Returns whether the troop strikes now. */
function isReady(battle: RaidBattle, unit: BattleUnit, x: number, y: number): boolean {
  unit.moving = false
  turnTo(unit, x - unit.x, y - unit.y)
  if (unit.cd > 0) return false
  unit.cd = statsOf(unit).every
  unit.swung = battle.t
  return true
}

function bonusOf({ buildings }: RaidBattle, { team, x, y }: BattleUnit): number {
  if (team !== DEFENDERS) return 0
  for (const one of buildings)
    if (one.kind === 'monument' && one.hp > 0 && toBuilding(x, y, one) <= MONUMENT_AURA) return MONUMENT_BONUS
  return 0
}

function turnTo(unit: BattleUnit, dx: number, dy: number): void {
  unit.face = Math.abs(dx) > Math.abs(dy) ? (dx > 0 ? 3 : 1) : dy > 0 ? 0 : 2
}

function goTo(battle: RaidBattle, unit: BattleUnit, x: number, y: number): void {
  const { paths } = battle
  if (paths.isClearLine(unit.x, unit.y, x, y)) walk(battle, unit, x, y)
  else stepToward(battle, unit, paths.toCell(tileOf(x), tileOf(y)), x, y)
}

/**
 * Walks towards the neighbouring tile from which the way to the goal is shortest. Walks straight towards (x, y) if that
 * point is on the troop's own tile or on that neighbour, or if no way leads there.
 */
function stepToward(battle: RaidBattle, unit: BattleUnit, costs: Int32Array, x: number, y: number): void {
  const { paths } = battle
  const tx = tileOf(unit.x)
  const ty = tileOf(unit.y)
  let lowest = paths.costAt(costs, tx, ty)
  const isLost = lowest === 0 || lowest >= BATTLE_FAR
  let toX = tx
  let toY = ty
  for (let dy = -1; dy <= 1 && !isLost; dy++)
    for (let dx = -1; dx <= 1; dx++) {
      const cost = paths.costAt(costs, tx + dx, ty + dy)
      if (cost >= lowest || paths.cutsCorner(tx, ty, dx, dy)) continue
      lowest = cost
      toX = tx + dx
      toY = ty + dy
    }
  const isThere = lowest === 0 && tileOf(x) === toX && tileOf(y) === toY
  if (isLost || isThere) walk(battle, unit, x, y)
  else walk(battle, unit, middleOf(toX), middleOf(toY))
}

/** Takes one step straight towards a point, or along the wall if a wall is in the way. */
function walk({ paths }: RaidBattle, unit: BattleUnit, toX: number, toY: number): void {
  const dx = toX - unit.x
  const dy = toY - unit.y
  const way = distance(dx, dy)
  unit.moving = way > 0
  if (way === 0) return
  const step = Math.min(statsOf(unit).speed, way)
  const x = Math.trunc(unit.x + (dx * step) / way)
  const y = Math.trunc(unit.y + (dy * step) / way)
  if (paths.isOpen(x, y)) {
    unit.x = x
    unit.y = y
  } else if (x !== unit.x && paths.isOpen(x, unit.y)) unit.x = x
  else if (y !== unit.y && paths.isOpen(unit.x, y)) unit.y = y
  turnTo(unit, dx, dy)
}
