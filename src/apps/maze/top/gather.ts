// Collects what the view from above shows of a fight: foes, loot, shots, and the player.
import type { HandsView } from '#games/first-person/hands/hands-view.ts'
import type { MazeFoe } from '../foes/foe.ts'
import { CELL_SIZE, GRID_CENTRE } from '../layout/ground/grid.ts'
import type { MazeWorld } from '../world.ts'
import { type Facing, facingToward, pickupIcon, weaponIcon } from './names.ts'
import type { TopExtra, TopFigures, TopFoe, TopLoot, TopPlayer, TopShot } from './state.ts'

/** Foes, loot and spears are shown up to this distance to each side of the player, in units. */
const NEAR = 160
/**
 * Seconds for which a shot's line stays visible, by the kind of its trace.
 */
const SHOT_LASTS = { laser: 0.22, gun: 0.09, foe: 0.09 }
/**
 * The value of `player.dying` that counts as the start of dying: with 1.7 left, `dyingFor` is 0.5.
 */
const DYING = 2.2

const cells = (units: number): number => units / CELL_SIZE
/**
 * Whole numbers are the middles of cells, not their edges: marchRay adds another 0.5 before it
 * rounds down to find a cell.
 */
const toGrid = (at: number): number => cells(at) + GRID_CENTRE
const spot = ({ x, z }: { x: number; z: number }) => ({ x: toGrid(x), z: toGrid(z) })

/**
 * What the last frame knew about a foe. Movement and steady facing come from comparing it with the
 * present.
 */
interface Trail {
  x: number
  z: number
  dir: Facing
  movedAt: number
}

/**
 * Turns the world into plain figures in grid cells. It remembers the last frame to notice
 * landings, new boosts and movement, so `step` must run exactly once per frame: a second call
 * would advance the timers again.
 */
export class TopGatherer {
  private time = 0
  /**
   * Weak keys let the trail of a foe vanish together with the foe.
   */
  private readonly trails = new WeakMap<MazeFoe, Trail>()
  private dir: Facing = 'up'
  private walks = 0
  private up = 0
  /**
   * Seconds since each event. They start at 9 so that nothing seems to have just happened.
   */
  private since = { landed: 9, used: 9, boosted: 9 }
  private boosts = 0

  constructor(
    private readonly world: MazeWorld,
    private readonly hands: Pick<HandsView, 'doing' | 'emoteAt'>,
  ) {}

  /** Call this when the use key is pressed. */
  use(): void {
    this.since.used = 0
  }

  /** Call this in each frame. The result does not contain the other players and the things in the rooms. */
  step(dt: number): Omit<TopFigures, 'people' | 'things'> {
    this.time += dt
    const { fight, player, items, inSight } = this.world
    // The area is a square, not a circle, so things in its corners can be farther away than NEAR.
    const isNear = ({ x, z }: { x: number; z: number }) =>
      Math.abs(x - player.x) <= NEAR && Math.abs(z - player.z) <= NEAR
    const loot = [...inSight].flatMap((height): TopLoot[] =>
      (items.get(height) ?? [])
        .filter((item) => !item.taken && isNear(item))
        .map((item) => ({
          ...spot(item),
          icon: item.pickup && pickupIcon(item.pickup),
          sprite: item.sprite,
          tall: item.pickup && pickupIcon(item.pickup) ? 0.3 : Math.min(0.45, 1.3 * cells(item.tall)),
        })),
    )
    // `least` keeps small things large enough to see, in cells, however low `tall` is.
    const extra = (sprite: string, at: { x: number; z: number }, tall: number, least: number, alpha = 1): TopExtra => ({
      ...spot(at),
      sprite,
      alpha,
      size: Math.max(least, 1.6 * cells(tall)),
    })
    return {
      time: this.time,
      player: this.ownFigure(dt),
      loot,
      foes: fight.foes.filter(isNear).map((foe) => this.foe(foe, dt)),
      thrown: [
        ...[...fight.missiles, ...fight.charges].map((one) => extra(one.sprite, one, one.tall, 0.18)),
        ...fight.spears.filter(isNear).map((spear) => extra('spear-stuck', spear, 1.4, 0.18)),
      ],
      effects: fight.puffs.flatMap((puff) => {
        // A delayed puff has a negative age and is left out. With eight frames, a part of 0.5
        // picks the fifth; the last 30 % fade out, so at 0.85 the alpha is 0.5.
        const part = puff.age / puff.lasts
        const frame = puff.frames[Math.min(puff.frames.length - 1, Math.floor(part * puff.frames.length))]
        return part < 0 || !frame ? [] : [extra(frame, puff, puff.tall, 0.2, Math.min(1, (1 - part) / 0.3))]
      }),
      shots: fight.traces.items.flatMap(({ from, to, kind, at }): TopShot[] => {
        // Traces are stamped with `fight.time`, so their age must be measured on that clock and
        // not on `this.time`.
        const age = (fight.time - at) / SHOT_LASTS[kind]
        return age < 1 ? [{ from: spot(from), to: spot(to), kind, age }] : []
      }),
    }
  }

  private ownFigure(dt: number): TopPlayer {
    const { player, kept, boosts } = this.world
    const { since } = this
    // Adds the time before the checks below, so a landing or a new boost reports exactly 0 in its
    // own frame.
    for (const what of ['landed', 'used', 'boosted'] as const) since[what] += dt
    // Holds the walk for 0.15 seconds after the player slows down, so a short stop doesn't
    // interrupt it.
    this.walks = Math.hypot(player.vx, player.vz) > 1.2 ? 0.15 : Math.max(0, this.walks - dt)
    // Needs the vertical speed from the previous frame, so this must come before `this.up` is
    // replaced. Slow drops of 2 or less don't count as landings.
    if (player.h === 0 && this.up < -2) since.landed = 0
    this.up = player.h > 0 ? player.up : 0
    // Only a higher count restarts the timer; renewing a boost that is already active doesn't.
    if (boosts.size > this.boosts) since.boosted = 0
    this.boosts = boosts.size
    this.dir = facingToward(-Math.sin(player.yaw), -Math.cos(player.yaw), this.dir)
    return {
      ...spot(player),
      dir: this.dir,
      yaw: player.yaw,
      isMoving: this.walks > 0,
      ...since,
      isHurt: player.hurt > 0.25 && player.dying === 0,
      dyingFor: player.dying > 0 ? DYING - player.dying : null,
      lift: 2.4 * cells(player.h),
      held: weaponIcon(kept.carry.current),
      doing: this.hands.doing,
      emote: this.hands.emoteAt,
      boosts: [...boosts.keys()],
    }
  }

  private foe(foe: MazeFoe, dt: number): TopFoe {
    const { player } = this.world
    const trail = this.trails.get(foe) ?? { x: Number.NaN, z: Number.NaN, dir: 'down', movedAt: this.time }
    this.trails.set(foe, trail)
    // The limit grows with `dt`, which makes it a speed of 0.5 units per second at any frame rate.
    // For a new foe, NaN makes this comparison false.
    if (Math.hypot(foe.x - trail.x, foe.z - trail.z) > 0.5 * dt) trail.movedAt = this.time
    // Foes that are not idle face the player, even while they walk elsewhere. The old direction is
    // read here, before the trail is overwritten.
    const dir = foe.state === 'idle' ? 'down' : facingToward(player.x - foe.x, player.z - foe.z, trail.dir)
    Object.assign(trail, { x: foe.x, z: foe.z, dir })
    // Only a fighting brute has a windup. It rises from 0 to 1 in the last 0.33 seconds before
    // `foe.next`: at 0.165 seconds before, it is 0.5.
    const strikes = foe.kind === 'brute' && foe.state === 'fight'
    return {
      ...spot(foe),
      who: foe.who,
      state: foe.state,
      t: foe.t,
      dir,
      isMoving: this.time - trail.movedAt < 0.16,
      isBurning: foe.burning > 0,
      isBlind: foe.blind > 0,
      isCharred: foe.isCharred,
      windup: strikes ? Math.min(1, Math.max(0, 1 - (foe.next - foe.t) / 0.33)) : null,
      throwing: foe.throwing > 0 ? 1 - foe.throwing : null,
      carries: foe.carries && 'barrel',
      flash: Math.min(1, foe.hurt / 0.16),
    }
  }
}
