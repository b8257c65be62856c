// Explosions and fires, and their effects on foes, barrels, crates and torches.

import { hurtFoe } from '../foes/hurt-foe.ts'
import { byHeight } from '../layout/by-height.ts'
import type { TorchPlace } from '../layout/types.ts'
import { emptyCrate } from '../play/crates.ts'
import { eachCellNear } from '../walk/ground.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import type { BurstKind, Point } from './fight.ts'
import { BOOM, smokeAt, spawnPuff } from './puffs.ts'
import type { GridHit } from './rays.ts'

const UP: Point = { x: 0, y: 1, z: 0 }
/**
 * Harm falls in a straight line from `harm` at the centre to nothing at `reach`. A blast 4 units
 * away does 130 * (1 - 4 / 16) = 97.5, rounded to 98.
 */
const BURSTS = {
  blast: { reach: 16, harm: 130, torches: 8, flash: 0.35 },
  fire: { reach: 9, harm: 70, torches: 4, flash: 0.25 },
}
/** The harm that an explosion does to the player. `hazmat` is the share that remains with a protective suit. */
const OWN = { reach: 12, harm: 40, hazmat: 0.25 }
/**
 * The hits that a prop withstands in total. Passing this number to `breakProp` breaks a prop at
 * once.
 */
const BREAKS = 2
const TORCH_HIGH = 5.6

export const burstUp = (world: MazeWorld, at: Point, kind: BurstKind): void => burstAt(world, { at, normal: UP }, kind)

export function burstAt(world: MazeWorld, { at, normal }: Pick<GridHit, 'at' | 'normal'>, kind: BurstKind): void {
  const { fight, player, boosts, props, chance } = world
  const { reach, harm, torches, flash } = BURSTS[kind]
  // Moves the centre 0.8 units off the surface that was hit, so that the burst does not sit inside
  // it.
  const centre = { x: at.x + normal.x * 0.8, y: at.y + normal.y * 0.8, z: at.z + normal.z * 0.8 }
  // Measures on the ground plan only; differences in height do not count for foes, the player or
  // props.
  const away = ({ x, z }: Pick<Point, 'x' | 'z'>) => Math.hypot(x - centre.x, z - centre.z)
  if (kind === 'blast') {
    spawnPuff(world, BOOM, centre, 8, { lasts: 0.75, rise: 0.4, grow: 0.3 })
    const smoke = { lasts: 1.6, rise: 1.4, grow: 0.5, delay: 0.25 }
    spawnPuff(world, ['smoke-2'], { ...centre, y: centre.y + 1 }, 5, smoke)
  } else {
    // On a floor the flames stand at a fixed height above the hit. On a wall hit at height 3, with
    // a level normal, they are placed at 3 - 0.5 + 1.6 = 4.1.
    const y = (normal.y > 0 ? at.y : centre.y - 0.5) + 1.6
    spawnPuff(world, ['fire'], { ...centre, y }, 3.6, { lasts: 3.2 })
  }
  Object.assign(fight.flash, centre, { left: flash })
  // Takes the larger value, so a burst never weakens a stronger recoil that is still under way.
  player.recoil = Math.max(player.recoil, 0.03)
  blowTorches(world, centre, torches)

  for (const foe of fight.foes) {
    const far = away(foe)
    const hits = { x: foe.x, y: foe.floor + 2.5, z: foe.z }
    if (foe.state !== 'down' && far < reach)
      hurtFoe(world, foe, Math.round(harm * (1 - far / reach)), hits, kind, centre)
  }
  // Only a blast hurts the player here. At 6 units it does 40 * (1 - 6 / 12) = 20, or 5 with the
  // suit.
  const near = away(player)
  if (kind === 'blast' && near < OWN.reach)
    world.hurt(Math.round(OWN.harm * (1 - near / OWN.reach) * (boosts.has('hazmat') ? OWN.hazmat : 1)))
  world.playAt('explosion', centre.x, centre.z, 1.5)

  // Crates break at once, whereas other props get a fuse that `stepFuses` burns down. A fuse that
  // is already lit is left alone, or repeated bursts would keep delaying it.
  eachCellNear(centre.x, centre.z, reach, (key) => {
    const prop = props.get(key)
    if (!prop || prop.gone || away(prop) >= reach) return
    if (prop.kind === 'crate') breakProp(world, prop, BREAKS)
    // Barrels blow up one after the other.
    else if (!fight.fuses.has(prop)) fight.fuses.set(prop, 0.15 + chance() * 0.1)
  })
}

/** Counts hits on a barrel or a crate. After two hits, a crate breaks and a barrel blows up. */
export function breakProp(world: MazeWorld, prop: MazeProp, hits: number): void {
  if (prop.gone) return
  prop.hits += hits
  if (prop.hits < BREAKS) return
  // Must be set before the burst below: `burstAt` searches the props nearby, finds this one too,
  // and skips it only because it is gone.
  prop.gone = true
  world.opened.gone.add(`${prop.key}`)
  const { kind, x, z, lift } = prop
  if (kind === 'barrel') burstUp(world, { x, y: lift + 1.2, z }, 'blast')
  else {
    world.playAt('crate', x, z)
    emptyCrate(world, prop, world.chance)
  }
}

export function stepFuses(world: MazeWorld, dt: number): void {
  const { fuses } = world.fight
  // A Map may change while it is looped over. Barrels lit by a burst in this loop are appended and
  // visited in the same pass, so they lose `dt` at once. A barrel that was shot to pieces in the
  // meantime is gone already, and `breakProp` ignores it.
  for (const [prop, left] of fuses) {
    if (left > dt) fuses.set(prop, left - dt)
    else {
      fuses.delete(prop)
      breakProp(world, prop, BREAKS)
    }
  }
}

/**
 * Keeps each maze's torches grouped by height, so they are grouped only once. The weak keys let
 * the groups go together with their maze.
 */
const torches = new WeakMap<MazeWorld['maze'], ReadonlyMap<number, readonly TorchPlace[]>>()

/** Puts out the torches within `reach`. With a `reach` of 0, only a torch that was hit itself goes out. */
export function blowTorches(world: MazeWorld, at: Point, reach: number): void {
  const { maze, fight, inSight } = world
  const all = torches.get(maze) ?? byHeight(maze.torches)
  torches.set(maze, all)
  // Only heights in sight are searched; torches elsewhere stay lit.
  for (const height of inSight) {
    for (const torch of all.get(height) ?? []) {
      if (torch.out || fight.torchesOut.has(torch)) continue
      const flat = Math.hypot(torch.x - at.x, torch.z - at.z)
      const high = Math.abs(torch.lift + TORCH_HIGH - at.y)
      // With a reach, the distance in space counts: a torch 3 units aside and 4 higher is 5 away,
      // so it goes out at reach 8 but not at 4. Without one, the hit must lie in a narrow upright
      // cylinder around the flame.
      if (reach > 0 ? Math.hypot(flat, high) > reach : flat >= 1.1 || high >= 1.7) continue
      fight.torchesOut.add(torch)
      const top = { x: torch.x, y: torch.lift + TORCH_HIGH + 0.9, z: torch.z }
      smokeAt(world, top, 1, { lasts: 0.9, rise: 0.8, grow: 0.9, delay: 0.05 })
      world.playAt('hit', torch.x, torch.z, 0.35)
    }
  }
}
