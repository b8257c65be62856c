// Opens doors near the player and shuts them afterwards. Some doors need a key or a switch.
import { groupDigits } from '#common/texts/numbers.ts'
import { byHeight } from '../layout/by-height.ts'
import type { DoorPlace, SwitchPlace } from '../layout/types.ts'
import type { MazeWorld } from '../world.ts'
import { distanceTo, eachCellNear, type Ground } from './ground.ts'
import type { Notices } from './notices.ts'

/**
 * A door opens if the player is nearer than the first distance, and shuts if the player is farther away than the
 * second.
 */
const OPENS = 16
const SHUTS = 24
const NOTICED = 17
const PER_SECOND = 1.4

const HINTED = 14
const IN_REACH = 15
/** The cosine of the largest angle at which the player still faces a switch. */
const FACED = 0.5

export class Doors {
  private readonly switches: ReadonlyMap<number, readonly SwitchPlace[]>
  /** The switch that the player has already been told about. It is forgotten when the player walks away. */
  private hinted: SwitchPlace | null = null

  constructor(
    private readonly world: MazeWorld,
    private readonly ground: Ground,
    private readonly notices: Notices,
  ) {
    this.switches = byHeight(world.maze.switches)
  }

  step(dt: number): void {
    const { maze, player } = this.world
    const { openings } = this.ground
    eachCellNear(player.x, player.z, SHUTS, (key) => {
      const door = maze.doors.get(key)
      if (door && !openings.has(key) && this.wants(door, 0) === 1) {
        openings.set(key, 0)
        this.world.playAt('door', door.x, door.z, 0.55)
      }
    })
    for (const [key, open] of openings) {
      const door = maze.doors.get(key)
      const step = door && this.wants(door, open) === 1 ? dt : -dt
      const next = Math.min(1, open + step * PER_SECOND)
      if (next > 0) openings.set(key, next)
      else openings.delete(key)
    }
    this.hint()
  }

  /**
   * Returns 1 if a door should be open, 0 if shut. Between the two distances, only a door that is over half open stays
   * open.
   */
  private wants(door: DoorPlace, open: number): 0 | 1 {
    const { player } = this.world
    const away = distanceTo(door.key, player.x, player.z)
    if (this.isBarred(door)) {
      if (away < NOTICED) this.notices.door(door)
      return 0
    }
    if (away < OPENS) return 1
    return away <= SHUTS && open > 0.5 ? 1 : 0
  }

  isBarred({ lock, gated }: DoorPlace): boolean {
    const { keys, switched } = this.world.opened
    return (lock !== undefined && !keys.has(lock.opens)) || (gated !== undefined && !switched.has(gated.opens))
  }

  private hint(): void {
    const near = this.nearest(HINTED, () => true)
    if (near && near !== this.hinted)
      this.world.say('A switch. Press E to pull it (Use on a phone, A in a headset).', 3_200)
    this.hinted = near
  }

  /** Pulls the switch in front of the player; returns false if there is none. */
  pull(): boolean {
    const { player, opened } = this.world
    const ahead = -Math.cos(player.yaw)
    const aside = -Math.sin(player.yaw)
    const lever = this.nearest(IN_REACH, (dx, dz, away) => aside * dx + ahead * dz >= FACED * away)
    if (!lever) return false
    opened.switched.add(lever.opens)
    this.world.playAt('switch', lever.x, lever.z)
    this.world.say(`Click. The way into district ${groupDigits(lever.opens)} is open.`, 3_000)
    return true
  }

  /** The nearest switch that was not pulled yet, in the districts that can be seen. */
  private nearest(reach: number, fits: (dx: number, dz: number, away: number) => boolean): SwitchPlace | null {
    const { player, opened, inSight } = this.world
    let best: SwitchPlace | null = null
    let least = reach
    for (const height of inSight) {
      for (const lever of this.switches.get(height) ?? []) {
        if (opened.switched.has(lever.opens)) continue
        const dx = lever.x + lever.dx * 5 - player.x
        const dz = lever.z + lever.dy * 5 - player.z
        const away = Math.hypot(dx, dz)
        if (away < least && fits(dx, dz, away)) [best, least] = [lever, away]
      }
    }
    return best
  }
}
