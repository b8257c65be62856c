// Draws the maze as the player sees it in first person.
import type { Group, Scene } from 'three'
import { isDarkDistrict } from '#games/draws/variety.ts'
import type { Track } from '#games/world3d/track.ts'
import type { View3d } from '#games/world3d/view.ts'
import { byHeight } from '../layout/by-height.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { BannerPlace, DoorPlace, Maze, MazeDistrict, RisePlace } from '../layout/types.ts'
import type { Ground } from '../walk/ground.ts'
import type { MazeWorld } from '../world.ts'
import { hangBanner } from './banners.ts'
import { Billboards } from './billboards.ts'
import { buildDistrict } from './district-mesh.ts'
import { DistrictsInSight } from './districts-in-sight.ts'
import { Lights } from './lights.ts'
import { Movers } from './movers.ts'
import { Surfaces } from './surfaces.ts'
import { padsOf, Things } from './things.ts'

/**
 * Callers run `step` first, add their own pictures, then call `send`. District heights serve as
 * keys throughout: banners, doors and lifts are grouped by height once, so that a frame only looks
 * up the heights in `world.inSight`. That set is shared with `DistrictsInSight`; this class itself
 * only reads it.
 */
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
  private readonly around: DistrictsInSight
  /**
   * The district height and the goggles state that the lights were last told about, joined into
   * one string.
   */
  private entered = ''
  private readonly scene: Scene
  /** Shows pictures that are not sprites. Created when the first one is needed. */
  private painted: Billboards | null = null

  constructor(
    private readonly view: View3d,
    private readonly world: MazeWorld & { readonly inSight: Set<number> },
    private readonly ground: Ground,
  ) {
    const { scene, camera, renderer, touch } = view
    this.scene = scene
    const { maze, inSight, player } = world
    // Takes what the graphics card offers, up to 8: a card with 16 gets 8, one with 4 keeps 4.
    const anisotropy = Math.min(8, renderer.capabilities.getMaxAnisotropy())
    this.billboards = new Billboards(renderer)
    this.surfaces = new Surfaces({ anisotropy, bumps: !touch })
    this.lights = new Lights(scene, camera)
    this.movers = new Movers(scene, this.surfaces)
    this.districts = new Map(maze.districts.map((district) => [district.height, district]))
    this.banners = new Map(maze.banners.map((banner) => [banner.height, banner]))
    this.doors = byHeight(maze.doors.values())
    // Other kinds of rise get no moving platform, so they are left out here.
    this.lifts = byHeight([...maze.rises.values()].filter(({ kind }) => kind === 'lift'))
    // Needs `districts` and `billboards`, so it has to come after both are set.
    this.things = new Things(world, this.districts, this.billboards, padsOf(maze))
    this.around = new DistrictsInSight(scene, {
      maze,
      inSight,
      player,
      // Asked at the moment of the call, so it gives the door's current state and not a copy from
      // the start.
      opening: (key) => ground.doorAt(key),
      build: (height, track, away) => this.build(height, track, away),
    })
    scene.add(this.billboards.mesh)
  }

  /** Call this at the beginning of a frame. Other parts can then show pictures until `send` is called. */
  step(dt: number): void {
    const { player, maze, inSight, boosts, fight } = this.world
    // A boost that is missing counts as 0, so the goggles work only while their value is above 0.
    const hasGoggles = (boosts.get('goggles') ?? 0) > 0
    // Cheap to call on each frame, because `setDimming` returns at once when nothing has changed.
    this.surfaces.setDimming(!hasGoggles)
    this.enter(maze, hasGoggles)
    this.around.step(dt, this.lights.reach)
    // The lights get torches through `Things`, which gathers a district's furnishings on the first
    // request and keeps them.
    this.lights.step(dt, player.x, player.z, inSight, (height) => this.things.torchesOf(height), fight)

    // Emptying has to come before `things.step`, which fills the same billboards again.
    this.billboards.clear()
    this.painted?.clear()
    this.things.step(dt, hasGoggles)
    this.movers.clear()
    for (const height of inSight) {
      for (const door of this.doors.get(height) ?? []) this.movers.door(door, this.ground)
      // `Movers` has room for 48 platforms and 48 doors of each look; what comes after that in
      // this loop is not drawn.
      for (const rise of this.lifts.get(height) ?? []) this.movers.lift(rise, this.ground)
    }
    // Doors and lifts are added only in the loop above, so they can be sent now. Billboards wait
    // for `send`, since other parts may still add to them.
    this.movers.send()
  }

  send(): void {
    this.billboards.send()
    this.painted?.send()
  }

  /** Shows a picture that is not a sprite, such as a person's face. */
  showPainted(...picture: Parameters<Billboards['show']>): void {
    // The second set of billboards joins the scene on first use. Until then, `step`, `send` and
    // `end` skip it.
    if (!this.painted) {
      this.painted = new Billboards(this.view.renderer)
      this.scene.add(this.painted.mesh)
    }
    this.painted.show(...picture)
  }

  /** Call this when the player has been moved to another place. The next step then checks what is visible there. */
  jump(): void {
    this.around.jump()
  }

  end(): void {
    this.around.end()
    // The material of the lift platforms belongs to `surfaces`, not to `movers`, so it is released
    // here.
    this.surfaces.end()
    this.movers.end()
    this.billboards.end()
    this.painted?.end()
  }

  /**
   * Tells the lights about a change of district or goggles, and only then. Walking from district
   * 12 to 13 turns "12 false" into "13 false"; putting goggles on there gives "13 true".
   */
  private enter({ grid }: Maze, hasGoggles: boolean): void {
    const { player } = this.world
    const { district } = grid.at(toCell(player.x), toCell(player.z))
    const entered = `${district?.height} ${hasGoggles}`
    // In a cell without a district, the lights keep the settings of the last one.
    if (!district || entered === this.entered) return
    this.entered = entered
    this.lights.enter(district, hasGoggles)
  }

  private build(height: number, track: Track, away: number): Group {
    // A height without a district entry is still built, from its height alone.
    const district = this.districts.get(height) ?? { height }
    const group = buildDistrict(this.world.maze, district, this.surfaces, track, away)
    const banner = this.banners.get(height)
    // A function, so that the stone's picture is not requested for a district that has no banner.
    const stone = () => this.surfaces.lit('ceiling-stone-2', isDarkDistrict(district), away)
    if (banner) hangBanner(group, banner, stone, track)
    return group
  }
}
