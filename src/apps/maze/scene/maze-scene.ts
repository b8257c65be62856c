// The maze as it is seen: districts are built when they first come into sight, and only those in sight are in the scene.
import type { Group, Scene } from 'three'
import { type Belongings, belongings } from '#games/world3d/track.ts'
import type { View3d } from '#games/world3d/view.ts'
import { byHeight } from '../layout/by-height.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { BannerPlace, DoorPlace, Maze, MazeDistrict, RisePlace } from '../layout/types.ts'
import type { Ground } from '../walk/ground.ts'
import type { MazeWorld } from '../world.ts'
import { hangBanner } from './banners.ts'
import { Billboards } from './billboards.ts'
import { buildDistrict } from './district-mesh.ts'
import { Lights } from './lights.ts'
import { Movers } from './movers.ts'
import { lookAround } from './sight.ts'
import { Surfaces } from './surfaces.ts'
import { padsOf, Things } from './things.ts'

/** Seconds between two looks around; what was seen stays for as long as one may need to turn back. */
const LOOKS_EVERY = 0.1
const STAYS = 1
/** Building goes on in the next frame after so long. */
const BUILDS_MS = 4
/** Built districts that are kept. */
const KEPT = 60

interface Built {
  readonly group: Group
  readonly own: Belongings
}

export class MazeScene {
  readonly billboards: Billboards
  readonly lights: Lights
  private readonly surfaces: Surfaces
  private readonly movers: Movers
  private readonly things: Things
  private readonly districts: ReadonlyMap<number, MazeDistrict>
  private readonly banners: ReadonlyMap<number, BannerPlace>
  private readonly doors: ReadonlyMap<number, readonly DoorPlace[]>
  private readonly lifts: ReadonlyMap<number, readonly RisePlace[]>
  /** The last used is last. */
  private readonly built = new Map<number, Built>()
  private readonly seen = new Set<number>()
  private readonly lastSeen = new Map<number, number>()
  /** Seen, and not in the scene yet; the nearest last. */
  private coming: number[] = []
  private time = 0
  private lookedAt = Number.NEGATIVE_INFINITY
  private entered = ''
  private readonly scene: Scene

  constructor(
    { scene, camera, renderer, touch }: View3d,
    private readonly world: MazeWorld & { readonly inSight: Set<number> },
    private readonly ground: Ground,
  ) {
    this.scene = scene
    const { maze } = world
    const anisotropy = Math.min(8, renderer.capabilities.getMaxAnisotropy())
    this.billboards = new Billboards(renderer)
    this.surfaces = new Surfaces({ anisotropy, bumps: !touch })
    this.lights = new Lights(scene, camera)
    this.movers = new Movers(scene, this.surfaces)
    this.districts = new Map(maze.districts.map((district) => [district.height, district]))
    this.banners = new Map(maze.banners.map((banner) => [banner.height, banner]))
    this.doors = byHeight(maze.doors.values())
    this.lifts = byHeight([...maze.rises.values()].filter(({ kind }) => kind === 'lift'))
    this.things = new Things(world, this.districts, this.billboards, padsOf(maze))
    scene.add(this.billboards.mesh)
  }

  /** Begins a picture: pieces may show theirs until `send`. */
  step(dt: number): void {
    this.time += dt
    const { player, maze, inSight, boosts, fight } = this.world
    const hasGoggles = (boosts.get('goggles') ?? 0) > 0
    this.surfaces.setDimming(!hasGoggles)
    this.enter(maze, hasGoggles)
    if (this.time - this.lookedAt >= LOOKS_EVERY) this.look()
    this.raise()
    this.lights.step(dt, player.x, player.z, inSight, (height) => this.things.burning(height), fight)

    this.billboards.clear()
    this.things.step(dt, hasGoggles)
    this.movers.clear()
    for (const height of inSight) {
      for (const door of this.doors.get(height) ?? []) this.movers.door(door, this.ground)
      for (const rise of this.lifts.get(height) ?? []) this.movers.lift(rise, this.ground)
    }
    this.movers.send()
  }

  send(): void {
    this.billboards.send()
  }

  /** Looks around at once: the player stands elsewhere. */
  jump(): void {
    this.lookedAt = Number.NEGATIVE_INFINITY
    this.lastSeen.clear()
  }

  end(): void {
    for (const height of [...this.built.keys()]) this.drop(height)
    this.surfaces.end()
    this.movers.end()
    this.billboards.end()
  }

  private enter({ grid }: Maze, hasGoggles: boolean): void {
    const { player } = this.world
    const { district } = grid.at(toCell(player.x), toCell(player.z))
    const entered = `${district?.height} ${hasGoggles}`
    if (!district || entered === this.entered) return
    this.entered = entered
    this.lights.enter(district, hasGoggles)
  }

  private look(): void {
    this.lookedAt = this.time
    const { player, maze, inSight } = this.world
    this.seen.clear()
    lookAround(maze, player.x, player.z, this.lights.reach, (key) => this.ground.doorAt(key), this.seen)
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

  /** Brings what came into sight into the scene, the nearest first, and leaves the rest to the next frames. */
  private raise(): void {
    const began = performance.now()
    while (this.coming.length > 0) {
      const height = this.coming.pop() ?? 0
      this.world.inSight.add(height)
      this.scene.add(this.build(height).group)
      if (performance.now() - began > BUILDS_MS) return
    }
  }

  /** Cells from the player to a district's room. */
  private away(height: number): number {
    const { maze, player } = this.world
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
    const district = this.districts.get(height) ?? { height }
    const own = belongings()
    const group = buildDistrict(this.world.maze, district, this.surfaces, own.track, this.away(height))
    const banner = this.banners.get(height)
    if (banner) hangBanner(group, banner, own.track)
    const made = { group, own }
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
