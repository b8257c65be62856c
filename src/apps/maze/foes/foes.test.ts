/*
 * Checks how foes are placed, named, woken, hurt and made to attack, by stepping them through a
 * test world. The maze of 300 districts is built once and shared, while the world, its foes and
 * the source of chance are renewed before each test. Most tests call `meet` to leave a single foe
 * with a clear view of the player, then either let time pass with `steps` or harm the foe
 * directly. They read the outcome from the foe and from what the world recorded. Chance is fixed,
 * so every run takes the same course.
 */
import { beforeEach, expect, test } from 'vitest'
import { weaponById } from '#games/arms/weapons.ts'
import { mazeOf } from '../layout/build.ts'
import { cellKey, toCell, toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { fireWeapon } from '../shots/shoot.ts'
import { Shots } from '../shots/shots.ts'
import { type TestWorld, testWorld } from '../world.testing.ts'
import type { MazeFoe } from './foe.ts'
import { Foes } from './foes.ts'
import { foeFrame, parseFoeFrame } from './frames.ts'
import { hurtFoe } from './hurt-foe.ts'
import { foesOf } from './muster.ts'

const maze = mazeOf(someDistricts(300))
let world: TestWorld
let foes: Foes
let draws: number[]

beforeEach(() => {
  world = testWorld(maze)
  draws = []
  // With no draws queued, chance is 0.5. A brute's blow then lands (0.5 < 1), but no brute lifts a
  // barrel (0.5 >= 0.35) and no dead brute leaves ammunition (0.5 >= 0.25).
  world.chance = () => draws.shift() ?? 0.5
  foes = new Foes(world)
})

/**
 * Runs frames of 1/60 second. `until` is tested before each frame, so the world stays exactly as
 * the deciding frame left it.
 */
const steps = (seconds: number, until = () => false) => {
  for (let at = 0; at < seconds * 60 && !until(); at++) foes.step(1 / 60)
}
/**
 * Finds a foe for which `fits` returns true, and puts the player `away` units from the foe, with nothing in between.
 * Removes the other foes.
 */
function meet(fits: (foe: MazeFoe) => boolean, away = 10): MazeFoe {
  for (const district of maze.districts) {
    for (const foe of foesOf(maze, district)) {
      const z = foe.z + away
      // Samples the line to the player every 5 units, both ends included: for 20 units, at 0, 5,
      // 10, 15 and 20. A wall, prop, door or other district at any of these points rules the foe
      // out.
      const isHere = Array.from({ length: away / 5 + 1 }, (_, at) => foe.z + at * 5).every((along) => {
        const gx = toCell(foe.x)
        const gy = toCell(along)
        const cell = maze.grid.at(gx, gy)
        const isClear = !maze.props.has(cellKey(gx, gy)) && !maze.doors.has(cellKey(gx, gy))
        return isClear && !cell.wall && cell.district === district
      })
      if (!isHere || !fits(foe)) continue
      // The eyes of a foe are also 4.2 above his floor, so the line of sight is level.
      Object.assign(world.player, { x: foe.x, z, y: foe.floor + 4.2, floor: foe.floor })
      world.inSight.clear()
      world.inSight.add(district.height)
      // The first step gathers foes whatever its length, because `lookedAt` starts at minus
      // infinity. With a length of 0, nobody moves before the search below.
      foes.step(0)
      // `Foes` creates its own objects, so the foe is found again by position, not by identity.
      const met = world.fight.foes.find((one) => one.x === foe.x && one.z === foe.z)
      if (!met) throw new Error('He is not among those around.')
      world.fight.foes = [met]
      // Keep the other foes from joining in.
      Object.assign(foes, { gather: () => {} })
      return met
    }
  }
  throw new Error('Nobody is like that.')
}

test('every player meets the same foes, each in a cell of his own on open ground', () => {
  const all = maze.districts.map((district) => foesOf(maze, district))
  expect(maze.districts.map((district) => foesOf(maze, district))).toEqual(all)
  for (const some of all) {
    const cells = some.map(({ x, z }) => cellKey(toCell(x), toCell(z)))
    expect(new Set(cells).size).toBe(cells.length)
    expect(cells.every((key) => !maze.grid.atKey(key).wall)).toBe(true)
  }
  const everybody = all.flat()
  expect(everybody.length).toBeGreaterThan(500)
  // Three looks times two kinds makes six.
  expect(new Set(everybody.map(({ who, kind }) => `${who} ${kind}`)).size).toBe(6)
  // No foe waits where the player begins.
  const { ox = 0, oy = 0 } = maze.rooms.get(3) ?? {}
  expect(all[3]?.some(({ x, z }) => x === toWorld(ox) && z === toWorld(oy))).toBe(false)
})

test('the pictures of a foe start again after the last one', () => {
  const names = [foeFrame('beard', 'walk', 9), foeFrame('gray', 'aim', 3), foeFrame('bald', 'fire', 0)]
  // The count wraps both ways. Picture 0 of "fire" gives index (-1 % 3 + 3) % 3 = 2, which is the
  // third picture.
  expect(names).toEqual(['e-beard-walk-1', 'e-gray-aim-1', 'e-bald-fire-3'])
  expect(parseFoeFrame('e-gray-cry-torch-12')).toEqual({ who: 'gray', mood: 'cry', kind: 'torch', i: 12 })
  expect([parseFoeFrame('e-gray-cry-run-1'), parseFoeFrame('beard-walk-down-0')]).toEqual([null, null])
})

test('a brute who sees the player comes and strikes, but does not notice an invisible player', () => {
  const brute = meet(({ kind }) => kind === 'brute', 20)
  world.boosts.set('invisible', 9)
  steps(2)
  expect(brute.isAwake).toBe(false)
  world.boosts.clear()
  steps(8, () => world.kept.carry.health < 100)
  expect(world.kept.carry.health).toBeLessThan(100)
  // Brutes stop to strike at 3.6 units, so 3.7 leaves a small margin.
  expect([brute.state, Math.hypot(brute.x - world.player.x, brute.z - world.player.z) < 3.7]).toEqual(['fight', true])
  expect(world.heard).toEqual(['growl', 'punch'])
})

test('a soldier shoots from where he stands, and leaves his ammunition when he dies', () => {
  const soldier = meet(({ kind }) => kind === 'soldier', 20)
  const { x, z } = soldier
  steps(4, () => world.kept.carry.health < 100)
  // He fires without a step because waking sets `seesPlayer`, and a soldier chases only while that
  // is false. At 20 units his odds are 0.95 - 0.2 = 0.75 before his grit is added, and chance is
  // 0.5.
  expect([soldier.x, soldier.z, world.heard.includes('rifle')]).toEqual([x, z, true])
  expect(world.fight.traces.items[0]?.kind).toBe('foe')
  hurtFoe(world, soldier, 500, soldier as never)
  expect([...world.items.values()].flat().at(-1)?.pickup ?? null).not.toBeUndefined()
  const dropped = [...world.items.values()].flat().filter(({ pickup }) => pickup?.id.startsWith('foe:'))
  expect(dropped.map(({ pickup }) => pickup?.ammo)).toEqual(['rifle'])
  // A foe that is already dead can't be hurt again.
  const { kills } = world.kept.run
  hurtFoe(world, soldier, 500, soldier as never)
  expect([kills, world.kept.run.kills, soldier.state]).toEqual([1, 1, 'down'])
})

test('a foe who was set on fire burns until he falls', () => {
  const foe = meet(({ kind }) => kind === 'brute')
  hurtFoe(world, foe, 1, { x: 0, y: 0, z: 0 }, 'fire')
  steps(1.1)
  // Burning starts at 4 seconds and hurts whenever its doubled value passes a whole number: in the
  // first frame, then after about 0.5 and 1 second. That makes three hits of 5 on top of the first
  // 1.
  expect(foe.max - foe.health).toBe(1 + 3 * 5)
  // Rage doubles each burn from 5 to 10.
  world.boosts.set('rage', 99)
  steps(30, () => foe.state === 'down')
  expect([foe.state, foe.isCharred, foe.frame]).toEqual(['down', true, `e-${foe.who}-burn-2`])
})

test('with the vampire boost, the player heals by a quarter of the health that the foe had left', () => {
  const foe = meet(({ kind }) => kind === 'brute')
  world.boosts.set('vampire', 9)
  world.kept.carry.health = 50
  foe.health = 10
  // Only the health he had left counts, not the 90: 10 / 4 = 2.5, rounded up to 3.
  hurtFoe(world, foe, 90, { x: 0, y: 0, z: 0 })
  expect(world.kept.carry.health).toBe(53)
})

test('a taunt enrages the foes nearby for good, and after a death they sleep at home again', () => {
  const foe = meet(({ who, kind }) => who === 'bald' && kind === 'brute')
  // At 10 units he is within the 25 at which a taunt works without a line of sight.
  foes.taunt()
  foes.step(1 / 60)
  expect([foe.isEnraged, foe.isAwake, foe.frame, foe.eyesGlow]).toEqual([true, true, 'e-bald-rage-fight-1', true])
  const { x, z } = foe.home
  Object.assign(foe, { x: x + 30, z: 0 })
  // The taunt put him among the roused foes, and those are the ones a restart sends home.
  foes.restart()
  expect([foe.isEnraged, foe.isAwake, foe.x, foe.z]).toEqual([true, false, x, z])
})

test('a brute lifts a barrel to throw it, and puts it back when he is hit', () => {
  const foe = meet(({ kind }) => kind === 'brute', 30)
  const start = { x: foe.x, z: foe.z }
  const barrel = { ...[...world.props.values()][0], kind: 'barrel', x: foe.x, z: foe.z, gone: false } as never
  ;(world.props as Map<number, never>).set(cellKey(toCell(foe.x), toCell(foe.z)), barrel)
  // Must be below 0.35, or the brute never lifts the barrel.
  world.chance = () => 0.3
  steps(4, () => foe.carries !== null)
  expect(foe.carries).toMatchObject({ gone: true })
  hurtFoe(world, foe, 1, { x: 0, y: 0, z: 0 })
  expect([foe.carries, (barrel as { gone: boolean }).gone]).toEqual([null, false])
  // Lifting needs more than 18 units to the player. He has already walked closer, and would walk
  // on for another 1.4 seconds before his next try, so he starts again from 30 units without the
  // push of the hit.
  Object.assign(foe, { ...start, slide: { x: 0, z: 0, left: 0 } })
  steps(6, () => world.fight.missiles.length > 0)
  expect(world.fight.missiles[0]?.isFoes).toBe(true)
  expect((barrel as { gone: boolean }).gone).toBe(true)
})

test('fists hit a foe in front of the player, not one behind', () => {
  const foe = meet(({ kind }) => kind === 'brute', 5)
  // `meet` puts the player at a higher z than the foe, so a yaw of 0 faces him and half a turn
  // faces away.
  world.player.yaw = Math.PI
  fireWeapon(world, weaponById('fists'))
  expect(foe.health).toBe(foe.max)
  world.player.yaw = 0
  fireWeapon(world, weaponById('fists'))
  expect(foe.health).toBe(foe.max - 5)
})

test.each(['pistol', 'crossbow'])('a %s hits a foe however near he is', (id) => {
  const foe = meet(({ kind }) => kind === 'brute', 5)
  const { x, z } = foe
  const shots = new Shots(world)
  const harms = [5, 3.6, 2.5, 1.2, 0.4].map((away) => {
    // Full health each time keeps him from dying after a few bolts of 45, since a dead foe takes
    // no more harm.
    Object.assign(foe, { x, z, health: 100 })
    world.player.z = z + away
    shots.fire(weaponById(id))
    for (let at = 0; at < 6; at++) shots.step(1 / 60)
    return 100 - foe.health
  })
  expect(harms).toEqual(harms.map(() => (id === 'pistol' ? 15 : 45)))
})
