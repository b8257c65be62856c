// A battle as it is played: it moves on with the clock, turns taps into commands, and tells the map what to show.

import { DEFENDERS, type Edge, RAIDERS } from '../../army/field.ts'
import { BATTLE_STEPS_PER_SECOND, TILE_UNITS } from '../../army/measures.ts'
import { startRaidBattle } from '../../army/raid.ts'
import type { Picked } from '../../map/renderer.ts'
import type { RaidUnit, RaidView } from '../../map/troops/raid-layer.ts'
import { EMPTY_ARMY } from '../../sim/army/army.ts'
import { findBuilding, markDirty } from '../../sim/buildings.ts'
import type { CityPlot } from '../../sim/ground/plot.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import type { TroopKind } from '../../sim/rules/troops.ts'
import { encodeSnapshot, parseSnapshot } from '../../sim/saved/snapshot.ts'
import type { Army, CityState } from '../../sim/state.ts'

interface FightSetup {
  sim: CityState
  plot: CityPlot
  army: Army
  /** The raiders' era. */
  era: Era
  edge: Edge
  seed: string
}

/** Which troops a tap sends. */
export type Sent = TroopKind | 'all'

const STEP_MS = 1_000 / BATTLE_STEPS_PER_SECOND
const SHOT_MS = 250
const MARK_MS = 700
/** How many tiles a tap can be away from the defender that it means. */
const NEAR_TAP = 1.2
/**
 * How near the raiders have to be to the town hall, in tiles, for the view to move towards the hall. From about there,
 * the hall can shoot at them.
 */
const NEAR_SEAT = 9
/**
 * How much of the way to the town hall the view moves. On a phone, this still shows the raiders and what shoots at
 * them.
 */
const TOWARD_SEAT = 0.4

interface Mark {
  x: number
  y: number
  kind: 'attack' | 'amove' | 'move'
  at: number
}

const tiles = (units: number) => units / TILE_UNITS

export class Fight {
  /** A copy of the target: nothing that happens here reaches the city itself. */
  readonly city: CityState
  readonly battle: ReturnType<typeof startRaidBattle>['battle']
  /** The ids that the battle's buildings have in the city, in the order of `battle.buildings`. */
  readonly ids: readonly number[]
  readonly seatHp: number
  /** What the map draws, in the order of the battle's units. It is overwritten for each frame. */
  private readonly shown: RaidUnit[]
  /** Where the battle's units stood before the last step: x and y of each in turn. */
  private readonly before: Float64Array
  private shots: ReturnType<RaidView['shots']>[number][] = []
  private marks: Mark[] = []
  private readonly fallen = new Set<number>()
  private msSinceStep = 0
  private partOfStep = 1

  constructor({ sim, plot, army, era, edge, seed }: FightSetup) {
    this.city = parseSnapshot(plot, encodeSnapshot(sim))
    const { battle, ids } = startRaidBattle(this.city, edge, seed, army, era)
    this.battle = battle
    this.ids = ids
    this.seatHp = battle.seat()?.hp ?? 1
    this.before = new Float64Array(2 * battle.units.length)
    this.shown = battle.units.map((unit) => ({ ...unit, x: tiles(unit.x), y: tiles(unit.y) }))
    this.remember()
  }

  private remember(): void {
    for (const [at, { x, y }] of this.battle.units.entries()) {
      this.before[2 * at] = x
      this.before[2 * at + 1] = y
    }
  }

  private step(now: number): void {
    this.remember()
    this.battle.step()
    for (const { fx, fy, tx, ty, arrow } of this.battle.shots)
      this.shots.push({ fx: tiles(fx), fy: tiles(fy), tx: tiles(tx), ty: tiles(ty), arrow, at: now })
  }

  /** Lets this many milliseconds of the battle go by. `now` is the map's clock. */
  advance(ms: number, now: number): void {
    const { battle } = this
    this.msSinceStep += ms
    for (; this.msSinceStep >= STEP_MS && !battle.result; this.msSinceStep -= STEP_MS) this.step(now)
    this.partOfStep = battle.result ? 1 : this.msSinceStep / STEP_MS
    if (now - (this.shots[0]?.at ?? now) > SHOT_MS) this.shots = this.shots.filter(({ at }) => now - at <= SHOT_MS)
    if (now - (this.marks[0]?.at ?? now) > MARK_MS) this.marks = this.marks.filter(({ at }) => now - at <= MARK_MS)
  }

  /** Runs this many steps at once, or until the battle ends. For scripts. */
  run(steps: number): void {
    for (let left = steps; left > 0 && !this.battle.result; left--) this.step(performance.now())
    this.partOfStep = 1
  }

  /** Turns the buildings that have fallen since the last call into rubble; returns whether there were any. */
  tearDown(): boolean {
    const { city, ids } = this
    const before = this.fallen.size
    for (const { id, fallen } of this.battle.buildings) {
      if (fallen < 0 || this.fallen.has(id)) continue
      this.fallen.add(id)
      const building = findBuilding(city, ids[id - 1] ?? 0)
      if (!building) continue
      building.state = 'rubble'
      markDirty(city, building.x, building.y, building.w, building.h)
    }
    return this.fallen.size > before
  }

  /**
   * Sends troops to where the player tapped. They attack what stands there. If nothing does, they go there and, with
   * `past`, don't stop to fight on the way.
   */
  send(tap: Picked, sent: Sent, past: boolean, now: number): void {
    const { battle } = this
    const ids = battle.units.flatMap(({ id, team, hp, kind }) =>
      team === RAIDERS && hp > 0 && (sent === 'all' || sent === kind) ? id : [],
    )
    if (ids.length === 0 || battle.result) return
    const x = tap.x + 0.5
    const y = tap.y + 0.5
    const target = this.defenderAt(x, y)
    const at = this.ids.indexOf(tap.building?.id ?? -1)
    const building = target ? undefined : battle.buildings[at]
    if (target) this.order({ ids, k: 'attack', target }, { x, y, kind: 'attack', at: now })
    else if (building && building.hp > 0) {
      const { id, tx, ty, w, h } = building
      this.order({ ids, k: 'attack', target: id }, { x: tx + w / 2, y: ty + h / 2, kind: 'attack', at: now })
    } else {
      const kind = past ? 'move' : 'amove'
      const place = { x: Math.round(x * TILE_UNITS), y: Math.round(y * TILE_UNITS) }
      this.order({ ids, k: kind, ...place }, { x, y, kind, at: now })
    }
  }

  private order(command: Parameters<Fight['battle']['command']>[0], mark: Mark): void {
    if (this.battle.command({ t: this.battle.t, ...command })) this.marks.push(mark)
  }

  /** The id of the defender that a tap means; 0 for none. */
  private defenderAt(x: number, y: number): number {
    let nearest = NEAR_TAP
    let id = 0
    for (const unit of this.battle.units) {
      if (unit.team !== DEFENDERS || unit.hp <= 0) continue
      const away = Math.hypot(tiles(unit.x) - x, tiles(unit.y) - y)
      if (away < nearest) [nearest, id] = [away, unit.id]
    }
    return id
  }

  figures(): FightFigures {
    const { t, units, result } = this.battle
    const raiders = { ...EMPTY_ARMY }
    let defenders = 0
    for (const { team, hp, kind } of units) {
      if (hp <= 0) continue
      if (team === RAIDERS) raiders[kind]++
      else defenders++
    }
    const seat = Math.max(0, this.battle.seat()?.hp ?? 0)
    return { t, raiders, defenders, seat: Math.round((100 * seat) / Math.max(1, this.seatHp)), isOver: result !== null }
  }

  /**
   * The middle of the fight, in tiles: where most of the raiders are, but a little closer to the town hall if that is
   * near. Null if no raider stands.
   */
  middle(): { x: number; y: number } | null {
    const standing = this.battle.units.filter(({ team, hp }) => team === RAIDERS && hp > 0)
    // If the raiders are in two groups, the median lies within the larger one. The average would lie between the
    // groups, where there is nothing to see.
    const median = (field: 'x' | 'y') =>
      tiles(standing.map((unit) => unit[field]).sort((a, b) => a - b)[standing.length >> 1] ?? 0)
    if (standing.length === 0) return null
    const troops = { x: median('x'), y: median('y') }
    const seat = this.battle.seat()
    if (!seat) return troops
    const dx = seat.tx + seat.w / 2 - troops.x
    const dy = seat.ty + seat.h / 2 - troops.y
    if (Math.hypot(dx, dy) > NEAR_SEAT) return troops
    return { x: troops.x + TOWARD_SEAT * dx, y: troops.y + TOWARD_SEAT * dy }
  }

  readonly view: RaidView = {
    t: () => this.battle.t,
    units: () => {
      const { before, shown, partOfStep } = this
      for (const [at, unit] of this.battle.units.entries()) {
        const figure = shown[at]
        if (!figure) continue
        const x = before[2 * at] ?? unit.x
        const y = before[2 * at + 1] ?? unit.y
        figure.x = tiles(x + (unit.x - x) * partOfStep)
        figure.y = tiles(y + (unit.y - y) * partOfStep)
        figure.face = unit.face
        figure.moving = unit.moving
        figure.swung = unit.swung
        figure.hp = unit.hp
      }
      return shown
    },
    shots: () => this.shots,
    marks: () => this.marks,
  }
}

export interface FightFigures {
  /** How many steps have been fought. */
  t: number
  raiders: Army
  defenders: number
  /** What is left of the town hall, in percent. */
  seat: number
  isOver: boolean
}
