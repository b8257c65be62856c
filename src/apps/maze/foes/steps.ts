// Moves one foe in a frame. Foes sleep until they notice the player, and then attack: brutes strike and throw barrels,
// soldiers shoot.

import { clamp } from '#common/numbers.ts'
import { marchRay } from '../shots/rays.ts'
import { eachCellNear } from '../walk/ground.ts'
import type { MazeProp, MazeWorld } from '../world.ts'
import { FOE_HEIGHT, foeHitLook, foeLook, foeThrowLook, isFurious, type MazeFoe } from './foe.ts'
import { foeFrame, frameTall } from './frames.ts'
import { hurtFoe, rouse } from './hurt-foe.ts'
import { openingBeside } from './way-round.ts'

/** The distance at which a wall stops a foe. */
const AHEAD = 1.2
const EYES = 4.2
const STRIKING_DISTANCE = 3.6
const SLIDE = 0.16
const THROW = { from: 18, to: 70, reach: 16, chance: 0.35, every: 1.4, leaves: 0.45 }
/**
 * Which picture of a throw is shown until which progress (from 0 to 1): [progress, number of the picture]. `heave`
 * chooses the picture after these.
 */
const THROW_FRAMES = [
  [0.25, 1],
  [0.4, 2],
  [0.55, 3],
  [0.75, 4],
] as const
/** A foe who moves less than this share of the usual distance in a frame counts as stopped by a wall. */
const STOPPED = 0.25
const NEAR_ENOUGH = 1.5
const DONT_CARE = 0.01

export function stepFoe(world: MazeWorld, foe: MazeFoe, dt: number): void {
  slide(world, foe, dt)
  foe.hurt = Math.max(0, foe.hurt - dt)
  if (foe.state === 'down') lie(foe, dt)
  else if (foe.burning > 0 || foe.blind > 0) panic(world, foe, dt)
  else live(world, foe, dt)
}

function live(world: MazeWorld, foe: MazeFoe, dt: number): void {
  const { player } = world
  foe.t += dt
  const away = Math.hypot(foe.x - player.x, foe.z - player.z)
  if (!foe.isAwake) notice(world, foe, away, dt)
  if (foe.state === 'hit') {
    foe.frame = foeFrame(foeHitLook(foe), 'hit', 2 + Math.min(2, Math.floor(foe.t / 0.12)))
    if (foe.t >= (foe.kind === 'soldier' ? 0.3 : 0.36)) enter(foe, 'chase')
    return
  }
  if (!foe.isAwake) {
    foe.state = 'idle'
    foe.frame = foeFrame(foeLook(foe), 'walk', 1)
    foe.eyesGlow = false
    return
  }
  if (foe.roars > 0) {
    foe.roars -= dt
    foe.isMirrored = false
    foe.frame = foeFrame(foeLook(foe), 'fight', 1)
    foe.eyesGlow = foe.who === 'bald'
    return
  }
  if (foe.isEnraged && foe.who === 'bald') shootEyes(world, foe, away, dt)
  foe.looksIn -= dt
  if (foe.looksIn <= 0) {
    foe.looksIn = 0.25
    foe.seesPlayer = away < 90 * foe.grit.sight && foeSeesPlayer(world, foe)
  }
  if (foe.kind === 'soldier') stepSoldier(world, foe, away, dt)
  else if (foe.throwing > 0) heave(world, foe, dt)
  else stepBrute(world, foe, away, dt)
}

/** Changes a foe's state. Returns false if the foe was already in this state. */
function enter(foe: MazeFoe, state: MazeFoe['state']): boolean {
  if (foe.state === state) return false
  foe.state = state
  foe.t = 0
  return true
}

/** Whether a foe can see the player. Walls, shut doors, barrels and crates block the view. */
export function foeSeesPlayer(world: MazeWorld, { x, z, floor }: MazeFoe): boolean {
  const { player } = world
  const from = { x, y: floor + EYES, z }
  const dx = player.x - x
  const dy = player.y - from.y
  const dz = player.z - z
  const far = Math.hypot(dx, dy, dz)
  return far < 0.01 || marchRay(world, from, { x: dx / far, y: dy / far, z: dz / far }, far) === null
}

function notice(world: MazeWorld, foe: MazeFoe, away: number, dt: number): void {
  if (away >= 70 * foe.grit.sight) return
  foe.looksIn -= dt
  if (foe.looksIn > 0) return
  foe.looksIn = 0.3
  if (world.player.isNew || world.boosts.has('invisible') || !foeSeesPlayer(world, foe)) return
  rouse(world.fight, foe)
  foe.seesPlayer = true
  world.playAt('growl', foe.x, foe.z, 1.1)
}

/**
 * Moves a foe along each axis separately, so that a foe who runs into a wall slides along it. Returns false if a wall
 * or door was in the way.
 */
function move({ ground }: MazeWorld, foe: MazeFoe, dx: number, dz: number): boolean {
  const goesX = dx === 0 || !ground.isBlocked(foe.x + dx + AHEAD * Math.sign(dx), foe.z)
  if (goesX) foe.x += dx
  const goesZ = dz === 0 || !ground.isBlocked(foe.x, foe.z + dz + AHEAD * Math.sign(dz))
  if (goesZ) foe.z += dz
  foe.floor = ground.floorAt(foe.x, foe.z)
  return goesX && goesZ
}

/** Mirrors the picture of a foe who walks to the left, because the pictures show foes who walk to the right. */
const turn = ({ player: { yaw } }: MazeWorld, foe: MazeFoe, dx: number, dz: number): void => {
  foe.isMirrored = dx * Math.cos(yaw) - dz * Math.sin(yaw) < 0
}

/** Pushes a foe away after a hit, quickly at first. */
function slide(world: MazeWorld, foe: MazeFoe, dt: number): void {
  const { x, z, left } = foe.slide
  if (left <= 0) return
  const part = Math.min(dt, left) * (0.35 + (1.3 * left) / SLIDE)
  move(world, foe, x * part, z * part)
  foe.slide.left -= dt
}

function lie(foe: MazeFoe, dt: number): void {
  if (foe.t >= (foe.isCharred ? 1.4 : 0.6)) return
  foe.t += dt
  foe.frame = foe.isCharred
    ? foeFrame(foe.who, 'burn', 2 + Math.min(6, Math.floor(foe.t / 0.2)))
    : foeFrame(foeHitLook(foe), 'hit', 5 + Math.min(3, Math.floor(foe.t / 0.14)))
}

/** Makes a foe who burns or is blind run around. */
function panic(world: MazeWorld, foe: MazeFoe, dt: number): void {
  const { burning } = foe
  if (burning > 0) {
    foe.burning -= dt
    // Fire hurts a foe every half second. The last hit sets the foe on fire again, so the foe burns until death.
    if (Math.floor(2 * burning) !== Math.floor(2 * foe.burning))
      hurtFoe(world, foe, 5, { x: foe.x, y: foe.floor + 3, z: foe.z }, 'fire')
    if (foe.state === 'down') return
  } else foe.blind -= dt
  foe.t += dt
  foe.eyesGlow = false
  foe.panic.left -= dt
  if (foe.panic.left <= 0) foe.panic = { angle: world.chance() * 2 * Math.PI, left: 0.5 + world.chance() * 0.7 }
  const pace = (burning > 0 ? 7.5 : 2.2) * dt
  const dx = Math.cos(foe.panic.angle)
  const dz = Math.sin(foe.panic.angle)
  if (!move(world, foe, dx * pace, dz * pace)) foe.panic.left = 0
  turn(world, foe, dx, dz)
  const isCrying = foe.isEnraged && foe.who === 'gray'
  foe.frame =
    burning > 0
      ? foeFrame(isCrying ? 'gray-cry' : foe.who, 'torch', 1 + Math.floor(10 * foe.t))
      : foeFrame(foe.who, 'blind', 1 + Math.floor(6 * foe.t))
}

/** Moves a foe towards the player. If a wall is in the way, the foe heads for a gap in it. */
function chase(world: MazeWorld, foe: MazeFoe, speed: number, dt: number): void {
  const { player, ground } = world
  if (foe.seesPlayer) foe.around = null
  const goal = foe.around ?? player
  const far = Math.hypot(goal.x - foe.x, goal.z - foe.z)
  const pace = Math.min(far, speed * (isFurious(foe) ? 1.6 : 1) * foe.grit.pace * dt)
  const fromX = foe.x
  const fromZ = foe.z
  const dx = (goal.x - fromX) / (far || 1)
  const dz = (goal.z - fromZ) / (far || 1)
  move(world, foe, dx * pace, dz * pace)
  const isStopped = Math.hypot(foe.x - fromX, foe.z - fromZ) < STOPPED * pace
  if (foe.around) {
    if (isStopped || far < NEAR_ENOUGH) foe.around = null
  } else if (isStopped) foe.around = openingBeside(ground, foe, player)
  turn(world, foe, dx, dz)
}

/** Decides at random whether an attack hits the player. An invisible player is hit only a quarter as often. */
const lands = ({ boosts, chance }: MazeWorld, odds: number): boolean =>
  chance() < odds * (boosts.has('invisible') ? 0.25 : 1)

const harmOf = ({ chance }: MazeWorld, { grit }: MazeFoe, least: number, factor = 1): number =>
  Math.round((least + Math.floor(chance() * 6)) * factor * grit.harm)

function shotHits(world: MazeWorld, foe: MazeFoe, least: number): void {
  const { player, chance } = world
  world.hurt(harmOf(world, foe, least))
  if (chance() < DONT_CARE) world.playAt('voice-dontcare', player.x, player.z, 1.3)
}

function shootEyes(world: MazeWorld, foe: MazeFoe, away: number, dt: number): void {
  const { player, fight, chance } = world
  foe.eyesGlow = true
  foe.lasersIn -= dt
  foe.flare = Math.max(0, foe.flare - dt)
  if (foe.lasersIn > 0 || !foe.seesPlayer || away <= 15) return
  foe.lasersIn = (1.8 + chance() * 0.8) * foe.grit.rate
  foe.flare = 0.45
  world.playAt('laser', foe.x, foe.z, 1.1, 0.8)
  const { x, y, z } = player
  fight.traces.add({ from: eyesOf(foe), to: { x, y, z }, kind: 'laser', at: fight.time })
  if (lands(world, clamp(1 - away / 100, 0.35, 0.9))) shotHits(world, foe, 5)
}

const eyesOf = ({ x, z, floor }: MazeFoe) => ({ x, y: floor + EYES, z })

function stepSoldier(world: MazeWorld, foe: MazeFoe, away: number, dt: number): void {
  const { player, fight, chance } = world
  foe.muzzle = Math.max(0, foe.muzzle - dt)
  if (!foe.seesPlayer) {
    enter(foe, 'chase')
    if (away > STRIKING_DISTANCE) chase(world, foe, 5, dt)
    foe.frame = foeFrame(foeLook(foe), 'walk', 1 + Math.floor(8 * foe.t))
    return
  }
  if (enter(foe, 'fight')) foe.next = 0.45 + chance() * 0.4
  foe.isMirrored = false
  if (foe.t >= foe.next) {
    foe.next = foe.t + (1 + chance() * 0.9) * (isFurious(foe) ? 0.6 : 1) * foe.grit.rate
    foe.muzzle = 0.12
    foe.shots++
    world.playAt('rifle', foe.x, foe.z)
    const odds = clamp(0.95 - away / 100, 0.3, 0.85) + (isFurious(foe) ? 0.1 : 0) + foe.grit.aim
    const isHit = lands(world, odds)
    const off = () => (isHit ? 0 : chance() * 6 - 3)
    const to = { x: player.x + off(), y: player.y, z: player.z + off() }
    fight.traces.add({ from: eyesOf(foe), to, kind: 'foe', at: fight.time })
    if (isHit) shotHits(world, foe, 4)
  }
  foe.frame =
    foe.muzzle > 0
      ? foeFrame(foeLook(foe), 'fire', 1 + foe.shots)
      : foeFrame(foeLook(foe), 'aim', 1 + Math.floor(3 * foe.t))
}

function stepBrute(world: MazeWorld, foe: MazeFoe, away: number, dt: number): void {
  foe.liftsIn -= dt
  if (foe.liftsIn <= 0) {
    foe.liftsIn = THROW.every
    const isApt = foe.seesPlayer && away > THROW.from && away < THROW.to && world.chance() < THROW.chance
    const barrel = isApt ? barrelNear(world, foe) : null
    if (barrel) {
      barrel.gone = true
      foe.carries = barrel
      foe.throwing = 1
      foe.isMirrored = false
      foe.frame = foeFrame(foeThrowLook(foe), 'throw', 1)
      return
    }
  }
  if (away > STRIKING_DISTANCE) {
    enter(foe, 'chase')
    chase(world, foe, 5.5, dt)
    foe.frame = foeFrame(foeLook(foe), 'walk', 1 + Math.floor(9 * foe.t))
    return
  }
  if (enter(foe, 'fight')) foe.next = 0.55
  foe.isMirrored = false
  foe.frame = foeFrame(foeLook(foe), 'fight', 1 + Math.floor(6 * foe.t))
  if (foe.t < foe.next) return
  foe.next += (isFurious(foe) ? 0.75 : 1.1) * foe.grit.rate
  world.playAt('punch', foe.x, foe.z)
  if (lands(world, 1)) world.hurt(harmOf(world, foe, 5, isFurious(foe) ? 1.5 : 1))
}

function barrelNear({ props, fight }: MazeWorld, { x, z }: MazeFoe): MazeProp | null {
  let found: MazeProp | null = null
  eachCellNear(x, z, THROW.reach, (key) => {
    const prop = props.get(key)
    if (found || !prop || prop.kind !== 'barrel' || prop.gone || fight.fuses.has(prop)) return
    if (Math.hypot(prop.x - x, prop.z - z) < THROW.reach) found = prop
  })
  return found
}

/** Continues a foe's throw of a barrel. */
function heave(world: MazeWorld, foe: MazeFoe, dt: number): void {
  const before = foe.throwing
  foe.throwing -= dt
  if (foe.carries && before > THROW.leaves && foe.throwing <= THROW.leaves) {
    throwBarrel(world, foe)
    foe.carries = null
  }
  const part = 1 - Math.max(0, foe.throwing)
  const [, frame] = THROW_FRAMES.find(([until]) => part < until) ?? [1, foe.who === 'beard' ? 6 : 5]
  foe.frame = foeFrame(foeThrowLook(foe), 'throw', frame)
}

const BARREL = { sprite: 'e-beard-rage-throw-5', fall: 16, pace: 15 }

function throwBarrel({ player, fight, playAt }: MazeWorld, { x, z, floor }: MazeFoe): void {
  const y = floor + FOE_HEIGHT + 0.6
  const dx = player.x - x
  const dy = player.y - 1.5 - y
  const dz = player.z - z
  const time = Math.max(0.5, Math.hypot(dx, dz) / BARREL.pace)
  fight.missiles.push({
    sprite: BARREL.sprite,
    tall: frameTall(BARREL.sprite),
    x,
    y,
    z,
    fall: BARREL.fall,
    ends: 'blast',
    left: time + 2,
    isFoes: true,
    v: { x: dx / time, y: (dy + (BARREL.fall * time * time) / 2) / time, z: dz / time },
  })
  playAt('throw', x, z)
}
