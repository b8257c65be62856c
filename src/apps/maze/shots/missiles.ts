// Moves things that were thrown or launched. They explode where they land, or stay there.

import type { Weapon } from '#games/arms/weapons.ts'
import { SPRITE_ATLAS } from '#games/pixels/atlas.ts'
import { hurtFoe, rouse } from '../foes/hurt-foe.ts'
import type { MazeWorld } from '../world.ts'
import { breakProp, burstAt, burstUp } from './bursts.ts'
import type { ChargeKind, MazeCharge, MazeMissile, Point } from './fight.ts'
import { BANG, smokeAt, spawnPuff } from './puffs.ts'
import { aimDirection, aimOrigin, along, distance, marchRay } from './rays.ts'

interface Flight {
  readonly sprite: string
  readonly ends: MazeMissile['ends']
  readonly speed: number
  /**
   * Added to the vertical speed after aiming, so that a level throw still rises in an arc.
   */
  readonly up: number
  readonly fall: number
  /**
   * Seconds of flight at most. When they run out in the air, charges are laid on the spot and a
   * flashbang goes off, but the rest vanish without effect.
   */
  readonly left: number
}

/**
 * Shared values for things thrown by hand. `fly` also uses `fall` as a limit to tell them from
 * flatter shots.
 */
const THROWN = { speed: 18, up: 3.5, fall: 16, left: 6 }
/**
 * Looked up by weapon id. `THROWN` is spread first so that later fields replace its values: a
 * landmine gets speed 3.5 and no lift, but keeps fall 16 and 6 seconds.
 */
const FLIGHTS: Readonly<Record<string, Flight>> = {
  spear: { sprite: 'spear-fly', ends: 'spear', speed: 42, up: 0, fall: 2.5, left: 6 },
  flashbang: { ...THROWN, sprite: 'flashbang-obj', ends: 'bang', left: 1.3 },
  timebomb: { ...THROWN, sprite: 'timebomb-obj', ends: 'time' },
  proxmine: { ...THROWN, sprite: 'proxmine-obj', ends: 'prox' },
  remotemine: { ...THROWN, sprite: 'remotemine-obj', ends: 'remote' },
  landmine: { ...THROWN, sprite: 'landmine-obj', ends: 'land', speed: 3.5, up: 0 },
  molotov: { ...THROWN, sprite: 'molotov', ends: 'fire' },
  launcher: { ...THROWN, sprite: 'grenade', ends: 'blast', speed: 30, up: 0, fall: 8 },
  rpg: { ...THROWN, sprite: 'flame-2', ends: 'blast', speed: 50, up: 0, fall: 0 },
}
/**
 * Used for every weapon id that has no entry in `FLIGHTS`.
 */
const GRENADE: Flight = { ...THROWN, sprite: 'grenade', ends: 'blast' }

/**
 * `wide` is the drawn width, while `reach` and `high` bound the space around a foe in which the
 * spear hits.
 */
const SPEAR = { harm: 70, wide: 3.4, reach: 1.6, high: 5.5 }
const STUCK = { sprite: 'spear-stuck', tall: 1.4 }

/**
 * When a bomb or a mine explodes: after this many seconds, or when a foe or the player comes this near. Nobody can set
 * off a mine in its first `armed` seconds. Remote mines wait for `detonateRemotes`.
 */
const CHARGES: Readonly<Record<ChargeKind, { after?: number; armed?: number; foe?: number; player?: number }>> = {
  time: { after: 4.2 },
  prox: { armed: 1, foe: 5, player: 3.5 },
  land: { armed: 2, foe: 2.8, player: 2 },
  remote: {},
}
/**
 * The keys of `CHARGES` decide, so a new kind of charge is recognized as soon as it has an entry
 * there.
 */
const isCharge = (ends: MazeMissile['ends']): ends is ChargeKind => ends in CHARGES

/**
 * Distance on the ground plan, without height.
 */
const flat = (a: Pick<Point, 'x' | 'z'>, b: Pick<Point, 'x' | 'z'>) => Math.hypot(a.x - b.x, a.z - b.z)

export function launchMissile(world: MazeWorld, { id }: Weapon): void {
  const { sprite, ends, speed, up, fall, left } = FLIGHTS[id] ?? GRENADE
  const dir = aimDirection(world)
  const from = along(aimOrigin(world), dir, 1.2)
  // The spear's height follows from its width and the proportions of its picture: one twice as
  // wide as high is drawn 3.4 / 2 = 1.7 tall. A sprite that is not in the atlas counts as square.
  const { w = 1, h = 1 } = SPRITE_ATLAS[sprite] ?? {}
  world.fight.missiles.push({
    sprite,
    ends,
    fall,
    left,
    x: from.x,
    y: from.y - 0.5,
    z: from.z,
    tall: ends === 'spear' ? (SPEAR.wide * h) / w : 0.8,
    v: { x: dir.x * speed, y: dir.y * speed + up, z: dir.z * speed },
  })
}

export function stepMissiles(world: MazeWorld, dt: number): void {
  const { missiles } = world.fight
  // Go through a copy, because missiles leave the list when they end.
  for (const missile of [...missiles]) {
    if (fly(world, missile, dt)) showAt(world, missile, missile)
    else missiles.splice(missiles.indexOf(missile), 1)
  }
}

/**
 * Treats `y` as the middle of the sprite and passes on its lower edge. `stepCharges` raises a
 * charge by only 0.45 of its height, so one of height 0.8 on a floor at 0 is drawn from -0.04,
 * slightly sunk in.
 */
const showAt = ({ show }: MazeWorld, { x, y, z }: Point, { sprite, tall }: Pick<MazeMissile, 'sprite' | 'tall'>) =>
  show(sprite, x, y - tall / 2, z, tall)

/** Moves a missile; returns false once its flight is over. */
function fly(world: MazeWorld, missile: MazeMissile, dt: number): boolean {
  const { player, isFromAbove, chance } = world
  const { v, ends, fall } = missile
  missile.left -= dt
  v.y -= fall * dt
  const speed = Math.hypot(v.x, v.y, v.z)
  // Seen from above, spears and shots that fall more slowly than a throw are tested as flat;
  // `spearHits` then ignores height. Thrown things keep their arc.
  const isFlat = isFromAbove && (ends === 'spear' || fall < THROWN.fall)
  const dir = { x: v.x / speed, y: v.y / speed, z: v.z / speed }
  // The ray covers exactly the path of this step, so a fast missile cannot skip a wall: at speed
  // 50, a step of 0.05 seconds is 2.5 units long. A missile at rest has no valid direction, so it
  // is not tested.
  const hit = speed > 0 ? marchRay(world, missile, dir, speed * dt, isFlat) : null
  if (hit || missile.left <= 0) {
    // The order of the cases matters. Charges and flashbangs act even if time ran out in the air,
    // so they come before the check for a missing hit; everything after that check can rely on
    // `hit`.
    const { x, y, z } = missile
    const end = hit ? along(hit.at, hit.normal, 0.3) : { x, y, z }
    if (isCharge(ends)) layCharge(world, ends, hit?.at ?? end, missile.sprite)
    else if (ends === 'bang') flashBang(world, end)
    else if (!hit) return false
    else if (ends !== 'spear') burstAt(world, hit, ends)
    else if (hit.prop) breakProp(world, hit.prop, 2)
    else world.fight.spears.push(end)
    return false
  }
  // The missile moves only now that the path is known to be free, and the tests below use its new
  // position.
  missile.x += v.x * dt
  missile.y += v.y * dt
  missile.z += v.z * dt
  if (ends === 'spear' && spearHits(world, missile, isFlat)) return false
  // A foe's missile need not touch the player; coming within 2.6 units is enough to set it off.
  if (missile.isFoes && distance(missile, player) < 2.6) {
    burstUp(world, { x: missile.x, y: missile.y, z: missile.z }, 'blast')
    return false
  }
  // Only missiles without any fall, such as rockets, leave a trail. The odds grow with `dt`, so
  // the trail is about equally dense at any frame rate.
  if (fall === 0 && chance() < 18 * dt) smokeAt(world, missile, 0.7, { lasts: 0.6, rise: 0.4, grow: 0.8 })
  return true
}

/**
 * Hits at most one foe, the first match in the list, and the spear is then used up instead of
 * staying in `fight.spears`. Only the position after the step is tested; at speed 42 and 60 steps
 * a second it moves 0.7 units, well within the reach of 1.6.
 */
function spearHits(world: MazeWorld, spear: MazeMissile, isFlat: boolean): boolean {
  const foe = world.fight.foes.find(
    (one) =>
      one.state !== 'down' &&
      flat(one, spear) < SPEAR.reach &&
      (isFlat || (spear.y > one.floor && spear.y < one.floor + SPEAR.high)),
  )
  if (foe) hurtFoe(world, foe, SPEAR.harm * (world.boosts.has('berserk') ? 5 : 1), spear)
  return foe !== undefined
}

function layCharge({ fight }: MazeWorld, kind: ChargeKind, { x, y, z }: Point, sprite: string): void {
  fight.charges.push({ kind, sprite, x, y, z, tall: kind === 'land' ? 0.6 : 0.8, age: 0 })
}

export function stepCharges(world: MazeWorld, dt: number): void {
  const { fight, player } = world
  // Goes through a copy, because `detonate` takes charges out of the list.
  for (const charge of [...fight.charges]) {
    charge.age += dt
    // The defaults switch off what a kind does not have: an age never exceeds infinity, and no
    // distance is below 0. A remote mine therefore never explodes here.
    const {
      after = Number.POSITIVE_INFINITY,
      armed = Number.POSITIVE_INFINITY,
      foe = 0,
      player: own = 0,
    } = CHARGES[charge.kind]
    // A function, so that distances are measured only once the charge is armed.
    const isMet = () =>
      flat(charge, player) < own || fight.foes.some((one) => one.state !== 'down' && flat(charge, one) < foe)
    if (charge.age >= after || (charge.age > armed && isMet())) detonate(world, charge)
    else showAt(world, { ...charge, y: charge.y + 0.45 * charge.tall }, charge)
  }
  for (const spear of fight.spears) showAt(world, spear, STUCK)
}

function detonate(world: MazeWorld, charge: MazeCharge): void {
  const { charges } = world.fight
  charges.splice(charges.indexOf(charge), 1)
  burstUp(world, charge, 'blast')
}

/** Whether a remote mine lies in the maze, or is still in the air. */
export const hasRemotes = ({ fight }: MazeWorld): boolean =>
  fight.charges.some(({ kind }) => kind === 'remote') || fight.missiles.some(({ ends }) => ends === 'remote')

/** Sets off all remote mines that have landed; returns false if there are none. */
export function detonateRemotes(world: MazeWorld): boolean {
  // `filter` makes a new list, so `detonate` can remove mines from `charges` during the loop.
  // Mines still in the air are not among them, so this can return false while `hasRemotes` returns
  // true.
  const mines = world.fight.charges.filter(({ kind }) => kind === 'remote')
  for (const mine of mines) detonate(world, mine)
  return mines.length > 0
}

/** Blinds all foes nearby, and harms nobody. */
function flashBang(world: MazeWorld, at: Point): void {
  spawnPuff(world, BANG, at, 7, { lasts: 0.7, rise: 0.2, grow: 0.3 })
  world.playAt('explosion', at.x, at.z, 0.8, 1.6)
  for (const foe of world.fight.foes) {
    // Walls and height do not shield a foe; only the distance on the ground plan counts.
    if (foe.state === 'down' || flat(foe, at) >= 20) continue
    // Set, not added, so a second flashbang restarts the 3.5 seconds instead of extending them.
    foe.blind = 3.5
    rouse(world.fight, foe)
  }
}
