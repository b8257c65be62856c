// Shows the nearest foes as 3D figures. This is only done if the player is a 3D avatar, too.
import { Group } from 'three'
import { type AvatarFigure, buildAvatar } from '#games/avatars/avatar.ts'
import type { AvatarLook } from '#games/looks/avatar-look.ts'
import type { MazePart, MazeWorld } from '../world.ts'
import { FOE_HEIGHT, type FoeWho, type MazeFoe } from './foe.ts'
import { foePose, type ShownFrame } from './pose.ts'

const MOST = 24
const PICKED = 70
const KEPT = 95
const PICKS_EVERY = 0.3
/** How many units of the maze make up a metre of a figure. */
const SCALE = FOE_HEIGHT / 1.78
/** How fast a figure turns, in radians per second. */
const TURNS = 9
/**
 * A throw runs from 1 down to 0, so the barrel stays above the foe's head until the progress has
 * fallen to `leaves`.
 */
const BARREL = { sprite: 'barrel', tall: 2.6, leaves: 0.45 }

const MAN = { body: 'm', mouth: 'neutral', top: 'button', shoes: 'boots' } as const
const FOE_LOOKS: Readonly<Record<FoeWho, Partial<AvatarLook>>> = {
  beard: {
    ...MAN,
    height: 't',
    build: 'broad',
    skin: '#f1c4a0',
    eyes: '#4a2c16',
    eyeShape: 'round',
    brows: 'thick',
    hair: 'long',
    hairColor: '#a8482a',
    beard: 'full',
    glasses: 'square',
    topColor: '#6b6a3e',
    bottom: 'jeans',
    bottomColor: '#3b5a86',
    shoeColor: '#2a2018',
  },
  bald: {
    ...MAN,
    height: 'm',
    build: 'slim',
    skin: '#e3ac85',
    eyes: '#4a2c16',
    eyeShape: 'round',
    brows: 'thin',
    hair: 'none',
    hairColor: '#8e8e93',
    beard: 'goatee',
    glasses: 'round',
    topColor: '#a3a3a8',
    bottom: 'pants',
    bottomColor: '#6c6c72',
    shoeColor: '#2a2018',
  },
  gray: {
    ...MAN,
    height: 'm',
    build: 'broad',
    skin: '#e3ac85',
    eyes: '#5a5a66',
    eyeShape: 'almond',
    brows: 'thick',
    hair: 'side',
    hairColor: '#d6d4d0',
    beard: 'stubble',
    glasses: 'none',
    topColor: '#1d1d22',
    bottom: 'pants',
    bottomColor: '#1d1d22',
    shoeColor: '#111114',
  },
}

/**
 * `shown`, `hurt`, `x` and `z` hold the foe's values from the frame before. `move` compares them
 * with the present ones to find changes, and then replaces them.
 */
interface FoeFigure {
  readonly avatar: AvatarFigure
  readonly group: Group
  shown: ShownFrame
  hurt: number
  yaw: number
  x: number
  z: number
  /** The foe's recent average speed, in units per second. */
  pace: number
}

/**
 * Picks the items nearest to a place. An item that is already shown stays picked a little further away, so that it
 * doesn't come and go.
 */
export function pickNearest<Item extends { x: number; z: number }>(
  items: readonly Item[],
  isShown: (item: Item) => boolean,
  { x, z }: { x: number; z: number },
): Set<Item> {
  const near = items.flatMap((item) => {
    const away = Math.hypot(item.x - x, item.z - z)
    return away < (isShown(item) ? KEPT : PICKED) ? [{ item, away }] : []
  })
  near.sort((a, b) => a.away - b.away)
  // Being shown extends an item's range, but gives it no priority in the sorting. When more than
  // 24 items are in range, a nearer new one can still displace it.
  return new Set(near.slice(0, MOST).map(({ item }) => item))
}

/**
 * `picked` holds the foes that should have a figure, `figures` those that have one. A picked foe
 * may wait some frames for its figure, while a foe that is no longer picked loses it at once.
 */
export class Figures implements MazePart {
  private readonly figures = new Map<MazeFoe, FoeFigure>()
  private picked: ReadonlySet<MazeFoe> = new Set()
  private time = 0
  /**
   * This makes the first `step` pick foes without waiting.
   */
  private pickedAt = Number.NEGATIVE_INFINITY

  constructor(private readonly world: MazeWorld) {}

  step(dt: number): void {
    this.time += dt
    if (this.time - this.pickedAt >= PICKS_EVERY) this.pick()
    // Build only one figure per frame.
    const next = [...this.picked].find((foe) => !this.figures.has(foe))
    // The set keeps the order by distance, so the nearest foe without a figure is served first.
    // Filling all 24 places takes at least 24 frames.
    if (next) this.figures.set(next, this.make(next))
    for (const [foe, figure] of this.figures) this.move(foe, figure, dt)
  }

  end(): void {
    for (const foe of [...this.figures.keys()]) this.drop(foe)
  }

  private pick(): void {
    this.pickedAt = this.time
    const { fight, player } = this.world
    this.picked = pickNearest(fight.foes, (foe) => this.figures.has(foe), player)
    // A Map allows entries to be deleted while its keys are being visited, and the remaining keys
    // still get their turn.
    for (const foe of this.figures.keys()) if (!this.picked.has(foe)) this.drop(foe)
  }

  private make({ who, x, z, hurt }: MazeFoe): FoeFigure {
    const avatar = buildAvatar(FOE_LOOKS[who])
    const group = new Group()
    group.scale.setScalar(SCALE)
    group.add(avatar.group)
    this.world.scene.add(group)
    // Starting with the foe's present position and `hurt` keeps the first `move` from seeing a
    // jump or a new hit.
    return { avatar, group, shown: { kind: '', i: 0 }, hurt, yaw: 0, x, z, pace: 0 }
  }

  private drop(foe: MazeFoe): void {
    const figure = this.figures.get(foe)
    figure?.avatar.dispose()
    figure?.group.removeFromParent()
    this.figures.delete(foe)
  }

  private move(foe: MazeFoe, figure: FoeFigure, dt: number): void {
    const { player } = this.world
    const { avatar, group } = figure
    const now = this.time * 1000
    const dx = foe.x - figure.x
    const dz = foe.z - figure.z
    // The exponential makes the average independent of the frame rate. At 1/60 second, about 0.875
    // of the old pace stays, so a foe that starts to run at 9 units per second reaches 1.12 in one
    // frame, above the 0.6 that counts as moving. If `dt` is 0, the pace stays as it is.
    const stays = Math.exp(-8 * dt)
    figure.pace = figure.pace * stays + (dt > 0 ? (Math.hypot(dx, dz) / dt) * (1 - stays) : 0)
    Object.assign(figure, { x: foe.x, z: foe.z })
    group.position.set(foe.x, foe.floor, foe.z)

    const pose = foePose(foe.frame, figure.shown, figure.pace > 0.6, foe.kind === 'soldier')
    // `foePose` needs the pose of the frame before, so this is replaced only after the call.
    figure.shown = pose
    if (pose.act) avatar.act(now, pose.act)
    // `foe.hurt` counts down after a hit, so a rise means a new one.
    if (pose.isHurt || foe.hurt > figure.hurt + 0.01) avatar.hurt(now)
    figure.hurt = foe.hurt
    avatar.setMood(pose.mood)
    // A figure that lies on the ground keeps its direction, even if the player walks around it.
    if (pose.anim !== 'down') {
      // Without movement, `atan2(0, 0)` would give 0 and turn each standing foe the same way, so
      // it keeps its yaw instead.
      const moves = Math.hypot(dx, dz) > 0.001
      const goal = pose.facesPlayer
        ? Math.atan2(player.x - foe.x, player.z - foe.z)
        : moves
          ? Math.atan2(dx, dz)
          : figure.yaw
      figure.yaw = turned(figure.yaw, goal, TURNS * dt)
    }
    group.rotation.y = figure.yaw
    avatar.pose(pose, now)
    if (foe.carries && foe.throwing > BARREL.leaves)
      this.world.show(BARREL.sprite, foe.x, foe.floor + avatar.height * SCALE, foe.z, BARREL.tall)
  }
}

/** Turns a direction towards another one, the shorter way round, by `most` radians at most. */
function turned(yaw: number, goal: number, most: number): number {
  // Sine and cosine bring the difference into the range from -π to π. From -3 to 3 it is 6, which
  // becomes about -0.28: a short turn back across π instead of almost a full circle.
  const off = Math.atan2(Math.sin(goal - yaw), Math.cos(goal - yaw))
  return yaw + Math.max(-most, Math.min(most, off))
}
