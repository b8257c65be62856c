/*
 * Plays visits to the maze against an in-memory shelf and checks what is carried from one visit to
 * the next. Each `visit` loads the stored run and life into a fresh test world and hands both to a
 * `Keeping`, whose saves go back to the same shelf for the next `visit` to read. Two visits held
 * at once therefore act like two windows on one device. The shelf is emptied and the clock frozen
 * before each test, while the mazes are built once and shared.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { loadCarry, newCarry } from '#games/arms/carry.ts'
import { Foes } from '../foes/foes.ts'
import { hurtFoe } from '../foes/hurt-foe.ts'
import { foesOf } from '../foes/muster.ts'
import { mazeOf } from '../layout/build.ts'
import { toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { Harm } from '../play/harm.ts'
import { Taking } from '../play/items.ts'
import { breakProp } from '../shots/bursts.ts'
import { Walk } from '../walk/walk.ts'
import { testWorld } from '../world.testing.ts'
import { Keeping } from './keeping.ts'
import { newRun } from './run.ts'
import { loadLife, loadRun, type Shelf } from './storage.ts'

const maze = mazeOf(someDistricts(60))
const small = mazeOf(someDistricts(1))
const stored = new Map<string, string>()
const shelf: Shelf = { getItem: (key) => stored.get(key) ?? null, setItem: (key, text) => void stored.set(key, text) }

/** Opens the maze with the stored run. */
function visit(of = maze, isWhole = true) {
  const world = testWorld(of)
  // The kept run must be in place before `Keeping` is constructed, because its constructor is what
  // puts the player at the saved position.
  Object.assign(world.kept, { run: loadRun(shelf), life: loadLife(shelf) })
  const onOther = vi.fn()
  return { world, onOther, keeping: new Keeping(world, shelf, isWhole, onOther) }
}
const room = (height: number) => {
  // An unknown height falls back to cell 0, 0 instead of throwing, so use heights that exist in
  // the large maze.
  const { ox = 0, oy = 0 } = maze.rooms.get(height) ?? {}
  return { x: toWorld(ox), z: toWorld(oy) }
}

beforeEach(() => {
  stored.clear()
  vi.useFakeTimers({ now: 1_700_000_000_000 })
  // Vitest runs the returned function after each test, which brings the real clock back.
  return () => vi.useRealTimers()
})

test('the next visit begins where the last one ended, even after a visit without a network', () => {
  const first = visit()
  Object.assign(first.world.player, room(40), { yaw: 1 })
  first.world.opened.keys.set(12, 'blue')
  // 200 steps of 1/60 s are about 3.3 s of play. `save` is not called here, so `step` has to store
  // the run by itself.
  for (let at = 0; at < 200; at++) first.keeping.step(1 / 60)

  const offline = visit(small, false)
  // The small maze has one district and is not whole. The player starts at the origin there, and
  // neither the step nor the save may replace the stored place in district 40.
  expect(offline.world.player).toMatchObject({ x: 0, z: 0 })
  offline.keeping.step(4)
  offline.keeping.save()

  const { world } = visit()
  expect(world.player).toMatchObject({ ...room(40), yaw: 1 })
  expect([...world.opened.keys]).toEqual([[12, 'blue']])
  expect(world.kept.run).toMatchObject({ furthest: 40, district: 40 })
})

test('items, foes and crates that are gone stay gone at the next visit, and come back after a death', () => {
  const { loot } = maze
  const [foe] = maze.districts.flatMap((district) => foesOf(maze, district))
  const [crate] = maze.props.keys()
  const chest = loot.find(({ pickup }) => pickup.weapons?.includes('pistol'))
  if (!foe || !chest || crate === undefined) throw new Error('The maze is empty.')
  /** Whether a pistol, a foe and a crate are still there. */
  const left = ({ world }: ReturnType<typeof visit>) => {
    Object.assign(world.player, { x: foe.x, z: foe.z + 20, isNew: false })
    // Constructed only for its effect on the world's items. The step of 0 below then brings out
    // the foes without letting time pass.
    new Taking(world, () => {})
    new Foes(world).step(0)
    // Pickups are compared by identity, which works across visits because they share one `maze`.
    const lies = [...world.items.values()].flat().some(({ pickup, taken }) => pickup === chest.pickup && !taken)
    return [lies, world.fight.foes.some(({ id }) => id === foe.id), world.props.get(crate)?.gone === false]
  }
  const first = visit()
  expect(left(first)).toEqual([true, true, true])
  Object.assign(first.world.player, { x: chest.x, z: chest.z })
  new Taking(first.world, () => {}).step()
  // The checks for undefined can't hide a failure: if the foe or the crate were skipped, the next
  // visit would still find it.
  const met = first.world.fight.foes.find(({ id }) => id === foe.id)
  if (met) hurtFoe(first.world, met, 500, { x: 0, y: 0, z: 0 })
  const prop = first.world.props.get(crate)
  if (prop) breakProp(first.world, prop, 2)
  first.keeping.save()
  expect(left(visit())).toEqual([false, false, false])

  const dead = visit()
  // Ending the run calls `keeping.restart()` through the last argument, and that alone must store
  // the fresh run.
  new Harm(dead.world, true, { ask: () => false }, { tellEnd: async () => {} }, () => dead.keeping.restart()).endRun()
  expect(left(visit())).toEqual([true, true, true])
})

test('no foe stands near the place where a player comes back', () => {
  for (const foe of maze.districts.flatMap((district) => foesOf(maze, district)).slice(0, 40)) {
    const first = visit()
    // The saved place is about 1.9 from the foe (the root of 1.6² + 1²), well inside the 6 that
    // must be clear afterwards. With no foes out, the minimum is Infinity and passes.
    Object.assign(first.world.player, { x: foe.x - 1.6, z: foe.z + 1 })
    first.keeping.save()
    const { world } = visit()
    new Foes(world).step(0)
    const away = world.fight.foes.map(({ x, z }) => Math.hypot(x - world.player.x, z - world.player.z))
    expect(Math.min(...away)).toBeGreaterThan(6)
  }
})

test('after the run was played in another window, foes killed there are gone, and none stands near the player', () => {
  const [dead, alive] = maze.districts.map((district) => foesOf(maze, district)).find(({ length }) => length > 1) ?? []
  if (!dead || !alive) throw new Error('Every foe is alone.')
  const here = visit()
  const foes = new Foes(here.world)
  Object.assign(here.world.player, { x: dead.x, z: dead.z, isNew: false })
  foes.step(0)

  const { world, keeping } = visit()
  Object.assign(world.player, { x: alive.x, z: alive.z })
  world.opened.gone.add(dead.id)
  keeping.save()
  // Catch up first: the foes must be mustered again from the other window's place and its list of
  // the dead.
  here.keeping.catchUp()
  foes.restart()
  foes.step(0)
  const { player, fight } = here.world
  expect(fight.foes.map(({ id }) => id)).not.toContain(dead.id)
  expect(Math.min(...fight.foes.map(({ x, z }) => Math.hypot(x - player.x, z - player.z)))).toBeGreaterThan(6)
})

test('a player who comes back next to a foe is noticed only when they walk on', () => {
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
  // The wish stays set, so the second call walks for its whole second. The first call shows that
  // standing 2 away wakes nobody.
  walk.wish.x = 0.1
  expect(isNoticed()).toBe(true)
})

test('if the saved place is in a wall or belongs to another layout, the player starts in the middle of its district', () => {
  // The first case keeps the place 3, 3 and changes only the layout; the second overrides x with
  // 4444.
  for (const place of [{ layout: 'maze-0' }, { layout: 'maze-1', x: 4_444 }]) {
    stored.set('maze.run', JSON.stringify({ ...newRun(), x: 3, z: 3, district: 7, ...place }))
    expect(visit().world.player).toMatchObject(room(7))
  }
})

test('a maze that was left open takes over the run that was played in another window since', () => {
  const left = visit()
  const other = visit()
  vi.advanceTimersByTime(5_000)
  Object.assign(other.world.player, room(20))
  other.keeping.save()
  Object.assign(left.world.player, room(3))
  // This save must not store room 3. It finds the newer run and moves this player to room 20
  // instead.
  left.keeping.save()
  expect(left.world.player).toMatchObject(room(20))
  // The loot and the foes must change to those of the new run, too.
  expect(left.onOther).toHaveBeenCalledOnce()
  expect(visit().world.player).toMatchObject(room(20))
})

test.each([
  ['a maze without the land', () => visit(small, false)],
  ['a maze that was left open while another was played', null],
])('the weapons of the saved run are not overwritten by %s', (_, open) => {
  const left = visit()
  const { world, keeping } = visit()
  world.kept.carry = { ...newCarry(), weapons: ['fists', 'pistol'] }
  keeping.save()
  // `left` was opened before the pistol was saved, so it still holds the older run; the small maze
  // is opened afterwards.
  const other = open?.() ?? left
  Object.assign(other.world.kept, { carry: newCarry(), isCarryNew: true })
  other.keeping.step(2)
  expect(loadCarry(shelf).weapons).toEqual(['fists', 'pistol'])
})

test('odd values in storage do not break the maze', () => {
  const odd = { keys: [[3, 'green'], 7, [9, 'red']], shots: 'many', x: 'here', secrets: null, furthest: -4, kills: 12 }
  stored.set('maze.run', JSON.stringify(odd))
  stored.set('maze.life', '[1]')
  // Each value is judged alone: the green key and the bare 7 are dropped while the red key stays,
  // -4 becomes 0, and the valid 12 kills survive.
  expect(loadRun(shelf)).toMatchObject({ keys: [[9, 'red']], shots: {}, x: 0, secrets: [], furthest: 0, kills: 12 })
  expect([loadLife(shelf).runs, visit().world.player.x]).toEqual([1, 0])
})

test('the run is not saved while the player is dying', () => {
  const { world, keeping } = visit()
  world.player.dying = 1
  // The shelf started empty, so a missing key also proves that opening the maze wrote nothing.
  expect([keeping.save(), stored.has('maze.run')]).toEqual([false, false])
})
