// What happens when the player uses a weapon.
import type { Weapon } from '#games/arms/weapons.ts'
import type { MazeFoe } from '../foes/foe.ts'
import { hurtFoe } from '../foes/hurt-foe.ts'
import { eachCellNear } from '../walk/ground.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import { shootBolt } from './bolts.ts'
import { blowTorches, breakProp } from './bursts.ts'
import { launchMissile } from './missiles.ts'
import { smokeAt, sparkAt } from './puffs.ts'
import { aimDirection, aimOrigin, along, distance, type GridHit, marchRay, rayFoes } from './rays.ts'

/** How much health a hit takes from a foe, without boosts. For the shotgun, this is for each pellet. */
const WEAPON_DAMAGE: Readonly<Record<string, number>> = {
  fists: 5,
  knife: 14,
  dagger: 16,
  sword: 30,
  'spiked-bat': 25,
  axe: 35,
  chainsaw: 7,
  flamethrower: 6,
  pistol: 15,
  shotgun: 9,
  smg: 11,
  rifle: 18,
  sniper: 90,
  minigun: 12,
  laser: 22,
}
const damageOf = ({ id }: Weapon): number => WEAPON_DAMAGE[id] ?? 10

const SPREAD: Readonly<Record<string, number>> = { shotgun: 0.09, minigun: 0.03, smg: 0.03, sniper: 0 }
const PELLETS = 7
const FAR = 600
const SEEN = 120
/** How far an attack reaches, in units, and the cosine of the largest angle to the side at which it hits. */
const FLAME = { reach: 30, within: 0.82 }
const BLOW = { reach: 5.5, within: 0.72 }

export function fireWeapon(world: MazeWorld, weapon: Weapon): void {
  const { id, use } = weapon
  if (id === 'crossbow') shootBolt(world)
  else if (use === 'throw' || id === 'rpg' || id === 'launcher') launchMissile(world, weapon)
  else if (use === 'shoot') shoot(world, weapon)
  else if (id === 'flamethrower') burn(world, weapon)
  else strike(world, weapon)
}

function shoot(world: MazeWorld, weapon: Weapon): void {
  const { fight, isFromAbove } = world
  const from = aimOrigin(world)
  for (let pellet = 0; pellet < (weapon.id === 'shotgun' ? PELLETS : 1); pellet++) {
    const dir = aimDirection(world, SPREAD[weapon.id] ?? 0.012)
    const wall = marchRay(world, from, dir, FAR, isFromAbove)
    const met = rayFoes(fight.foes, from, dir, wall ? distance(from, wall.at) : FAR, isFromAbove)
    const to = met?.at ?? wall?.at ?? along(from, dir, SEEN)
    fight.traces.add({ from, to, kind: 'gun', at: fight.time })
    if (met) hurtFoe(world, met.foe, damageOf(weapon), met.at)
    else if (wall) chip(world, wall, pellet === 0 || world.chance() < 0.35)
  }
}

/**
 * Shows where a shot hit: with a hole in a wall, and with sparks and dust. Also damages barrels and crates, and puts
 * out torches.
 */
function chip(world: MazeWorld, { at, normal, prop, isDoor }: GridHit, sparks: boolean): void {
  if (prop) breakProp(world, prop, 1)
  else if (!isDoor) world.fight.holes.add({ ...at, normal, turn: world.chance() * 2 * Math.PI })
  blowTorches(world, at, 0)
  if (!sparks) return
  const out = along(at, normal, 0.25)
  sparkAt(world, out, 0.9, 0.09)
  smokeAt(world, out, 0.8, { lasts: 0.7, rise: 0.8, grow: 0.9, delay: 0.05 })
}

/**
 * Returns the distance to something in front of the player. Returns null if it is too far away, or too far to the side.
 */
function reachTo(
  { player }: MazeWorld,
  ahead: { x: number; z: number },
  at: { x: number; z: number },
  { reach, within }: typeof BLOW,
) {
  const dx = at.x - player.x
  const dz = at.z - player.z
  const away = Math.hypot(dx, dz)
  const faced = (dx * ahead.x + dz * ahead.z) / (away * Math.hypot(ahead.x, ahead.z) || 1)
  return away < reach && (away === 0 || faced >= within) ? away : null
}

const chestOf = ({ x, z, floor }: MazeFoe) => ({ x, y: floor + 3, z })
const bladeOf = ({ boosts }: MazeWorld, weapon: Weapon): number => damageOf(weapon) * (boosts.has('berserk') ? 5 : 1)

function burn(world: MazeWorld, weapon: Weapon): void {
  const ahead = aimDirection(world)
  for (const foe of world.fight.foes)
    if (foe.state !== 'down' && reachTo(world, ahead, foe, FLAME) !== null)
      hurtFoe(world, foe, bladeOf(world, weapon), chestOf(foe), 'fire')
}

/** Hits the nearest foe, barrel or crate. */
function strike(world: MazeWorld, weapon: Weapon): void {
  const { fight, player, props } = world
  const ahead = aimDirection(world)
  let foe: MazeFoe | null = null
  let least = BLOW.reach
  for (const one of fight.foes) {
    const away = one.state === 'down' ? null : reachTo(world, ahead, one, BLOW)
    if (away !== null && away < least) [foe, least] = [one, away]
  }
  let prop: MazeProp | null = null
  let nearest = least
  eachCellNear(player.x, player.z, BLOW.reach, (key) => {
    const one = props.get(key)
    const away = one && !one.gone ? reachTo(world, ahead, one, BLOW) : null
    if (one && away !== null && away < nearest) [prop, nearest] = [one, away]
  })
  if (prop) breakProp(world, prop, 2)
  else if (foe) {
    world.playAt('punch', foe.x, foe.z, 1.1)
    hurtFoe(world, foe, bladeOf(world, weapon), chestOf(foe))
  }
}
