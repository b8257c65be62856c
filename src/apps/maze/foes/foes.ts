// Creates and moves the foes near the player. The maze has thousands of foes, so those of a district are only created
// when the player sees the district or comes near it.
import { isDarkDistrict } from '#games/draws/variety.ts'
import { toCell } from '../layout/ground/grid.ts'
import type { MazeDistrict } from '../layout/types.ts'
import { distanceTo, eachCellNear } from '../walk/ground.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import type { MazeFoe } from './foe.ts'
import { frameTall } from './frames.ts'
import { rouse } from './hurt-foe.ts'
import { foesOf } from './muster.ts'
import { foeSeesPlayer, stepFoe } from './steps.ts'
import { sayOnce } from './voices.ts'

const LOOKS_EVERY = 0.2
/**
 * Foes of districts within this distance, in units, take part in a fight even if they can't be seen. Blasts and flames
 * can reach them through walls.
 */
const AROUND = 40
/** After a restart, foes who were awake before take part again only within this distance, in units. */
const STRAYS = 160
/** No foe is placed within this distance, in units, of a player who has just come in. */
const ROOM = 9
const DIMMED = 0.25
const TAUNTED = { reach: 100, near: 25, roars: 0.8 }

export class Foes implements MazePart {
  private readonly made = new Map<number, readonly MazeFoe[]>()
  private readonly districts: ReadonlyMap<number, MazeDistrict>
  private readonly dark = new Map<number, boolean>()
  private readonly around = new Set<number>()
  private lookedAt = Number.NEGATIVE_INFINITY

  /** Set `arePictures` to false if the foes are shown as 3D figures instead. */
  constructor(
    private readonly world: MazeWorld,
    private readonly arePictures = true,
  ) {
    this.districts = new Map(world.maze.districts.map((district) => [district.height, district]))
  }

  step(dt: number): void {
    const { world } = this
    const { fight, kept } = world
    fight.time += dt
    if (fight.time - this.lookedAt >= LOOKS_EVERY) this.gather()
    if (kept.carry.weapons.includes('flamethrower')) sayOnce(world, 'voice-burn', 'burn')
    if (fight.stopped > 0) fight.stopped -= dt
    else for (const foe of fight.foes) stepFoe(world, foe, dt)
    if (this.arePictures) for (const foe of fight.foes) this.show(foe)
  }

  /**
   * Puts all foes back to sleep where they started. Foes who died stay dead, and enraged ones stay enraged, unless the
   * player continues another run.
   */
  restart(): void {
    const { player, fight } = this.world
    // In another run, other foes have died. So create all foes again if the player continues one.
    if (player.isNew) {
      this.made.clear()
      fight.roused.clear()
    }
    for (const foe of fight.roused) {
      foe.isAwake = foe.seesPlayer = false
      if (foe.state !== 'down') Object.assign(foe, foe.home)
    }
    this.lookedAt = Number.NEGATIVE_INFINITY
  }

  /** Enrages all foes who hear or see the player's taunt. They stay enraged. */
  taunt(): void {
    const { world } = this
    const { player, fight } = world
    sayOnce(world, 'voice-pissoff', 'pissoff')
    for (const foe of fight.foes) {
      const away = Math.hypot(foe.x - player.x, foe.z - player.z)
      if (foe.state === 'down' || foe.isEnraged || away >= TAUNTED.reach) continue
      if (away >= TAUNTED.near && !foeSeesPlayer(world, foe)) continue
      foe.isEnraged = true
      foe.roars = TAUNTED.roars
      rouse(fight, foe)
      if (foe.who === 'gray') world.playAt('pain', foe.x, foe.z, 0.9, 0.8)
      else world.playAt('growl', foe.x, foe.z, 1.35)
    }
  }

  private gather(): void {
    const { fight, player, inSight, maze } = this.world
    this.lookedAt = fight.time
    this.around.clear()
    for (const height of inSight) this.around.add(height)
    eachCellNear(player.x, player.z, AROUND, (key) => {
      const { district } = maze.grid.atKey(key)
      if (district) this.around.add(district.height)
    })
    const foes: MazeFoe[] = []
    for (const height of this.around) for (const foe of this.of(height)) if (!fight.roused.has(foe)) foes.push(foe)
    for (const foe of fight.roused)
      if (foe.isAwake || Math.hypot(foe.x - player.x, foe.z - player.z) < STRAYS) foes.push(foe)
    fight.foes = foes
  }

  private of(height: number): readonly MazeFoe[] {
    const known = this.made.get(height)
    if (known) return known
    const district = this.districts.get(height)
    const { maze, opened } = this.world
    const all = district ? foesOf(maze, district, this.roomOfNewcomer()) : []
    const foes = all.filter(({ id }) => !opened.gone.has(id))
    this.made.set(height, foes)
    return foes
  }

  private roomOfNewcomer(): Set<number> {
    const { isNew, x, z } = this.world.player
    const cells = new Set<number>()
    if (isNew) eachCellNear(x, z, ROOM, (key) => distanceTo(key, x, z) < ROOM && cells.add(key))
    return cells
  }

  private show({ frame, x, z, floor, hurt, isMirrored }: MazeFoe): void {
    const { world } = this
    const { district } = world.maze.grid.at(toCell(x), toCell(z))
    // Don't show foes where no walls are drawn.
    if (!district || !world.inSight.has(district.height)) return
    const light = this.isDark(district) && !world.boosts.has('goggles') ? DIMMED : 1
    world.show(frame, x, floor, z, frameTall(frame), light, isMirrored, hurt > 0 ? 1 : 0)
  }

  private isDark(district: MazeDistrict): boolean {
    const known = this.dark.get(district.height)
    if (known !== undefined) return known
    const isDark = isDarkDistrict(district)
    this.dark.set(district.height, isDark)
    return isDark
  }
}
