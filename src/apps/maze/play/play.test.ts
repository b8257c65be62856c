/*
 * Runs the parts of the maze game against a small test world, without a page or real time. Time
 * passes only when a test calls `step` with a fixed `dt`, so a loop's count times its `dt` gives
 * the seconds played. Hands, overlay and the box for last words are replaced by small fakes that
 * record calls or answer with set values. The parts meet only through the shared `world`, which is
 * made anew before each test, while the maze is built once.
 */
import { beforeEach, expect, test } from 'vitest'
import { fullCarry, newCarry } from '#games/arms/carry.ts'
import type { ArmsOverlay } from '#games/first-person/overlay.ts'
import { mazeOf } from '../layout/build.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import type { RunDeath } from '../runs/wallet.ts'
import { Shots } from '../shots/shots.ts'
import { Walk } from '../walk/walk.ts'
import { type TestWorld, testWorld } from '../world.testing.ts'
import type { MazePart } from '../world.ts'
import { Arms } from './arms.ts'
import { Codes } from './codes.ts'
import { emptyCrate } from './crates.ts'
import { Harm } from './harm.ts'
import { dropItem, Taking } from './items.ts'

const maze = mazeOf(someDistricts(60))
let world: TestWorld
beforeEach(() => {
  world = testWorld(maze)
})

test('cheat codes work even though their letters are also keys, and the run counts as cheated', () => {
  const done: string[] = []
  // `push` returns the new length, so each fake notes its call and answers true.
  const codes = new Codes(world, { god: () => done.push('god') > 0, ghost: () => done.push('ghost') > 0 })
  // Returns the letters whose keys do their usual action. From the third letter of a code on, they don't.
  const alone = (text: string) => [...text].filter((letter) => !codes.type(letter)).join('')
  // The first two letters pass and the rest are held back: "alvbt" leaves "al".
  expect(['alvbt', 'skpqpk', 'tifmondgx', 'yymxv'].map(alone)).toEqual(['al', 'sk', 'ti', 'yy'])
  expect([done, world.boosts.has('goggles'), world.kept.carry.armor]).toEqual([['god', 'ghost'], true, 100])
  expect(world.kept.run.cheated).toBe(true)
  // Neither text gets as far as the third letter of a code, so all the letters pass.
  expect([alone('mnpqef'), alone('xmasq')]).toEqual(['mnpqef', 'xmasq'])
})

test('a code that is typed while the player dies does not help in the next run', () => {
  const walk = new Walk(world, world.ground)
  const parts: MazePart[] = [walk]
  // Reads `parts` when called, so `harm`, which is added later, is restarted too.
  const restart = () => {
    for (const part of parts) part.restart?.()
  }
  const harm = new Harm(world, true, { ask: () => false }, { tellEnd: async () => {} }, restart)
  parts.push(harm)
  harm.hurt(500)
  // Both cheats are switched on after the deadly blow, while the player is still dying.
  world.isGod = true
  walk.mover.isGhost = true
  // Three seconds, which is more than the 2.2 that dying takes. As `ask` returns false, no time
  // for words is added.
  for (let at = 0; at < 300; at++) harm.step(1 / 100)
  harm.hurt(9)
  // Health 91 is 100 minus the full 9: god mode is off again, and the new carry has no armor to
  // spare any.
  expect([world.kept.run.cheated, world.kept.carry.health, walk.mover.isGhost]).toEqual([false, 91, false])
})

test.each([
  ['pistol', 1],
  ['smg', 10],
])('a held trigger fires the %s %i times in a second', (weapon, times) => {
  const fired: string[] = []
  const hands = { busy: false, hold() {}, use() {}, show() {}, frame() {} }
  const overlay = { hands, frame() {}, flare() {} } as unknown as ArmsOverlay
  world.kept.carry = { ...fullCarry(newCarry()), current: weapon }
  const arms = new Arms(world, overlay, ({ id }) => fired.push(id))
  arms.hold(true)
  // Sixty steps of 1/60 make one second. The hands are never busy, so they don't hold back a shot.
  for (let at = 0; at < 60; at++) arms.step(1 / 60)
  expect(fired).toEqual(Array(times).fill(weapon))
})

/**
 * Throws the player's last grenade or remote mine. Each call of `pass` then lets a second go by, and returns the weapon
 * in hand.
 */
function throwLast(weapon: 'grenade' | 'remotemine', ammo: 'grenades' | 'remotemines') {
  // Seconds for which the fake hands are still busy with the throw.
  let left = 0
  const hands = {
    get busy() {
      return left > 0
    },
    hold() {},
    use(_: string, seconds: number) {
      left = seconds
    },
    // The check sits inside the fake: taking another weapon before the throw is over fails the
    // test.
    equip: () => expect(left).toBe(0),
    show() {},
    frame(dt: number) {
      left = Math.max(0, left - dt)
    },
  }
  const overlay = { hands, frame() {}, flare() {} } as unknown as ArmsOverlay
  const carry = fullCarry(newCarry())
  world.kept.carry = { ...carry, ammo: { ...carry.ammo, [ammo]: 1 }, current: weapon }
  const shots = new Shots(world)
  const arms = new Arms(world, overlay, (one) => shots.fire(one))
  arms.use()
  const pass = () => {
    for (let at = 0; at < 60; at++) {
      // Arms move before shots, as in `OpenMaze`.
      arms.step(1 / 60)
      shots.step(1 / 60)
    }
    return world.kept.carry.current
  }
  return { shots, pass }
}

test('after the last grenade, the hands finish the throw before they take another weapon', () => {
  expect(throwLast('grenade', 'grenades').pass()).not.toBe('grenade')
})

test('the last remote mine stays in hand until it was set off', () => {
  const { shots, pass } = throwLast('remotemine', 'remotemines')
  // Two seconds go by with no mines left to throw, yet the weapon stays because the placed one can
  // still be set off.
  expect([pass(), pass()]).toEqual(['remotemine', 'remotemine'])
  expect(shots.detonate()).toBe(true)
  expect(pass()).not.toBe('remotemine')
})

test('armour and shield take part of the harm, and one death ends the run only once', () => {
  let ends = 0
  const harm = new Harm(world, true, { ask: () => false }, { tellEnd: async () => {} }, () => ends++)
  world.kept.carry.armor = 100
  world.boosts.set('shield', 9)
  harm.hurt(9)
  // The shield halves 9 to 5, rounded up. Armor takes a third of that, rounded to 2, and health
  // loses the other 3.
  expect(world.kept.carry).toMatchObject({ health: 97, armor: 98 })
  world.boosts.clear()
  world.opened.keys.set(9, 'red')
  world.kept.run.furthest = 31
  harm.hurt(500)
  // The player is already dying, so this blow is ignored and no second death is counted.
  harm.hurt(500)
  for (let at = 0; at < 300; at++) harm.step(1 / 100)
  expect([ends, world.kept.life.deaths, world.kept.life.best, world.opened.keys.size]).toEqual([1, 1, 31, 0])
  expect(world.kept.carry).toEqual(newCarry())
  expect(world.said).toEqual(['You died at district 31, Bronze I. A new run starts at Genesis with your fists.'])
})

test("after a death, the game waits for the player's last words, but not for ever", () => {
  const asked: boolean[] = []
  const left: (string | undefined)[] = []
  const tellEnd = async (death: RunDeath | undefined) => void left.push(death?.message)
  // Notes each opening and closing of the box, and answers true so that the wait for words begins.
  const ask = (isOpen: boolean) => asked.push(isOpen) > 0
  const harm = new Harm(world, true, { ask }, { tellEnd }, () => {})
  const fall = (seconds: number) => {
    for (let at = 0; at < seconds * 10; at++) harm.step(1 / 10)
  }
  harm.hurt(500)
  fall(10)
  // After 10 seconds, 2.2 of dying have passed but not the 30 for words, so the box is open and no
  // end is told.
  expect([asked, left]).toEqual([[true], []])
  harm.leave(`  The   beard ${'was not alone '.repeat(9)}`)
  // One step is enough, since `leave` has set the wait to 0.
  fall(0.1)
  // Runs of spaces become one, and the text is cut to 80 characters: 24 in the fixed start and 56
  // after it.
  expect(left).toEqual([expect.stringMatching(/^The beard was not alone .{56}$/)])
  harm.hurt(500)
  // Longer than 2.2 and 30 seconds together. The run then ends by itself with empty words, and the
  // box is closed.
  fall(33)
  expect([asked, left[1], world.player.dying]).toEqual([[true, false, true, false], '', 0])
})

test('items are taken only if the player can use them, and keys lie there again in the next run', () => {
  const equipped: string[] = []
  const taking = new Taking(world, (weapon) => equipped.push(weapon))
  const key = maze.keys[0]
  if (!key) throw new Error('There is no key.')
  Object.assign(world.player, { x: key.x, z: key.z })
  taking.step()
  expect(world.opened.keys.get(key.opens)).toBe(key.color)
  const item = [...world.items.values()].flat().find((one) => one.key === key)
  expect(item?.taken).toBe(true)
  // Does by hand what the end of a run does to the keys before the parts restart.
  world.opened.keys.clear()
  taking.restart()
  expect(item?.taken).toBe(false)

  Object.assign(world.player, { x: 0, z: 0 })
  const medkit = { id: 'crate', kind: 'medkit', u: 0, v: 0 } as const
  dropItem(world, medkit, 1, 1)
  // A dropped item is expected last in its district's list.
  const kit = world.items.get(0)?.at(-1)
  taking.step()
  // At full health the medkit is of no use, so it stays although it is within reach.
  expect(kit?.taken).toBe(false)
  world.kept.carry.health = 50
  taking.step()
  expect([kit?.taken, world.kept.carry.health]).toEqual([true, 75])
})

test('a crate gives what the player can use', () => {
  // Empties a crate with set draws instead of chance, 0 once they run out, and names only the
  // items this added.
  const inIt = (...draws: number[]) => {
    const before = world.items.get(0)?.length ?? 0
    emptyCrate(world, { x: 2, z: 2 }, () => draws.shift() ?? 0)
    const found = world.items.get(0)?.slice(before) ?? []
    return found.map(({ pickup }) => pickup?.ammo ?? pickup?.supply ?? pickup?.kind)
  }
  // The first draw decides the sort of find. Here 0.1 and 0.8 give nothing, as the player has
  // nothing yet that they would suit.
  expect([inIt(0.1, 0), inIt(0.5), inIt(0.6), inIt(0.7), inIt(0.8, 0), inIt(0.9)]).toEqual([
    ...[[], ['stimpack'], ['medkit'], ['armor'], [], []],
  ])
  world.kept.carry.weapons = ['fists', 'pistol']
  world.kept.run.furthest = 6
  // The same first draws now yield something, after the pistol and the further district were set.
  expect([inIt(0.1, 0.9), inIt(0.8, 0.9)]).toEqual([['bullets'], ['speed']])
})
