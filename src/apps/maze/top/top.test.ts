/*
 * Checks the decisions behind the view from above without comparing painted pixels. The first
 * tests feed plain values to the functions that choose facings, icons, pictures of foes and the
 * angle of a weapon. The last one builds a small world and follows it through `TopGatherer`, from
 * the position of a foe to a shot that appears and runs out. Its steps share that world, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import { weaponById } from '#games/arms/weapons.ts'
import { Foes } from '../foes/foes.ts'
import { foesOf } from '../foes/muster.ts'
import { mazeOf } from '../layout/build.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { fireWeapon } from '../shots/shoot.ts'
import { testWorld } from '../world.testing.ts'
import { TopGatherer } from './gather.ts'
import { facingOf, facingToward, pickupIcon, weaponIcon } from './names.ts'
import { foeFrameAbove } from './paint.ts'
import type { TopFoe } from './state.ts'
import { longAxis } from './weapon.ts'

test('a figure keeps its facing near a diagonal', () => {
  // At 1.3 to 1 the old facing "up" still holds, although x is larger; at 2 to 1 it gives way.
  // Negative z is up.
  const turns = [
    [1.3, -1, 'up'],
    [1, 0.5, 'up'],
    [1, 1.3, 'up'],
    [-1, 0, 'right'],
  ] as const
  expect(turns.map(([x, z, before]) => facingToward(x, z, before))).toEqual(['up', 'right', 'down', 'left'])
  // The same directions as in `paintWeapon`, where a yaw of 0 points up and a quarter turn points
  // left.
  expect([facingOf(0), facingOf(Math.PI / 2)]).toEqual(['up', 'left'])
})

test('pickups and weapons have their pictures', () => {
  const icon = (pickup: object) => pickupIcon({ id: '', u: 0, v: 0, ...pickup } as Parameters<typeof pickupIcon>[0])
  expect([
    icon({ kind: 'ammo', ammo: 'rifle' }),
    icon({ kind: 'ammo', ammo: 'bolts' }),
    icon({ kind: 'supply', supply: 'stimpack' }),
    icon({ kind: 'supply', supply: 'speed' }),
    icon({ kind: 'chest', weapons: ['flamethrower'] }),
    icon({ kind: 'chest', weapons: ['fists'] }),
  ]).toEqual(['pk-ammo', 'pk-arrows', 'pk-medkit', null, 'wp-2', 'pk-coin'])
  expect([weaponIcon('rpg'), weaponIcon('fists')]).toEqual(['wp-10', null])
})

/**
 * The time of 0.3 decides the numbers in `frames`: walking gives floor(2.4) = 2, standing
 * floor(1.2) = 1 and blindness floor(1.8) = 1.
 */
const foe: TopFoe = {
  x: 0,
  z: 0,
  dir: 'left',
  isMoving: true,
  who: 'gray',
  state: 'chase',
  t: 0.3,
  isBurning: false,
  isBlind: false,
  isCharred: false,
  windup: null,
  throwing: null,
  carries: null,
  flash: 0,
}
const frames = [
  [{}, 'gray-walk-left-2'],
  [{ isMoving: false }, 'gray-idle-left-1'],
  [{ state: 'fight' }, 'gray-idle-left-1'],
  [{ state: 'fight', windup: 0.5 }, 'gray-attack-left-1'],
  [{ state: 'hit', isBlind: true }, 'gray-blind-1'],
  [{ state: 'down', isCharred: true, t: 9 }, 'gray-death-5'],
  [{ state: 'down' }, ''],
] as const
test.each(frames)('seen from above, a foe with %o is drawn as %s', (how, frame) => {
  expect(foeFrameAbove({ ...foe, ...how })).toBe(frame)
})

test('finds the direction of a weapon from its pixels', () => {
  const data = new Uint8ClampedArray(4 * 25)
  // Makes the diagonal of a 5 by 5 picture opaque, from the top left to the bottom right.
  for (let at = 0; at < 5; at++) data[4 * (at * 5 + at) + 3] = 255
  // The diagonal lies at a quarter of π, which points down, so `longAxis` adds π to make it point
  // up.
  expect(longAxis({ data, width: 5 })).toBeCloseTo(Math.PI * 1.25)
  expect(longAxis({ data: new Uint8ClampedArray(16), width: 2 })).toBeNull()
})

test('the view from above shows who and what is near', () => {
  const world = testWorld(mazeOf(someDistricts(20)))
  const foes = new Foes(world)
  const [first] = world.maze.districts.flatMap((district) => foesOf(world.maze, district))
  if (!first) throw new Error('There is nobody.')
  // Puts the player 4 world units from the foe, which is 0.4 cells by the conversion below.
  Object.assign(world.player, { x: first.x, z: first.z + 4 })
  foes.step(1 / 60)
  const gatherer = new TopGatherer(world, { doing: null, emoteAt: null })
  const { foes: seen, player, shots } = gatherer.step(1 / 60)
  // Ten world units make one cell, and the view's cells are shifted by 200.
  const x = first.x / 10 + 200
  const z = first.z / 10 + 200
  expect(seen).toContainEqual(expect.objectContaining({ x, z, who: first.who }))
  expect([player.x, player.held, shots]).toEqual([x, null, []])
  expect(seen.every((one) => Math.abs(one.x - x) <= 16)).toBe(true)

  fireWeapon(world, weaponById('pistol'))
  expect(gatherer.step(1 / 60).shots.map(({ kind }) => kind)).toEqual(['gun'])
  // A tenth of a second is enough for the pistol's line to disappear.
  world.fight.time += 0.1
  expect(gatherer.step(1 / 60).shots).toEqual([])
})
