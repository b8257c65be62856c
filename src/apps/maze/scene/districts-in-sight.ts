// Adds districts to the scene when the player can see them, and removes them later.
import type { Group, Scene } from 'three'
import { type Belongings, belongings, type Track } from '#games/world3d/track.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { Maze } from '../layout/types.ts'
import { lookAround } from './sight.ts'

/**
 * How often to check which districts are visible, and how long a district stays in the scene after it was last visible.
 * Both are in seconds.
 */
const LOOKS_EVERY = 0.1
const STAYS = 1
/** How many milliseconds of a frame may be used for building districts. */
const BUILDS_MS = 4
/** How many built districts to keep in memory. Those in the scene are always kept. */
const KEPT = 60

interface Built {
  readonly group: Group
  readonly own: Belongings
}

interface Sight {
  readonly maze: Maze
  /** Heights of the districts in the scene. */
  readonly inSight: Set<number>
  /** The place to look from. */
  readonly player: { readonly x: number; readonly z: number }
  /** How far a door is open; 0 if it is shut. */
  readonly opening: (key: number) => number
  /** Builds a district. `away` is the distance from the player to its room, in cells. */
  readonly build: (height: number, track: Track, away: number) => Group
}

export class DistrictsInSight {
  /** The finished districts, in the order in which they last came into the scene. */
  private readonly built = new Map<number, Built>()
  private readonly seen = new Set<number>()
  private readonly lastSeen = new Map<number, number>()
  /** Visible districts that are not in the scene yet, with the nearest one last. */
  private coming: number[] = []
  private time = 0
  private lookedAt = Number.NEGATIVE_INFINITY

  constructor(
    private readonly scene: Scene,
    private readonly sight: Sight,
  ) {}

  /** `reach` is how far the player can see, in units. */
  step(dt: number, reach: number): void {
    this.time += dt
    if (this.time - this.lookedAt >= LOOKS_EVERY) this.look(reach)
    this.raise()
  }

  /** Call this when the player has been moved to another place. The next step then checks what is visible there. */
  jump(): void {
    this.lookedAt = Number.NEGATIVE_INFINITY
    this.lastSeen.clear()
  }

  end(): void {
    for (const height of [...this.built.keys()]) this.drop(height)
  }

  private look(reach: number): void {
    this.lookedAt = this.time
    const { player, maze, inSight, opening } = this.sight
    this.seen.clear()
    lookAround(maze, player.x, player.z, reach, opening, this.seen)
    for (const height of this.seen) this.lastSeen.set(height, this.time)
    for (const [height, time] of this.lastSeen) if (this.time - time > STAYS) this.lastSeen.delete(height)
    for (const height of inSight) {
      if (this.lastSeen.has(height)) continue
      inSight.delete(height)
      const built = this.built.get(height)
      if (built) this.scene.remove(built.group)
    }
    this.coming = [...this.lastSeen.keys()].filter((height) => !inSight.has(height))
    if (this.coming.length > 1) this.coming.sort((a, b) => this.away(b) - this.away(a))
    for (const height of this.built.keys()) {
      if (this.built.size <= KEPT) break
      if (!inSight.has(height)) this.drop(height)
    }
  }

  /** Adds visible districts to the scene, the nearest first. If this takes too long, it continues in the next frame. */
  private raise(): void {
    const began = performance.now()
    while (this.coming.length > 0) {
      const height = this.coming.pop() ?? 0
      this.sight.inSight.add(height)
      this.scene.add(this.build(height).group)
      if (performance.now() - began > BUILDS_MS) return
    }
  }

  /** Returns the distance from the player to a district's room, in cells. */
  private away(height: number): number {
    const { maze, player } = this.sight
    const room = maze.rooms.get(height)
    return room ? Math.hypot(room.ox - toCell(player.x), room.oy - toCell(player.z)) : 0
  }

  private build(height: number): Built {
    const known = this.built.get(height)
    if (known) {
      this.built.delete(height)
      this.built.set(height, known)
      return known
    }
    const own = belongings()
    const made = { group: this.sight.build(height, own.track, this.away(height)), own }
    this.built.set(height, made)
    return made
  }

  private drop(height: number): void {
    const built = this.built.get(height)
    if (!built) return
    this.built.delete(height)
    this.scene.remove(built.group)
    built.own.free()
  }
}
