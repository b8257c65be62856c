// The effects of special cells: teleporters, lava, water and pits.
import { cellKey, keyX, keyY, toCell, toWorld } from '../layout/ground/grid.ts'
import type { PoolPlace } from '../layout/types.ts'
import type { MazeWorld } from '../world.ts'
import { standAt } from './place.ts'

const LAVA = { heat: 18, bite: 6, notice: 5 }
const FALL = 20
const HALF_PLANK = 2
/** How high the player's feet have to be for the player to be in the air. */
const IN_THE_AIR = 0.3
const COOLDOWN = 0.5
/**
 * How many seconds the player can't walk after a fall. Otherwise, a player who keeps pressing forward would fall again
 * immediately.
 */
const STUNNED = 1

export class Pools {
  private readonly pools = new Map<number, PoolPlace>()
  private readonly pads = new Map<number, number>()
  /** The last safe cell where the player was. The player is put back there after a fall. */
  private safe: number | null = null
  private heat = 0
  private lavaNotice = 0
  private cooldown = 0
  private isArmed = true

  constructor(private readonly world: MazeWorld) {
    for (const pool of world.maze.pools) this.pools.set(cellKey(pool.gx, pool.gy), pool)
    for (const { room, end } of world.maze.teleports) {
      this.pads.set(room, end)
      this.pads.set(end, room)
    }
  }

  step(dt: number): void {
    const { player } = this.world
    this.lavaNotice = Math.max(0, this.lavaNotice - dt)
    this.teleport(dt)
    const key = cellKey(toCell(player.x), toCell(player.z))
    const pool = this.pools.get(key)
    const wades = pool?.kind === 'water' && player.h < IN_THE_AIR
    if (wades && !player.isWading) this.world.playAt('wade', player.x, player.z, 0.6)
    player.isWading = wades
    if (!pool || this.isOnBridge(pool)) this.safe = key
    else if (player.h < IN_THE_AIR && player.dying === 0) this.touch(pool, dt)
  }

  private isOnBridge({ bridge, across, x, z }: PoolPlace): boolean {
    const { player } = this.world
    return bridge && Math.abs(across ? player.z - z : player.x - x) <= HALF_PLANK
  }

  private touch({ kind }: PoolPlace, dt: number): void {
    if (kind === 'lava') this.burn(dt)
    if (kind === 'drop') this.fall()
  }

  private burn(dt: number): void {
    this.heat += dt * LAVA.heat
    if (this.heat >= LAVA.bite) {
      this.heat -= LAVA.bite
      this.world.hurt(LAVA.bite)
    }
    if (this.lavaNotice > 0) return
    this.lavaNotice = LAVA.notice
    this.world.say('Lava! Get out of it, or run and jump over.', 2_500)
  }

  private fall(): void {
    const { player } = this.world
    if (this.safe !== null) this.put(this.safe)
    player.stunned = STUNNED
    this.world.playAt('fall', player.x, player.z)
    this.world.hurt(FALL)
    if (player.dying === 0) this.world.say('You fell. Cross on the bridge, or run and jump it.', 3_000)
  }

  private teleport(dt: number): void {
    const { player } = this.world
    const end = this.pads.get(cellKey(toCell(player.x), toCell(player.z)))
    if (end === undefined) this.isArmed = true
    if (this.cooldown > 0) {
      this.cooldown -= dt
      return
    }
    if (end === undefined || !this.isArmed || player.dying > 0) return
    this.put(end)
    this.cooldown = COOLDOWN
    this.isArmed = false
    this.world.say('A teleporter: the other end is in this same district.', 2_500)
    this.world.playAt('teleport', player.x, player.z)
  }

  private put(key: number): void {
    standAt(this.world, toWorld(keyX(key)), toWorld(keyY(key)))
  }
}
