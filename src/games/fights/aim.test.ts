/*
 * Checks the geometry of fights with small scenes whose answers can be worked out by hand, and
 * then the wording of fight messages. Most scenes put the player at the origin with yaw 0, which
 * looks towards negative z, so positive x is to the right.
 */
import { describe, expect, test } from 'vitest'
import { bearingOf, chargePath, heardFrom, inReach, rayHitsTarget } from './aim.ts'
import { nameFor, openedText, weaponWithArticle } from './screen/words.ts'

const ME = { x: 0, y: 0, z: 0, yaw: 0 }
const at = (x: number, z: number, y = 0) => ({ x, y, z, tall: 1.72 })

describe('a blow', () => {
  // The limit is 2.2 plus the body's 0.38, or 2.58, so 2.5 hits and 2.7 misses. Within 0.6 the
  // direction doesn't matter, and a height difference of 1.6 or more misses.
  const cases = [
    ['hits somebody straight ahead at the end of its reach', at(0, -2.5), true],
    ['misses somebody a hand further away', at(0, -2.7), false],
    ['hits somebody close behind', at(0, 0.5), true],
    ['misses somebody further behind', at(0, 1), false],
    ['misses somebody on the floor above', at(0, -1, 1.7), false],
  ] as const
  test.each(cases)('%s', (_, target, touched) => {
    expect(inReach(ME, [target], 2.2, 1)).toEqual(touched ? [target] : [])
  })

  test('hits the nearest people first, and no more than it may', () => {
    const far = at(0, -2)
    const near = at(0, -1)
    const middle = at(0.2, -1.5)
    expect(inReach(ME, [far, near, middle], 2.8, 2)).toEqual([near, middle])
  })
})

describe('a ray', () => {
  const from = { x: 0, y: 1.6, z: 0 }
  const ahead = { x: 0, y: 0, z: -1 }
  // At distance 10 the slack adds 0.12 to the radius of 0.38, so 0.45 to the side hits and 0.6
  // misses. The short target's top, with tolerance, is at 0.74, below the ray at 1.6.
  const cases = [
    [at(0, -10), ahead, 80, 10],
    [at(0.45, -10), ahead, 80, 10],
    [at(0.6, -10), ahead, 80, null],
    [at(0, -10), ahead, 9, null],
    [at(0, -10), { x: 0, y: 1, z: 0 }, 80, null],
    [{ ...at(0, -10), tall: 0.5 }, ahead, 80, null],
  ] as const
  test.each(cases)('meets the target %j in the direction %j within %i at: %j', (target, dir, max, hit) => {
    expect(rayHitsTarget(from, dir, target, max, 0.012)).toBe(hit)
  })
})

test('a thrown thing ends at the wall or on the ground', () => {
  const open = () => Number.POSITIVE_INFINITY
  const way = { x: 0, y: 0, z: -10 }
  const start = { x: 0, y: 1.5, z: 0 }
  const falls = chargePath(start, way, 9.8, 4, open)
  expect(falls.at(-1)?.y).toBe(0.05)
  // The first point is the start, so it isn't counted as a step. Falling 1.45 at 9.8 takes about
  // 0.54 seconds.
  expect((falls.length - 1) / 60).toBeCloseTo(0.54, 1)
  // The wall is at z = -3.1, and the path stops 0.05 before it.
  const wall = chargePath(start, way, 0, 4, ({ z }) => z + 3.1)
  expect(wall.at(-1)?.z).toBeCloseTo(-3.05, 2)
})

test('sounds come from where they are made', () => {
  expect(heardFrom(ME, { x: 70, z: 0 }, 1, 70)).toBeNull()
  expect(heardFrom(ME, { x: 0.4, z: 0 }, 1, 70)?.pan).toBe(0)
  // The sideways share is 10 / 10 = 1, capped at 0.9.
  expect(heardFrom(ME, { x: 10, z: 0 }, 1, 70)?.pan).toBe(0.9)
  expect(bearingOf(ME, { x: 10, z: 0 })).toBe(90)
  expect(bearingOf({ ...ME, yaw: Math.PI / 2 }, { x: 0, z: -5 })).toBe(90)
})

test('the news of a fight names people and weapons as one would say it', () => {
  const weapons = [
    ['fists', 'Fists', 'their fists'],
    ['smg', 'SMG', 'an SMG'],
    ['rpg', 'RPG', 'an RPG'],
    ['axe', 'Axe', 'an axe'],
    ['timebomb', 'Time bomb', 'a time bomb'],
  ] as const
  for (const [id, name, text] of weapons) expect(weaponWithArticle({ id, name })).toBe(text)
  expect(nameFor('me', { id: 'me', name: 'Ann', number: 1 })).toBe('You')
  expect(nameFor('me', { id: null, name: null, number: null })).toBe('a visitor')
  expect(openedText([{ name: 'Axe' }, { name: 'Pistol' }, { name: 'SMG' }])).toBe(
    'The axe, the pistol and the SMG are yours',
  )
})
