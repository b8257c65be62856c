/*
 * Checks shooting and its after-effects on a real generated maze instead of a mocked one. Actions
 * go in through a Shots object or straight through marchRay and burstUp, and results are read from
 * the world: health, traces, charges, missiles and the names of sounds played. Whatever needs time
 * happens only while steps runs, so a test can look at the state before and after a delay.
 */
import { beforeEach, expect, test } from 'vitest'
import { weaponById } from '#games/arms/weapons.ts'
import { mazeOf } from '../layout/build.ts'
import { cellKey, toCell, toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { standAt } from '../walk/place.ts'
import { type TestWorld, testWorld } from '../world.testing.ts'
import { burstUp } from './bursts.ts'
import { marchRay } from './rays.ts'
import { Shots } from './shots.ts'

/**
 * The maze is built once and shared, so a test that changed it would affect those after it.
 * beforeEach renews only the world and the shots.
 */
const maze = mazeOf(someDistricts(60))
let world: TestWorld
let shots: Shots

beforeEach(() => {
  world = testWorld(maze)
  shots = new Shots(world)
  standAt(world, 0, 0)
})
const fire = (id: string) => shots.fire(weaponById(id))
/**
 * Runs at 60 steps a second, so 0.3 seconds are 18 steps. It ends early, before the next step,
 * once `until` returns true.
 */
const steps = (seconds: number, until = () => false) => {
  for (let at = 0; at < seconds * 60 && !until(); at++) shots.step(1 / 60)
}

/** Puts a barrel or a crate on the player's floor, some units in front of them. */
function standProp(kind: 'barrel' | 'crate', away: number) {
  const x = world.player.x
  const z = world.player.z - away
  // marchRay looks up props by the cell that the line is in, so the key must belong to the cell at
  // x and z.
  const key = cellKey(toCell(x), toCell(z))
  const prop = { kind, key, x, z, height: 0, lift: world.player.floor, tall: 2.6, r: 0.9, hits: 0, gone: false }
  ;(world.props as Map<number, typeof prop>).set(key, prop)
  return prop
}

test('a ray ends at the first wall, shut door, floor or ceiling', () => {
  const north = { x: 0, y: 0, z: -1 }
  const { floor, y } = world.player
  const eyes = { x: 0, y, z: 0 }
  const hit = marchRay(world, eyes, north, 600)
  const { x = 0, z = 0 } = hit?.at ?? {}
  expect(hit?.normal).toEqual({ x: 0, y: 0, z: 1 })
  // The ray ends between an open cell and a wall or a door.
  expect(world.ground.isBlocked(x, z + 0.1)).toBe(false)
  expect(world.ground.isBlocked(x, z - 0.1)).toBe(true)
  // z is negative here, so -z is the distance to the hit, and a ray one unit shorter must find
  // nothing.
  expect(marchRay(world, eyes, north, -z - 1)).toBeNull()
  expect(marchRay(world, eyes, { x: 0, y: -1, z: 0 }, 9)?.at).toEqual({ x: 0, y: floor, z: 0 })
  expect(marchRay(world, eyes, { x: 0, y: 1, z: 0 }, 9)?.normal.y).toBe(-1)

  // Without a match, `?? [0]` gives a key but leaves `door` undefined, which the next line
  // reports.
  const [key, door] = [...maze.doors].find(([, { lock, gated, across }]) => !lock && !gated && across) ?? [0]
  if (!door) throw new Error('There is no door.')
  const before = { x: door.x, y: door.lift + 4.2, z: door.z + 9 }
  expect(marchRay(world, before, north, 9)?.isDoor).toBe(true)
  // An opening of 1 is above the 0.8 that marchRay asks for, so the same ray now runs its full 9
  // units.
  world.ground.openings.set(key, 1)
  expect(marchRay(world, before, north, 9)).toBeNull()
})

test('a shot from a pistol leaves one trace, and one from a shotgun seven', () => {
  fire('pistol')
  fire('shotgun')
  const { traces, holes } = world.fight
  // One trace plus seven makes eight. Holes can be fewer, because shots that hit a foe, a door or
  // a prop leave none.
  expect([traces.made, holes.made <= 8]).toEqual([8, true])
})

test('two shots blow up a barrel, and a blast hurts the player and soon sets off the next barrel', () => {
  const barrel = standProp('barrel', 6)
  // Looks down because the barrel is only 2.6 units tall, and a ray above its top misses. Over the
  // 5.1 units to its near side, this pitch lowers the shot by about 2.2.
  world.player.pitch = -0.4
  fire('pistol')
  expect(barrel).toMatchObject({ hits: 1, gone: false })
  fire('pistol')
  expect(barrel.gone).toBe(true)
  // The barrel was six units away, so the explosion does half as much harm as it would next to the player.
  expect(world.kept.carry.health).toBe(80)

  const next = standProp('barrel', 4)
  burstUp(world, { x: 0, y: 0, z: -11 }, 'blast')
  expect(next.gone).toBe(false)
  steps(0.3)
  expect(next.gone).toBe(true)
})

test('fire does not harm the player, and a hazmat suit absorbs most of a blast', () => {
  burstUp(world, { x: 0, y: 0, z: 0 }, 'fire')
  expect(world.kept.carry.health).toBe(100)
  world.boosts.set('hazmat', 9)
  burstUp(world, { x: 6, y: 0, z: 0 }, 'blast')
  // Only 5 health is lost, against 20 from the barrel at the same distance without the suit.
  expect(world.kept.carry.health).toBe(95)
})

test('a grenade that is thrown explodes', () => {
  fire('grenade')
  // Stops at the first step with the sound, so the missile must be gone by the end of that very
  // step.
  steps(6, () => world.heard.includes('explosion'))
  expect([world.heard.includes('explosion'), world.fight.missiles]).toEqual([true, []])
})

test('a time bomb waits for its time, a landmine for somebody near, and a remote mine for the key', () => {
  Object.assign(world.player, { pitch: -1.4 })
  for (const id of ['timebomb', 'landmine', 'remotemine']) fire(id)
  steps(1)
  expect(world.fight.charges.map(({ kind }) => kind).sort()).toEqual(['land', 'remote', 'time'])
  // Move the player away from the landmine.
  Object.assign(world.player, { x: toWorld(0), z: toWorld(0) })
  steps(4)
  expect(world.fight.charges.map(({ kind }) => kind).sort()).toEqual(['land', 'remote'])
  expect(shots.detonate()).toBe(false)
  world.kept.carry.current = 'remotemine'
  // The second call returns false because the first one used up the only remote mine.
  expect([shots.detonate(), shots.detonate()]).toEqual([true, false])
  const [mine] = world.fight.charges
  Object.assign(world.player, { x: mine?.x, z: mine?.z })
  steps(0.1)
  expect(world.fight.charges).toEqual([])
})

test('a bolt from the crossbow stops flying', () => {
  fire('crossbow')
  steps(3, () => world.fight.flying.length === 0)
  expect(world.fight.flying).toEqual([])
  // A bolt may stick or make the door sound, but not both.
  expect(world.fight.stuck.made + Number(world.heard.includes('door'))).toBeLessThanOrEqual(1)
})
