// Short animations: smoke, sparks, blood and explosions.
import type { MazeWorld } from '../world.ts'
import type { MazePuff, Point } from './fight.ts'

interface PuffLife {
  /** Seconds. */
  readonly lasts: number
  /** How fast the animation moves up, in units per second, and how fast it grows, as a share per second. */
  readonly rise?: number
  readonly grow?: number
  readonly delay?: number
}

const frames = (name: string) => Array.from({ length: 8 }, (_, at) => `${name}-${at + 1}`)
export const BOOM = frames('boom')
export const BANG = frames('bang')
type Pair = readonly [readonly string[], readonly string[]]
const SPARKS: Pair = [['spark-1'], ['spark-2']]
const BLOOD: Pair = [['blood-1'], ['blood-2']]
const SMOKE = ['smoke-1']
/** How long an animation fades out at its end, as a share of its time. */
const FADES = 0.3

const oneOf = ({ chance }: MazeWorld, [a, b]: Pair) => (chance() < 0.5 ? a : b)

export function spawnPuff(
  { fight }: Pick<MazeWorld, 'fight'>,
  names: readonly string[],
  { x, y, z }: Point,
  tall: number,
  { lasts, rise = 0, grow = 0, delay = 0 }: PuffLife,
): void {
  fight.puffs.push({ frames: names, x, y, z, tall, lasts, rise, grow, age: -delay })
}

export const sparkAt = (world: MazeWorld, at: Point, tall: number, lasts: number): void =>
  spawnPuff(world, oneOf(world, SPARKS), at, tall, { lasts })

export const smokeAt = (world: MazeWorld, at: Point, tall: number, life: PuffLife): void =>
  spawnPuff(world, SMOKE, at, tall, life)

export const bloodAt = (world: MazeWorld, at: Point): void =>
  spawnPuff(world, oneOf(world, BLOOD), at, 1.6, { lasts: 0.35, grow: 0.6 })

/** Shows the animations that have begun, and removes those that are over. */
export function stepPuffs(world: MazeWorld, dt: number): void {
  const { puffs } = world.fight
  let kept = 0
  for (const puff of puffs) {
    puff.age += dt
    if (puff.age >= puff.lasts) continue
    puffs[kept++] = puff
    if (puff.age >= 0) showPuff(world, puff, dt)
  }
  puffs.length = kept
}

/**
 * Shows an animation nearer to the player, but smaller, so that it looks the same. In its real place, walls and foes
 * would hide parts of it.
 */
function showPuff(world: MazeWorld, puff: MazePuff, dt: number): void {
  const part = puff.age / puff.lasts
  puff.y += puff.rise * dt
  puff.tall *= 1 + puff.grow * dt
  const { player } = world
  const { frames, x, y, z, tall } = puff
  const frame = frames[Math.min(frames.length - 1, Math.floor(part * frames.length))] ?? ''
  const nearer = Math.min(0.5, tall / 2 / Math.hypot(player.x - x, player.y - y, player.z - z))
  const high = tall * (1 - nearer)
  world.show(
    frame,
    x + (player.x - x) * nearer,
    y + (player.y - y) * nearer - high / 2,
    z + (player.z - z) * nearer,
    high,
    ...([1, false, 0, Math.min(1, (1 - part) / FADES)] as const),
  )
}
