// A battle between the raiders' troops and a city's buildings and garrison, at ten steps a second. The same field,
// army, edge, seed, era and commands lead to the same battle on every device. So use only whole numbers, take random
// numbers only from `roll`, and go through lists in their own order.

import { type Generator, seededRandom } from '../sim/random.ts'
import { clampEra, type Era } from '../sim/rules/calendar.ts'
import type { TroopKind } from '../sim/rules/troops.ts'
import type { Army } from '../sim/state.ts'
import {
  type BattleBuilding,
  type BattleCommand,
  type BattleField,
  type BattleResult,
  type BattleUnit,
  DEFENDERS,
  type Edge,
  RAIDERS,
  type Shot,
} from './field.ts'
import {
  BATTLE_MAX_STEPS,
  distance,
  eraScaled,
  hitDamage,
  MAX_BATTLE_COMMANDS,
  TILE_MIDDLE,
  TILE_UNITS,
  UNIT_SPACING,
} from './measures.ts'
import { type AskedCommand, obey, readCommand } from './orders.ts'
import { Paths } from './paths.ts'
import { buildingOf, marching, muster, postGarrisons } from './placing.ts'
import { defenderTurn, raiderTurn, spreadOf, statsOf, toBuilding } from './turns.ts'

const SEED_MAX = 128
const EDGES: readonly unknown[] = ['n', 'e', 'w'] satisfies Edge[]
const isEdge = (edge: unknown): edge is Edge => EDGES.includes(edge)

/** `edge`, `seed` and `era` can be any value, because a filed raid is fought again with whatever it contains. */
export class RaidBattle {
  readonly plot: BattleField
  /** The troops that marched. */
  readonly army: Partial<Army>
  readonly edge: Edge
  readonly raiderEra: Era
  readonly defenderEra: Era
  readonly buildings: BattleBuilding[]
  readonly units: BattleUnit[] = []
  readonly paths: Paths
  readonly roll: Generator
  /** How many steps have been fought. */
  t = 0
  /** The shots and blows of the last step. */
  shots: Shot[] = []
  result: BattleResult | null = null
  /** All commands that were accepted, in the order in which they were given. */
  readonly log: BattleCommand[] = []
  /** Commands still to be carried out, the earliest first. */
  private readonly queue: BattleCommand[] = []

  constructor(
    plot: BattleField,
    army: Readonly<Partial<Record<TroopKind, unknown>>>,
    edge: unknown = 's',
    seed: unknown = '',
    era: unknown = 0,
  ) {
    this.plot = plot
    this.paths = new Paths(plot.w, plot.h)
    for (const [cell, ground] of plot.ground.entries())
      this.paths.setFree(cell % plot.w, Math.floor(cell / plot.w), ground === 0)
    this.raiderEra = clampEra(era)
    this.defenderEra = clampEra(plot.era)
    this.roll = seededRandom(`conquest-0/raid/${plot.parcel}/${String(seed).slice(0, SEED_MAX)}`)
    this.edge = isEdge(edge) ? edge : 's'
    this.army = marching(army)
    this.buildings = plot.buildings.map((site, at) => buildingOf(site, at + 1, this.defenderEra))
    for (const building of this.buildings) this.cover(building, true)
    postGarrisons(this)
    muster(this, plot)
  }

  seat(): BattleBuilding | undefined {
    return this.buildings.find(({ kind }) => kind === 'seat')
  }
  building(id: number): BattleBuilding | undefined {
    return this.buildings[id - 1]
  }
  unit(id: number): BattleUnit | undefined {
    return this.units[id - this.buildings.length - 1]
  }

  /**
   * Queues a command for its step `t`, or for the next step if `t` is over. Returns whether the command was accepted.
   */
  command(asked: AskedCommand): boolean {
    if (this.result || this.log.length >= MAX_BATTLE_COMMANDS) return false
    const command = readCommand(asked, this)
    if (!command) return false
    this.log.push(command)
    const after = this.queue.findLastIndex(({ t }) => t <= command.t)
    this.queue.splice(after + 1, 0, command)
    return true
  }

  step(): void {
    if (this.result) return
    this.shots = []
    for (let next = this.queue[0]; next && next.t <= this.t; next = this.queue[0]) {
      this.queue.shift()
      obey(this, next)
    }
    for (const unit of this.units) {
      if (unit.hp <= 0) continue
      if (unit.cd > 0) unit.cd--
      if (unit.team === RAIDERS) raiderTurn(this, unit)
      else defenderTurn(this, unit)
    }
    for (const building of this.buildings) if (building.shoots && building.hp > 0) this.fire(building, building.shoots)
    this.keepApart()
    this.letFall()
    this.t++
    this.end()
  }

  /** Notes a shot or a blow, for drawing only. */
  shoot(fx: number, fy: number, tx: number, ty: number, arrow: boolean): void {
    this.shots.push({ fx, fy, tx, ty, arrow, t: this.t })
  }

  /**
   * Blocks a building's tiles while it stands. When it has fallen, opens them again, except where the ground itself is
   * blocked.
   */
  private cover({ tx, ty, w, h }: BattleBuilding, isStanding: boolean): void {
    const { ground, w: width } = this.plot
    for (let y = ty; y < ty + h; y++)
      for (let x = tx; x < tx + w; x++) this.paths.setFree(x, y, !isStanding && ground[y * width + x] === 0)
  }

  private fire(building: BattleBuilding, { range, damage, every }: NonNullable<BattleBuilding['shoots']>): void {
    if (building.cd > 0) {
      building.cd--
      return
    }
    let target: BattleUnit | null = null
    let below = range * TILE_UNITS + 1
    for (const unit of this.units) {
      if (unit.team !== RAIDERS || unit.hp <= 0) continue
      const away = toBuilding(unit.x, unit.y, building)
      if (away >= below) continue
      below = away
      target = unit
    }
    if (!target) return
    const blow = eraScaled(damage, this.defenderEra) + spreadOf(this.roll())
    target.hp -= hitDamage(blow, statsOf(target).armor)
    building.cd = every
    const { tx, ty, w } = building
    this.shoot(tx * TILE_UNITS + w * TILE_MIDDLE, ty * TILE_UNITS + TILE_MIDDLE, target.x, target.y, true)
  }

  /** Pushes troops apart that stand too close together. */
  private keepApart(): void {
    const { units, paths } = this
    for (let i = 0; i < units.length; i++) {
      const one = units[i] as BattleUnit
      if (one.hp <= 0) continue
      for (let j = i + 1; j < units.length; j++) {
        const other = units[j] as BattleUnit
        const dx = other.x - one.x
        const dy = other.y - one.y
        if (other.hp <= 0 || Math.abs(dx) >= UNIT_SPACING || Math.abs(dy) >= UNIT_SPACING) continue
        const apart = distance(dx, dy)
        if (apart >= UNIT_SPACING) continue
        const push = Math.floor((UNIT_SPACING - apart) / 2)
        const x = apart === 0 ? (one.id % 2 ? push : -push) : Math.trunc((dx * push) / apart)
        const y = apart === 0 ? 0 : Math.trunc((dy * push) / apart)
        if (paths.isOpen(one.x - x, one.y - y)) {
          one.x -= x
          one.y -= y
        }
        if (paths.isOpen(other.x + x, other.y + y)) {
          other.x += x
          other.y += y
        }
      }
    }
  }

  private letFall(): void {
    for (const building of this.buildings) {
      if (building.hp > 0 || building.fallen >= 0) continue
      building.hp = 0
      building.fallen = this.t
      this.cover(building, false)
    }
  }

  private end(): void {
    const seatHp = Math.max(0, this.seat()?.hp ?? 0)
    const [raidersLeft, defendersLeft] = [RAIDERS, DEFENDERS].map(
      (team) => this.units.filter((unit) => unit.team === team && unit.hp > 0).length,
    ) as [number, number]
    if (seatHp > 0 && raidersLeft > 0 && this.t < BATTLE_MAX_STEPS) return
    const winner = seatHp > 0 ? 'defender' : 'raider'
    this.result = { winner, ticks: this.t, hash: this.hash(), seatHp, raidersLeft, defendersLeft }
  }

  /** A hash of the battle as it stands, in eight hex digits. */
  hash(): string {
    let hash = 2166136261
    const feed = (value: number) => {
      hash = Math.imul(hash ^ (value & 0xffff), 16777619)
      hash = Math.imul(hash ^ (value >>> 16), 16777619)
    }
    feed(this.t)
    for (const { id, x, y, hp } of this.units) for (const value of [id, x, y, Math.max(-1, hp)]) feed(value)
    for (const { id, hp } of this.buildings) for (const value of [id, Math.max(-1, hp)]) feed(value)
    return (hash >>> 0).toString(16).padStart(8, '0')
  }
}
