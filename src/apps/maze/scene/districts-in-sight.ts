// Keeps the districts that the player can see in the scene. Each is built when it comes into sight.
import type { Group, Scene } from 'three'
import { type Belongings, belongings, type Track } from '#games/world3d/track.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { Maze } from '../layout/types.ts'
import { lookAround } from './sight.ts'

/** Seconds between two looks around, and how long a district stays once it is out of sight, in case the player turns back. */
const LOOKS_EVERY = 0.1
const STAYS = 1
/** After this many milliseconds, building goes on in the next frame. */
const BUILDS_MS = 4
/** How many built districts to keep. */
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
  /** `away` is how many cells the player is from the district's room. */
  readonly build: (height: number, track: Track, away: number) => Group
}

export class DistrictsInSight {
  /** The most recently used district comes last. */
  private readonly built = new Map<number, Built>()
  private readonly seen = new Set<number>()
  private readonly lastSeen = new Map<number, number>()
  /** The districts that are seen but not in the scene yet; the nearest last. */
  private coming: number[] = []
  private time = 0
  private lookedAt = Number.NEGATIVE_INFINITY

  constructor(
    private readonly scene: Scene,
    private readonly sight: Sight,
  ) {}

  /** `reach`: how far anything can be seen. */
  step(dt: number, reach: number): void {
    this.time += dt
    if (this.time - this.lookedAt >= LOOKS_EVERY) this.look(reach)
    this.raise()
  }

  /** Call this when the player was put elsewhere: the next step looks around at once. */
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

  /**
   * Adds the districts that came into sight to the scene, the nearest first. If that takes too long, the rest wait for
   * the next frames.
   */
  private raise(): void {
    const began = performance.now()
    while (this.coming.length > 0) {
      const height = this.coming.pop() ?? 0
      this.sight.inSight.add(height)
      this.scene.add(this.build(height).group)
      if (performance.now() - began > BUILDS_MS) return
    }
  }

  /** Cells from the player to a district's room. */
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
