/*
 * Checks the rules of a room that can be tried without a network: when a pose is sent, how
 * reported values are cleaned, how people and ranks are named, how a voice is weighed, and how a
 * newcomer steps aside. Times and places are passed in by hand, so the limits can be hit exactly.
 * `Moves` and `MakeRoom` remember earlier calls, so the steps within their tests build on each
 * other and can't be reordered.
 */
import { expect, test } from 'vitest'
import { WorldFx, WorldYou } from './events.ts'
import { MakeRoom } from './frame/make-room.ts'
import { Moves } from './moves.ts'
import { emoteAnim, PersonRows, personLabel } from './people.ts'
import { rankOf, rankProgress, rankText } from './ranks.ts'
import { weigh } from './voice/weigh.ts'

const pose = (x: number, weapon?: string) => ({ x, y: 0, z: 0, yaw: 0, anim: 'stand', ...(weapon && { weapon }) })

test("a player's pose is sent when it has changed, but not too often", () => {
  const moves = new Moves()
  moves.note(pose(1))
  // The second pose replaces the first one before anything is sent, so 1 is never reported.
  moves.note(pose(2))
  expect(moves.due(10_000)?.x).toBe(2)
  expect(moves.note(pose(3))).toBe(false)
  // The last pose went out at 10,000, so 100 ms later is too early, and exactly 250 ms later is
  // enough.
  expect([moves.due(10_100), moves.due(10_250)?.x]).toEqual([null, 3])
  // A step of 0.04 is below the limit of 0.05, so nothing is waiting at 10,500, although 250 ms
  // have passed.
  moves.note(pose(3.04))
  expect(moves.due(10_500)).toBeNull()
  // A change of weapon has to be sent at once, because others may be watching the hands.
  expect(moves.note(pose(3, 'axe'))).toBe(true)
  expect(moves.take(10_510)?.weapon).toBe('axe')
  // The axe was sent at 10,510. After 4,990 ms there is still silence; after 5,000 ms the last
  // pose is repeated as a sign of life.
  expect([moves.due(15_500), moves.due(15_510)?.weapon]).toEqual([null, 'axe'])
  moves.forget()
  moves.note(pose(3, 'axe'))
  // The pose is the same as before, but `forget` makes it count as a change, so it goes out 250 ms
  // after the repeat.
  expect(moves.due(15_760)?.x).toBe(3)
})

test('bad values that strangers send about themselves are corrected or left out', () => {
  const [person] = PersonRows([
    ['a', 1, 0, 2, 0.5, 'walk', null, null, null, 0, 'x', 7, 3.5],
    [4],
    null,
    'b',
  ]) as object[]
  // The health "x" becomes 100, the weapon 7 becomes "", and the level 3.5 is no whole count, so
  // it becomes null.
  expect(person).toMatchObject({ id: 'a', x: 1, fight: false, hp: 100, weapon: '', level: null })
  // The name is cut to 40 characters including the ellipsis. Each fox takes two UTF-16 units, so
  // the cut has to count whole characters.
  expect(PersonRows([['b', null, 0, 'x', 0, 'run', '🦊'.repeat(5000)]])).toMatchObject([
    { x: 0, z: 0, name: `${'🦊'.repeat(39)}…` },
  ])
  // Nobody can call themselves by somebody else's number.
  expect(PersonRows([['c', 0, 0, 0, 0, 'run', '#12']])).toMatchObject([{ name: '12', number: null }])
  expect(WorldFx({ id: 'a', k: 'throw', s: 1e9, f: [1, 2], t: [1, 2, 3] })).toEqual({
    id: 'a',
    k: 'throw',
    s: 10,
    t: [1, 2, 3],
  })
  const you = { id: 'a', signed: true, hear: 0, hands: [1], kit: { pistol: 5, smg: 'x' } }
  expect(WorldYou(you)).toMatchObject({ hear: 30, voice: 40, hp: 100, hands: ['1'], kit: { pistol: 5 } })
  // A missing rank stays missing, while a null one is kept as null, so the two cases can be told
  // apart.
  expect('rank' in (WorldYou(you) as object)).toBe(false)
  expect(WorldYou({ ...you, rank: null, kit: null, hands: null })).toMatchObject({ rank: null, kit: null, hands: null })
})

test('people are called by name, number or address, and an emote fits how they move', () => {
  const address = '1EVJZ15NH8aRBXassz7KTGsCWBuyTpzc2d'
  const people = [{ id: address, name: 'Ann', number: 12 }, { number: 0 }, { id: address, name: null }, { id: 'a81f' }]
  // The number 0 is shown too, since the label asks for the type and not for a truthy value.
  expect(people.map(personLabel)).toEqual(['Ann #12', '#0', '1EVJZ1…zc2d', 'a visitor'])
  // "emotewalk" has nine letters, more than the seven that `emoteAnim` accepts, so it doesn't get
  // a second "emote".
  expect(['stand', 'walk', 'down', 'emotewalk'].map((anim) => emoteAnim(anim, true))).toEqual([
    'emote',
    'emotewalk',
    'down',
    'emotewalk',
  ])
})

// Level 13 is one past the first silver level: 13 / 12 gives metal 1, the remainder 1 gives grade
// 1, and 13 % 4 + 1 gives 2 pips. 75 is held at 59.
test.each([
  [0, 'Bronze I, 1 pip', 'bronze-1-1'],
  [13, 'Silver I, 2 pips', 'silver-1-2'],
  [12.9, 'Silver I, 1 pip', 'silver-1-1'],
  [75, 'Diamond III, 4 pips', 'diamond-3-4'],
  [-3, 'Bronze I, 1 pip', 'bronze-1-1'],
  ['x', 'Bronze I, 1 pip', 'bronze-1-1'],
])('level %s is %s', (level, words, badge) => {
  const rank = rankOf(level)
  expect([rankText(rank), rank.badge]).toEqual([words, badge])
})

test('the progress to the next rank stays between 0 and 1', () => {
  // 150 is 50 of the 200 points between the ranks, hence 0.25; the other two would be -0.25 and 4
  // without the limits.
  expect([150, 50, 900].map((xp) => rankProgress({ xp, from: 100, next: 300 }))).toEqual([0.25, 0, 1])
  expect(rankProgress({ xp: 1, from: 100, next: null })).toBe(1)
})

// The expected volumes follow (1 - distance / range) squared: 20 of 40 gives 0.25, and 1 of 40
// gives about 0.95. Somebody only 0.4 away stays in the middle, so that a tiny step doesn't throw
// the voice to one side.
test.each([
  [{ x: 0, z: 20 }, 40, 0.25, 0],
  [{ x: 0, z: 40 }, 40, 0, 0],
  [{ x: 1, z: 0 }, 40, 0.95, 0.25],
  [{ x: 100, z: 0 }, 200, 0.25, 0.9],
  [{ x: -100, z: 0 }, 200, 0.25, -0.9],
  [{ x: 0.4, z: 0 }, 40, 0.98, 0],
])('a voice at %j with range %i has the right volume and side', (speaker, range, gain, pan) => {
  const heard = weigh({ x: 0, z: 0, yaw: 0 }, speaker, range)
  expect(heard.gain).toBeCloseTo(gain, 2)
  expect(heard.pan).toBeCloseTo(pan, 2)
})

test('a newcomer is moved out of somebody who stands at the same place, but only until they walk themselves', () => {
  const at = { x: 0, z: 0 }
  // `MakeRoom` changes `at` itself, so the test reads the result there. The second argument stands
  // for a floor without walls: every step is allowed in full.
  const newcomer = new MakeRoom(at, (x, z, dx, dz) => ({ x: x + dx, z: z + dz }))
  const wait = (isWalking = false) => {
    for (let frame = 0; frame < 100; frame++) newcomer.step(0.05, isWalking, [{ x: 0, z: 0 }])
    return Math.hypot(at.x, at.z)
  }
  // The direction is random, and the last step may go a little farther than necessary.
  expect(wait()).toBeGreaterThan(1.19)
  Object.assign(at, { x: 0, z: 0 })
  // Walking once ends the stepping aside, so the next wait leaves the player at 0, on top of the
  // other, until `begin` is called.
  wait(true)
  expect(wait()).toBe(0)
  newcomer.begin()
  expect(wait()).toBeGreaterThan(1)
  // Somebody who follows the newcomer can't push them far from the door that they came in by.
  Object.assign(at, { x: 0, z: 0 })
  newcomer.begin()
  // The other person is put exactly on the newcomer before each step, so no distance is ever
  // gained; only a limit on the whole way can keep the result below 2.
  for (let frame = 0; frame < 100; frame++) newcomer.step(0.05, false, [{ ...at }])
  expect(Math.hypot(at.x, at.z)).toBeLessThan(2)
})
