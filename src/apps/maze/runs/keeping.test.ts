import { beforeEach, expect, test, vi } from 'vitest'
import { Foes } from '../foes/foes.ts'
import { foesOf } from '../foes/muster.ts'
import { mazeOf } from '../layout/build.ts'
import { toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { Walk } from '../walk/walk.ts'
import { testWorld } from '../world.testing.ts'
import { Keeping } from './keeping.ts'
import { newRun } from './run.ts'
import { loadLife, loadRun, type Shelf } from './storage.ts'

const maze = mazeOf(someDistricts(60))
const small = mazeOf(someDistricts(1))
const stored = new Map<string, string>()
const shelf: Shelf = { getItem: (key) => stored.get(key) ?? null, setItem: (key, text) => void stored.set(key, text) }

/** A visit to the maze, from what is stored. */
function visit(of = maze, isWhole = true) {
  const world = testWorld(of)
  Object.assign(world.kept, { run: loadRun(shelf), life: loadLife(shelf) })
  return { world, keeping: new Keeping(world, shelf, isWhole) }
}
const room = (height: number) => {
  const { ox = 0, oy = 0 } = maze.rooms.get(height) ?? {}
  return { x: toWorld(ox), z: toWorld(oy) }
}

beforeEach(() => {
  stored.clear()
  vi.useFakeTimers({ now: 1_700_000_000_000 })
  return () => vi.useRealTimers()
})

test('the next visit begins where the last one ended, also after one without a network', () => {
  const first = visit()
  Object.assign(first.world.player, room(40), { yaw: 1 })
  first.world.opened.keys.set(12, 'blue')
  for (let at = 0; at < 200; at++) first.keeping.step(1 / 60)

  const offline = visit(small, false)
  expect(offline.world.player).toMatchObject({ x: 0, z: 0 })
  offline.keeping.step(4)
  offline.keeping.save()

  const { world } = visit()
  expect(world.player).toMatchObject({ ...room(40), yaw: 1 })
  expect([...world.opened.keys]).toEqual([[12, 'blue']])
  expect(world.kept.run).toMatchObject({ furthest: 40, district: 40 })
})

test('who comes back beside a foe is noticed only when they walk on', () => {
  const [foe] = maze.districts.flatMap((district) => foesOf(maze, district))
  if (!foe) throw new Error('There are no foes.')
  const first = visit()
  Object.assign(first.world.player, { x: foe.x + 2, z: foe.z })
  first.keeping.save()

  const { world } = visit()
  const walk = new Walk(world, world.ground)
  const foes = new Foes(world)
  const isNoticed = () => {
    for (let at = 0; at < 60; at++) {
      walk.step(1 / 60)
      foes.step(1 / 60)
    }
    return world.fight.foes.some(({ isAwake }) => isAwake)
  }
  expect(isNoticed()).toBe(false)
  walk.wish.x = 0.1
  expect(isNoticed()).toBe(true)
})

test('a place of another layout, or in a wall, becomes the start of its district', () => {
  for (const place of [{ layout: 'maze-0' }, { layout: 'maze-1', x: 4_444 }]) {
    stored.set('maze.run', JSON.stringify({ ...newRun(), x: 3, z: 3, district: 7, ...place }))
    expect(visit().world.player).toMatchObject(room(7))
  }
})

test('a maze that was left open takes over the run of one that was played since', () => {
  const left = visit()
  const other = visit()
  vi.advanceTimersByTime(5_000)
  Object.assign(other.world.player, room(20))
  other.keeping.save()
  Object.assign(left.world.player, room(3))
  left.keeping.save()
  expect(left.world.player).toMatchObject(room(20))
  expect(visit().world.player).toMatchObject(room(20))
})

test('what is odd in storage does not break the maze', () => {
  const odd = { keys: [[3, 'green'], 7, [9, 'red']], shots: 'many', x: 'here', secrets: null, furthest: -4, kills: 12 }
  stored.set('maze.run', JSON.stringify(odd))
  stored.set('maze.life', '[1]')
  expect(loadRun(shelf)).toMatchObject({ keys: [[9, 'red']], shots: {}, x: 0, secrets: [], furthest: 0, kills: 12 })
  expect([loadLife(shelf).runs, visit().world.player.x]).toEqual([1, 0])
})

test('nobody is saved while they fall', () => {
  const { world, keeping } = visit()
  world.player.dying = 1
  expect([keeping.save(), stored.has('maze.run')]).toEqual([false, false])
})
