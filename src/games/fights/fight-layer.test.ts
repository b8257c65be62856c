// @vitest-environment happy-dom
import { PerspectiveCamera, Scene } from 'three'
import { beforeEach, expect, test, vi } from 'vitest'
import { type Weapon, weaponById } from '../arms/weapons.ts'
import type { ArmsState } from '../first-person/mount-arms.ts'
import type { PeopleLayer } from '../people/people-layer.ts'
import type { FightTarget } from '../people/person-view.ts'
import { Sheet } from '../pixels/sheet.ts'
import type { WorldFx, WorldHurt } from '../rooms/events.ts'
import type { FightAct, JudgedHit, WorldRoom } from '../rooms/world-room.ts'
import { createFightLayer } from './fight-layer.ts'

beforeEach(() => {
  // No sheet gives a picture in these tests, so effects that need one are left out or drawn as
  // plain lights.
  vi.spyOn(Sheet.prototype, 'picture').mockReturnValue(null)
  vi.stubGlobal('matchMedia', () => ({ matches: false }))
})

const BOB: FightTarget = {
  id: 'bob',
  x: 0,
  y: 0,
  z: -2,
  tall: 1.72,
  fight: true,
  hp: 100,
  down: false,
  name: 'Bob',
  number: null,
}
const YOU = { id: 'ann', fights: true, hp: 100, rank: null, hands: null, kit: null }

/**
 * Opens a fight on a flat field, with Bob two steps ahead. `wall` is the distance to a wall; by default there is no
 * wall.
 */
function open({ up = true, bob = {}, wall = Number.POSITIVE_INFINITY } = {}) {
  const root = document.createElement('div')
  const camera = new PerspectiveCamera()
  // Cameras in three.js look along -z by default, so the player faces Bob at z = -2.
  camera.position.y = 1.6
  const state: ArmsState = { weapon: 'fists', name: 'Fists', up, ammo: null, ammoKind: null, max: null }
  let use = (_: Weapon) => {}
  const ignore = () => {}
  const arms = {
    state,
    listen: () => ignore,
    kit: ignore,
    allow: vi.fn(),
    refill: vi.fn(),
    laid: ignore,
    // Keeps the layer's listener, so that a test can use a weapon without real arms.
    onUse: (listener: typeof use) => {
      use = listener
      return ignore
    },
  }
  const acts: FightAct[] = []
  const room = {
    // Accepts every hit, with one judgement for each.
    act: async (act: FightAct): Promise<JudgedHit[]> => {
      acts.push(act)
      return act.hits.map(() => ({ harm: 8 }))
    },
  } as unknown as WorldRoom
  const people = { targets: () => [{ ...BOB, ...bob }], hurt: ignore, acted: ignore } as unknown as PeopleLayer
  const scene = new Scene()
  const respawn = vi.fn()
  const world = {
    scene,
    camera,
    respawn,
    me: () => ({ x: 0, y: 0, z: 0, yaw: 0 }),
    blocked: (_: unknown, __: unknown, max: number) => max,
    surface: (_: unknown, __: unknown, max: number) => (wall <= max ? { t: wall, n: { x: 0, y: 0, z: 1 } } : null),
  }
  // The layer asks for the room through a function, so a test can take the room away in the middle
  // of a fight.
  const joined: { room: WorldRoom | null } = { room }
  const fights = createFightLayer(
    root,
    world,
    arms,
    () => joined.room,
    () => people,
    weaponById,
  )
  fights.you(YOU)
  // Runs whole frames of 1/60 second: 0.15 seconds are 9 frames.
  const run = (seconds: number) => {
    for (let left = Math.round(seconds * 60); left > 0; left--) fights.frame(1 / 60)
  }
  // Empties the list, so each call returns only what was sent since the last one. Within one act,
  // hits come before effects, whatever the order in which they happened.
  const sent = () => acts.splice(0).flatMap(({ hits, fx }) => [...hits, ...fx])
  return { root, fights, run, sent, joined, arms, respawn, scene, use: (id: string) => use(weaponById(id)) }
}

test('a blow is sent to the room, and counts as a hit if the room accepts it', async () => {
  const { use, run, sent, fights } = open()
  use('fists')
  run(0.15)
  expect(sent()).toEqual([
    { to: 'bob', w: 'fists' },
    { k: 'swing', w: 'fists' },
  ])
  // The judgement comes back as a promise, so the hit is counted only after it resolves.
  await vi.waitFor(() => expect(fights.status().hits).toBe(1))
})

const presses = [
  ['at Bob', {}, { x: 0, z: -1 }, true],
  ['at a picture beside him', { z: -6 }, { x: -0.7, z: -0.7 }, false],
  ['at Bob, whose hands are down', { fight: false }, { x: 0, z: -1 }, false],
] as const
test.each(presses)('a press is only a blow if it aims at a fighter: %s', (_, bob, way, isBlow) => {
  const { fights } = open({ bob })
  expect(fights.isBlow({ x: 0, y: 1.2, z: 0 }, { y: 0, ...way })).toBe(isBlow)
})

test('for some seconds after a hit, every press is a blow', () => {
  const { fights, run } = open({ bob: { z: -6 } })
  // The press goes 45 degrees to the side of Bob, who is straight ahead, so only the recent hit
  // can make it a blow.
  const beside = () => fights.isBlow({ x: 0, y: 1.2, z: 0 }, { x: -0.7, y: 0, z: -0.7 })
  fights.hurt({ to: 'ann', by: 'bob', hp: 90, harm: 10, w: 'fists', down: false } as WorldHurt)
  expect(beside()).toBe(true)
  run(7)
  expect(beside()).toBe(false)
})

test('eight pellets that hit the same person are sent as one hit', () => {
  const { use, run, sent } = open()
  use('shotgun')
  run(0.15)
  expect(sent()[0]).toEqual({ to: 'bob', w: 'shotgun', n: 8 })
})

test('with lowered hands, a shot only leaves a hole in the wall, and other weapons do nothing', () => {
  const { use, run, sent, root } = open({ up: false, wall: 5 })
  for (const weapon of ['fists', 'flamethrower', 'grenade', 'landmine', 'pistol']) use(weapon)
  run(0.2)
  // Only the pistol leaves a trace: one hole, and nothing for the room.
  expect([sent(), root.dataset.holes]).toEqual([[], '1'])
})

test('a grenade or fire from one room neither hits anybody in the next room nor is seen there', () => {
  const { use, run, sent, fights, scene } = open()
  const before = scene.children.length
  for (const weapon of ['grenade', 'molotov']) {
    use(weapon)
    // Both are still in the air after 0.3 seconds, so `left` has to remove the flight itself.
    run(0.3)
    fights.left()
    fights.you(YOU)
    sent()
    run(10)
    expect(sent()).toEqual([])
  }
  // The same with a fire that is already burning.
  use('molotov')
  run(2)
  expect(sent()).toContainEqual(expect.objectContaining({ k: 'fire' }))
  fights.left()
  expect(scene.children.length - before).toBe(0)
  fights.you(YOU)
  // A fire burns for 5 seconds, so this one would still hurt Bob now if leaving the room hadn't
  // ended it.
  run(2)
  expect(sent()).toEqual([])
})

test('a blow that was made without a room is not sent later', () => {
  const { use, run, sent, joined } = open()
  const { room } = joined
  joined.room = null
  use('fists')
  run(0.2)
  // The room is back, so a blow that had been kept would go out now.
  joined.room = room
  run(0.2)
  expect(sent()).toEqual([])
})

/**
 * Shortens each message to one word: the kind of an effect, or for a hit, the id of the person
 * hit.
 */
const kinds = (sent: ReturnType<ReturnType<typeof open>['sent']>) => sent.map((one) => ('k' in one ? one.k : one.to))

test('a grenade explodes 1.6 seconds after it was thrown', () => {
  const { use, run, sent } = open()
  use('grenade')
  run(1.5)
  expect(kinds(sent())).toEqual(['throw'])
  // The two runs end at 1.5 and 1.8 seconds, one on each side of the 1.6.
  run(0.3)
  expect(kinds(sent())).toContain('boom')
})

test('a mine beside somebody only explodes once it is armed, and the fourth mine removes the first', () => {
  const near = open({ bob: { z: -1 } })
  near.use('proxmine')
  near.run(1.4)
  expect(kinds(near.sent())).toEqual(['mine'])
  near.run(0.3)
  // A charge is taken away before its blast, so 'unmine' precedes 'boom'. Bob comes first because
  // `sent` puts hits before effects.
  expect(kinds(near.sent())).toEqual(['bob', 'unmine', 'boom'])
  // Bob is 30 away, too far to set off a mine, so only the limit of three can remove one.
  const far = open({ bob: { z: -30 } })
  for (let mine = 0; mine < 4; mine++) far.use('landmine')
  far.run(3)
  expect(kinds(far.sent())).toEqual(['mine', 'mine', 'mine', 'unmine', 'mine'])
})

test('the second use of a remote mine sets it off', () => {
  const { use, run, sent, fights } = open()
  use('remotemine')
  expect(fights.laidOf('remotemine')).toBe(1)
  use('remotemine')
  run(0.15)
  // No frame runs between the two uses, so the laying and the blast are read together here.
  expect(kinds(sent())).toEqual(['bob', 'mine', 'unmine', 'boom'])
  expect(fights.laidOf('remotemine')).toBe(0)
})

const hurt = (news: Partial<WorldHurt>): WorldHurt => ({
  to: 'ann',
  hp: 0,
  w: 'pistol',
  harm: 16,
  down: true,
  by: 'bob',
  byName: 'Bob',
  byNumber: null,
  toName: 'Ann',
  toNumber: null,
  ...news,
})

test('a player who is knocked out reads by whom, waits for a countdown, and begins again at the start', () => {
  const { fights, run, root, respawn, arms } = open()
  fights.hurt(hurt({}))
  run(0.02)
  expect(root.textContent).toContain('Bob knocked you out with a pistol')
  expect(root.querySelector('[role=alert]')?.textContent).toBe('Knocked out by BobBack on your feet in 4')
  // With `back` at 0 but the player still down, the countdown gives way to a waiting text.
  fights.self({ hp: 0, down: true, kos: 0, downs: 1, back: 0 })
  run(0.02)
  expect(root.querySelector('[role=alert]')?.textContent).toContain('Getting up…')
  // The news that the player is no longer down brings the return to the start and the refill, once
  // each.
  fights.self({ hp: 100, down: false, kos: 0, downs: 1, back: 0 })
  expect([respawn.mock.calls.length, arms.refill.mock.calls.length, fights.down]).toEqual([1, 1, false])
  // Four newer lines push the one about Bob's pistol out of the feed, which shows four at most.
  for (const to of ['b', 'c', 'd', 'e']) fights.hurt(hurt({ to, toName: to, w: 'ring', by: null }))
  expect(root.querySelectorAll('.fight-feed p')).toHaveLength(4)
  expect(root.textContent).not.toContain('with a pistol')
})

test('a player who lost the connection while knocked out can get up after the next one', () => {
  const { fights, respawn } = open()
  fights.hurt(hurt({}))
  // Joining again with no health keeps the player down; joining with health lets them get up at
  // the start.
  fights.you({ ...YOU, hp: 0 })
  expect(fights.down).toBe(true)
  fights.you(YOU)
  expect([fights.down, respawn.mock.calls.length]).toEqual([false, 1])
})

test('a new rank tells the player which weapons it unlocks', () => {
  const { fights, root, arms } = open()
  const rank = { i: 1, name: 'Bronze I', pips: 2, badge: 'bronze-1-2', xp: 50, from: 50, next: 150, up: false }
  // The first news sets what the player already has, so the message after the rank up names only
  // the axe and the SMG, not the fists.
  fights.rank({ ...rank, open: ['fists'] })
  fights.rank({ ...rank, open: ['fists', 'axe', 'smg'], up: true })
  expect(root.textContent).toContain('Rank up: Bronze I, 2 pips. The axe and the SMG are yours')
  expect(arms.allow).toHaveBeenLastCalledWith(['fists', 'axe', 'smg'])
})

test('strangers can only put a limited number of things into the scene', () => {
  const { fights, scene, run } = open()
  const before = scene.children.length
  const fx = (news: Partial<WorldFx>): WorldFx => ({ id: 'bob', k: 'mine', t: [0, 0, -5], w: 'landmine', ...news })
  for (let mine = 0; mine < 50; mine++) fights.fx(fx({ b: `${mine}` }))
  expect(scene.children.length - before).toBe(12)
  for (let shot = 0; shot < 500; shot++) fights.fx(fx({ k: 'throw', f: [0, 1, 0], s: 10 }))
  // These are the 12 mines and 200 objects in the air, which is the most effects at the same time.
  expect(scene.children.length - before).toBe(212)
  // Eve can't remove a mine that Bob laid, even with its right id.
  fights.fx(fx({ id: 'eve', k: 'unmine', b: '49' }))
  expect(scene.children.length - before).toBe(212)
  // The throws last 10 seconds, so they are gone now, while the mines stay until the player
  // leaves.
  run(10.1)
  expect(scene.children.length - before).toBe(12)
  fights.left()
  expect(scene.children.length - before).toBe(0)
})
