// The company on the casino's floors: it keeps to the tiles, sits down, and plays.

import { FACINGS, lookOfPerson } from '#apps/casino/floor/company.ts'
import { findPath, isSameTile, standingTile, type Tile, tileAfterRide, walkGrid } from '#apps/casino/floor/map.ts'
import { type FloorThing, floorByNumber } from '#apps/casino/floor/records.ts'
import { now } from '#common/clock.ts'
import type { Draw } from '#common/seeded.ts'
import type { WorldPose } from '#games/rooms/people.ts'
import { Company, type Walker } from './company.ts'
import type { Member } from './members.ts'

const PLAYERS_LOOK = 0
const LOOKS = 6
/** Tiles a second. */
const SPEED = 3.5

/** Where somebody is going, and until when they stay there; null while they are on their way. */
interface Way {
  path: readonly Tile[]
  thing: FloorThing
  until: number | null
}

const poseAt = ([x, y]: Tile, yaw: number, anim: string): WorldPose => ({ x: x + 0.5, y: 0, z: y + 0.75, yaw, anim })
const tileOf = ({ x, z }: WorldPose): Tile => [Math.floor(x), Math.floor(z - 0.125)]

export class CasinoCompany extends Company {
  protected override readonly lines = [
    'One more coin!',
    'Dealer shows ten.',
    'Is that seat free?',
    'Same again, please.',
    'So close!',
  ]
  private readonly floor = floorByNumber(Number(this.room.name.replace('casino-', '')))
  private readonly grid = walkGrid(this.floor)
  private readonly places = this.floor.things.filter(
    ({ use, spot, sitter, kind }) => use && spot && sitter === undefined && !['elevator', 'doors'].includes(kind),
  )
  private readonly ways = new WeakMap<Member, Way>()

  /**
   * Finds an id whose shirt is not red, since the player's own is. It also differs from the shirts of everybody there,
   * until there are no more colours.
   */
  protected override idOf(name: string): string {
    const id = super.idOf(name)
    const worn = new Set([...this.room.members.values()].map(lookOfPerson))
    const look = lookOfPerson({ id, number: null })
    return look === PLAYERS_LOOK || (worn.has(look) && worn.size < LOOKS - 1) ? this.idOf(`${name}'`) : id
  }

  protected override start(_guest: Member, next: Draw): WorldPose {
    return poseAt(tileAfterRide(this.floor, this.grid, next()), 0, 'stand')
  }

  protected override fight(): void {}

  /** What somebody does at the place that they went to. */
  protected use(_walker: Walker, _thing: FloorThing): void {}
  /** Called when somebody is about to go elsewhere. */
  protected rise(_member: Member): void {}

  protected override walk(walker: Walker, _: Member | undefined, seconds: number): void {
    const { member, next } = walker
    const { pose } = member
    if (!pose) return
    const way = this.ways.get(member)
    if (way?.until === null) this.go(member, pose, way, next, SPEED * seconds)
    else if (way && now() <= (way.until ?? 0)) this.use(walker, way.thing)
    else {
      this.rise(member)
      this.choose(member, pose, next)
    }
  }

  private isTaken(member: Member, tile: Tile): boolean {
    return this.room.others(member).some((other) => other.pose && isSameTile(tileOf(other.pose), tile))
  }

  /** Sends somebody to another free place, wherever it is. */
  private choose(member: Member, pose: WorldPose, next: Draw): void {
    const isTaken = (tile: Tile) => this.isTaken(member, tile)
    const free = this.places.filter(({ use, spot }) => use?.many || (spot && !isTaken(spot)))
    const thing = free[Math.floor(next() * free.length)]
    const tile = thing && standingTile(this.floor, this.grid, thing, isTaken)
    const path = tile && findPath(this.grid, tileOf(pose), tile)
    if (thing && path) this.ways.set(member, { path, thing, until: null })
  }

  private go(member: Member, pose: WorldPose, way: Way, next: Draw, far: number): void {
    const [tile, ...rest] = way.path
    if (!tile) {
      // Somebody else was there first.
      if (!way.thing.use?.many && this.isTaken(member, tileOf(pose))) return void this.ways.delete(member)
      way.until = now() + 8000 + 20_000 * next()
      const yaw = FACINGS.indexOf(way.thing.kind === 'couch' ? 'down' : 'up')
      this.room.move(member, { ...pose, yaw, anim: 'sit' })
      return
    }
    const { x, z } = poseAt(tile, 0, 'walk')
    const dx = x - pose.x
    const dz = z - pose.z
    const away = Math.hypot(dx, dz)
    const part = Math.min(1, far / Math.max(0.01, away))
    const facing = Math.abs(dx) > Math.abs(dz) ? (dx > 0 ? 'right' : 'left') : dz > 0 ? 'down' : 'up'
    const yaw = FACINGS.indexOf(facing)
    this.room.move(member, { x: pose.x + dx * part, y: 0, z: pose.z + dz * part, yaw, anim: 'walk' })
    if (part === 1) way.path = rest
  }
}
