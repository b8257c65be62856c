// What happens when a foe is hurt: blood, a cry, a push backwards, and perhaps death.
import { MAX_HEALTH } from '#games/arms/carry.ts'
import { weaponById } from '#games/arms/weapons.ts'
import { dropItem } from '../play/items.ts'
import type { BurstKind, Fight, Point } from '../shots/fight.ts'
import { bloodAt } from '../shots/puffs.ts'
import type { MazeWorld } from '../world.ts'
import { foeHitLook, type MazeFoe } from './foe.ts'
import { foeFrame } from './frames.ts'

const BURNS = 4
/**
 * The shortest time in seconds between two cries of a living foe, between two blood stains of a foe, and between two
 * moments in which all foes stand still.
 */
const CRIES = 0.45
const BLEEDS = 0.3
const STOPS = 0.2
const SLIDE = 0.16
const HITS_PER_SORRY = 150

/** Wakes a foe, who then goes after the player. */
export function rouse({ roused }: Fight, foe: MazeFoe): void {
  foe.isAwake = true
  roused.add(foe)
}

/** Hurts a foe. `at` is where the foe is hit, `from` is where the attack came from. */
export function hurtFoe(
  world: MazeWorld,
  foe: MazeFoe,
  amount: number,
  at: Point,
  kind?: BurstKind,
  from: Pick<Point, 'x' | 'z'> = world.player,
): void {
  if (foe.state === 'down') return
  if (kind === 'fire' && foe.burning <= 0) foe.burning = BURNS
  if (amount <= 0) return
  const { fight, boosts, player } = world
  const harm = boosts.has('rage') ? amount * 2 : amount
  if (boosts.has('vampire')) drink(world, Math.ceil(Math.min(harm, foe.health) / 4))
  foe.health -= harm
  rouse(fight, foe)
  fight.hits++
  if (fight.hits % HITS_PER_SORRY === 0) world.playAt('voice-sorry', player.x, player.z, 1.3)

  const isDead = foe.health <= 0
  if (isDead || fight.time - foe.criedAt > CRIES) {
    foe.criedAt = fight.time
    world.playAt(isDead ? 'death-foe' : 'pain', foe.x, foe.z, 1.15)
  }
  bloodAt(world, at)
  knockFoe(world, foe, harm, kind, from)
  letGo(foe)
  foe.t = 0
  foe.eyesGlow = false
  if (isDead) fall(world, foe, kind)
  else {
    foe.state = 'hit'
    if (foe.kind === 'soldier') foe.hurt = Math.max(foe.hurt, 0.18)
  }
}

function drink({ kept }: MazeWorld, health: number): void {
  if (kept.carry.health >= MAX_HEALTH) return
  kept.carry = { ...kept.carry, health: Math.min(MAX_HEALTH, kept.carry.health + health) }
  kept.isCarryNew = true
}

/** Puts the barrel that the foe carries back in its old place. */
function letGo(foe: MazeFoe): void {
  if (foe.carries) foe.carries.gone = false
  foe.carries = null
  foe.throwing = 0
}

/**
 * Makes a foe red. Everything except fire also pushes the foe away from the attack. Shots and blows can leave a blood
 * stain, too, and make all foes stand still for a moment.
 */
function knockFoe(
  world: MazeWorld,
  foe: MazeFoe,
  harm: number,
  kind: BurstKind | undefined,
  from: Pick<Point, 'x' | 'z'>,
) {
  foe.hurt = Math.max(foe.hurt, 0.16)
  if (kind === 'fire') return
  const { fight, chance, kept } = world
  const dx = foe.x - from.x
  const dz = foe.z - from.z
  const away = Math.hypot(dx, dz) || 1
  const far = kind === 'blast' ? 3.6 : Math.min(3.2, 0.7 + 0.06 * harm) * (foe.health <= 0 ? 1.4 : 1)
  foe.slide = { x: (dx / away) * (far / SLIDE), z: (dz / away) * (far / SLIDE), left: SLIDE }
  if (kind === 'blast') return

  if (fight.time - foe.bledAt > BLEEDS) {
    foe.bledAt = fight.time
    fight.stains.add({
      x: foe.x + (dx / away) * 1.1,
      y: foe.floor,
      z: foe.z + (dz / away) * 1.1,
      size: 1.5 + Math.min(1.5, harm / 40),
      sprite: chance() < 0.5 ? 'blood-1' : 'blood-2',
      turn: chance() * 2 * Math.PI,
    })
  }
  if (weaponById(kept.carry.current).every < 0.2 || fight.time - fight.stoppedAt <= STOPS) return
  fight.stoppedAt = fight.time
  fight.stopped = Math.min(0.09, 0.025 + 0.0018 * harm)
}

function fall(world: MazeWorld, foe: MazeFoe, kind: BurstKind | undefined): void {
  const { run, life } = world.kept
  run.kills++
  life.kills++
  world.opened.gone.add(foe.id)
  foe.isCharred = kind !== undefined || foe.burning > 0
  foe.state = 'down'
  foe.isMirrored = false
  foe.burning = foe.blind = 0
  foe.frame = foe.isCharred ? foeFrame(foe.who, 'burn', 2) : foeFrame(foeHitLook(foe), 'hit', 5)
  const ammo = leaves(world, foe)
  if (!ammo) return
  // Don't drop the ammunition inside a wall.
  const x = world.ground.isBlocked(foe.x + 1.2, foe.z) ? foe.x : foe.x + 1.2
  dropItem(world, { id: `foe:${Math.round(foe.x)},${Math.round(foe.z)}`, kind: 'ammo', ammo, u: 0, v: 0 }, x, foe.z)
}

/**
 * Chooses the ammunition that a dead foe leaves. Soldiers leave rifle rounds. One in four of the others leaves
 * ammunition for one of the player's weapons, if any of them needs some.
 */
function leaves({ kept, chance }: MazeWorld, { kind }: MazeFoe) {
  if (kind === 'soldier') return 'rifle'
  if (chance() >= 0.25) return undefined
  const kinds = [...new Set(kept.carry.weapons.flatMap((id) => weaponById(id).ammo ?? []))]
  return kinds[Math.floor(chance() * kinds.length)]
}
