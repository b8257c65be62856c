// Shows the things in visible districts as upright pictures. Foes, people and skulls are shown elsewhere.
import { isDarkDistrict } from '#games/draws/variety.ts'
import { byHeight } from '../layout/by-height.ts'
import { WALL_HEIGHT } from '../layout/ground/grid.ts'
import type { DecorPlace, Maze, MazeDistrict, SecretPlace, SwitchPlace, TorchPlace, WallSpot } from '../layout/types.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import type { Billboards } from './billboards.ts'

/**
 * The share of light that pictures get in a dark district. With `DECOR_LIGHT`, decor there ends up
 * at 0.72 × 0.25 = 0.18.
 */
const DIMMED = 0.25
const DECOR_LIGHT = 0.72
/** How far a picture hangs from the middle of its cell, towards the wall. */
export const HUNG_OUT = 4.92
export const TORCH_TALL = 2.4
/**
 * The height of a torch's middle above the floor. Its foot is at 5.6 − 2.4 / 2 = 4.4.
 */
export const TORCH_HIGH = 5.6
/**
 * How long one flame picture stays, in the same unit as `dt`.
 */
export const TORCH_FRAME = 0.12
const SWITCH_TALL = 2.2
const SWITCH_HIGH = 3.4
const PAD_TALL = 3.4
/**
 * The height of each egg's picture. `eggOf` uses 2 for names that are not listed.
 */
const EGGS: Readonly<Record<string, number>> = { 'egg-coin': 1.4, 'egg-vyk': 1.9, 'egg-rig': 2.2, 'egg-scroll': 2 }
/** The size of the stone under the monument. */
export const PLINTH = { wide: 6, tall: 1.3 }

/**
 * A picture that never moves. If it hangs on a wall or leans against one, `ax` and `az` are the direction along that
 * wall; otherwise they are 0.
 */
interface Still {
  readonly sprite: string
  readonly x: number
  readonly y: number
  readonly z: number
  readonly tall: number
  readonly ax: number
  readonly az: number
}

/**
 * What a district shows that can be worked out once. Torches and switches stay as places, because
 * their sprite depends on the state of the game in each frame.
 */
interface Furnishing {
  readonly light: number
  readonly stills: Still[]
  readonly torches: TorchPlace[]
  readonly switches: SwitchPlace[]
}

/** Returns the direction along a wall, to the right for somebody who faces it. */
export const alongWall = ({ dx, dy }: Pick<WallSpot, 'dx' | 'dy'>) => ({ ax: -dy, az: dx })

/**
 * Works out the foot of the picture, since `y` equals `lift` for things that stand on the floor.
 */
function stillOf({ sprite, x, z, lift, hang, tall, spot, monument }: DecorPlace): Still {
  const still = { sprite, x, z, tall, ax: 0, az: 0 }
  if (spot) {
    // Moves the picture from the middle of the cell to the wall: with x = 100 and dx = 1 it hangs
    // at 104.92.
    const wx = x + spot.dx * HUNG_OUT
    const wz = z + spot.dy * HUNG_OUT
    // The middle of a hung picture is 4.95 above the floor: one that is 3 tall has its foot at
    // 3.45. Other things at a wall stand on the floor.
    const y = hang === 'wall' ? lift + 4.95 - tall / 2 : lift
    return { ...still, x: wx, z: wz, y, ...alongWall(spot) }
  }
  // Leaves a gap of 0.15 between the top of the picture and the ceiling.
  if (hang === 'ceiling') return { ...still, y: lift + WALL_HEIGHT - tall - 0.15 }
  return { ...still, y: lift + (monument ? PLINTH.tall : 0) }
}

const eggOf = ({ egg, x, z, lift }: SecretPlace): Still => ({
  sprite: egg,
  x,
  z,
  y: lift,
  tall: EGGS[egg] ?? 2,
  ax: 0,
  az: 0,
})

export class Things {
  /**
   * Filled by `of` when a height is first needed and not renewed afterwards, so the stills must
   * not depend on anything that changes during play.
   */
  private readonly furnished = new Map<number, Furnishing>()
  private readonly decor: Map<number, DecorPlace[]>
  private readonly secrets: Map<number, SecretPlace[]>
  private readonly torches: Map<number, TorchPlace[]>
  private readonly switches: Map<number, SwitchPlace[]>
  private readonly pads: Map<number, Still[]>
  private readonly props: Map<number, MazeProp[]>
  /**
   * The sum of all `dt` so far. It drives both the flames and the floating items.
   */
  private time = 0

  constructor(
    private readonly world: MazeWorld,
    private readonly districts: ReadonlyMap<number, MazeDistrict>,
    private readonly billboards: Billboards,
    pads: readonly (Still & { height: number })[],
  ) {
    const { maze, props } = world
    this.decor = byHeight(maze.decor)
    this.secrets = byHeight(maze.secrets)
    this.torches = byHeight(maze.torches)
    this.switches = byHeight(maze.switches)
    this.pads = byHeight(pads)
    this.props = byHeight(props.values())
  }

  torchesOf(height: number): readonly TorchPlace[] {
    // Goes through `of`, so it also works before the first `step`.
    return this.of(height).torches
  }

  step(dt: number, seesInTheDark: boolean): void {
    this.time += dt
    const { items, inSight, opened, fight } = this.world
    // The number of the current flame picture: at time 0.3 it is floor(0.3 / 0.12) = 2.
    const flame = Math.floor(this.time / TORCH_FRAME)
    for (const height of inSight) {
      const { light: own, stills, torches, switches } = this.of(height)
      // Night vision lifts the darkness of the district, but `DECOR_LIGHT` still applies to the
      // stills.
      const light = seesInTheDark ? 1 : own
      const { billboards } = this
      for (const { sprite, x, y, z, tall, ax, az } of stills)
        billboards.show(sprite, x, y, z, tall, DECOR_LIGHT * light, false, ax, az)
      for (const torch of torches) {
        const { x, z, lift, phase } = torch
        // `torchesOut` is searched with the torch object itself, so it must hold the same objects
        // as the maze's list and not copies.
        const out = torch.out || fight.torchesOut.has(torch)
        // Torches with an even and an odd `phase` show different pictures at the same moment, so
        // they do not all flicker together.
        const sprite = out ? 'torch-out' : (phase + flame) % 2 === 0 ? 'torch-1' : 'torch-2'
        // A burning torch is fully bright even in a dark district; one that is out is as dim as
        // its surroundings.
        billboards.show(sprite, x, lift + TORCH_HIGH - TORCH_TALL / 2, z, TORCH_TALL, out ? light : 1)
      }
      for (const lever of switches) {
        const { ax, az } = alongWall(lever)
        // A lever is on when the thing it opens is in `switched`, so levers that open the same
        // thing change together.
        const sprite = opened.switched.has(lever.opens) ? 'switch-on' : 'switch-off'
        const x = lever.x + lever.dx * HUNG_OUT
        const z = lever.z + lever.dy * HUNG_OUT
        // Light 1 keeps levers easy to find in dark districts.
        billboards.show(sprite, x, lever.lift + SWITCH_HIGH, z, SWITCH_TALL, 1, false, ax, az)
      }
      for (const { kind, x, z, lift, tall, gone } of this.props.get(height) ?? [])
        if (!gone) billboards.show(kind, x, lift, z, tall, light)
      for (const { sprite, x, z, lift, tall, floats, taken } of items.get(height) ?? []) {
        if (taken) continue
        // Floating items move between 0.35 and 0.85 above the floor. Adding 0.7 × x puts items at
        // different x out of step with each other.
        const y = floats ? 0.6 + 0.25 * Math.sin(2.4 * this.time + 0.7 * x) : 0.1
        billboards.show(sprite, x, lift + y, z, tall, floats ? 1 : light)
      }
    }
  }

  /**
   * Collects a district's furnishings once and returns the same object from then on. Heights
   * without decor, torches or switches get empty lists, and an unknown district counts as bright.
   */
  private of(height: number): Furnishing {
    const known = this.furnished.get(height)
    if (known) return known
    const district = this.districts.get(height)
    const made = {
      light: district && isDarkDistrict(district) ? DIMMED : 1,
      stills: [
        ...(this.decor.get(height) ?? []).map(stillOf),
        ...(this.secrets.get(height) ?? []).map(eggOf),
        ...(this.pads.get(height) ?? []),
      ],
      torches: this.torches.get(height) ?? [],
      switches: this.switches.get(height) ?? [],
    }
    this.furnished.set(height, made)
    return made
  }
}

/** Both ends of each teleporter. */
export const padsOf = ({ teleports, grid }: Maze): (Still & { height: number })[] =>
  teleports.flatMap(({ height, room, end }) =>
    [room, end].map((key) => ({
      height,
      sprite: 'fx-teleport',
      tall: PAD_TALL,
      ax: 0,
      az: 0,
      x: ((key >> 12) - 200) * 10,
      y: grid.atKey(key).lift,
      z: ((key & 4095) - 200) * 10,
    })),
  )
