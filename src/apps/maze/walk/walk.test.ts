/*
 * Plays the maze without a screen: the tests write a wish into `walk.wish`, call `walk.step` sixty
 * times per simulated second, and then look at the player, the sounds and the messages. The maze
 * is built once, while the world and the walk are new for each test. Most tests put the player
 * beside one special cell and push in a straight line. The long walk instead searches a route
 * backwards from its goal and follows it cell by cell.
 */
import { beforeEach, expect, test } from 'vitest'
import { mazeOf } from '../layout/build.ts'
import { cellKey, DIRECTIONS, keyX, keyY, toCell, toWorld } from '../layout/ground/grid.ts'
import { someDistricts } from '../layout/layout.testing.ts'
import { type TestWorld, testWorld } from '../world.testing.ts'
import { Walk } from './walk.ts'

const DT = 1 / 60
const maze = mazeOf(someDistricts(900))
let world: TestWorld
let walk: Walk
beforeEach(() => {
  world = testWorld(maze)
  walk = new Walk(world, world.ground)
})

const cellOf = () => cellKey(toCell(world.player.x), toCell(world.player.z))
/**
 * Offsets are in units from the middle of the cell; 10 leads to the middle of the next cell. The
 * speed is cleared so that the player doesn't slide on from an earlier walk.
 */
function stand(key: number, dx = 0, dz = 0) {
  Object.assign(world.player, { x: toWorld(keyX(key)) + dx, z: toWorld(keyY(key)) + dz, vx: 0, vz: 0 })
}
/** Walks in one direction for some seconds, or until `until` says so. */
function go(x: number, z: number, seconds: number, until = () => false, more = {}) {
  // `until` is asked before each step, so a walk whose goal is already reached takes no step.
  for (let left = seconds; left > 0 && !until(); left -= DT) {
    Object.assign(walk.wish, { x, z, run: false, crouch: false, jump: false }, more)
    walk.step(DT)
  }
  Object.assign(walk.wish, { x: 0, z: 0, jump: false })
}

/** Cells that people would not step on if they look where they go. */
const shunned = new Set([
  ...maze.pools.flatMap(({ gx, gy, kind, bridge }) => (kind === 'drop' && !bridge ? cellKey(gx, gy) : [])),
  ...maze.teleports.flatMap(({ room, end }) => [room, end]),
])

/** Returns the next cell on the way to a goal, for each cell. All doors and lifts count as open. */
function waysTo(goal: number): Map<number, number> {
  // The map is also the queue: a loop over its keys visits keys that are added on the way, in
  // order. The search therefore spreads evenly from the goal, and the first entry for a cell is a
  // shortest way.
  const next = new Map([[goal, goal]])
  for (const key of next.keys()) {
    // People would not walk through this cell. But if they are in it, they can walk out.
    if (shunned.has(key)) continue
    for (const [dx, dy] of DIRECTIONS) {
      const from = cellKey(keyX(key) + dx, keyY(key) + dy)
      // Secret walls count as walls here, although `Ground.isBlocked` lets people through them.
      if (!maze.grid.atKey(from).wall && !next.has(from)) next.set(from, key)
    }
    // Limits the search. Cells beyond it get no entry, and `arrive` stands still in such a cell
    // until its time is up.
    if (next.size > 4_000) break
  }
  return next
}

/**
 * Walks to a goal as a player would. If something is in the way, the player jumps or steps aside. Returns false if the
 * player gets stuck.
 */
function arrive(goal: number): boolean {
  const { player } = world
  const ways = waysTo(goal)
  let held = 0
  let aside = 0
  let side = 1
  for (let left = 90; cellOf() !== goal; left -= DT) {
    if (left < 0) return false
    // The way is looked up from the current cell on each step, so a player who was pushed aside or
    // put back after a fall finds the route again.
    const here = cellOf()
    const next = ways.get(here) ?? here
    const sx = keyX(next) - keyX(here)
    const sz = keyY(next) - keyY(here)
    const dx = player.x - toWorld(keyX(here))
    const dz = player.z - toWorld(keyY(here))
    // After walking around a thing in the middle of a cell, return to the middle line, because doors and planks are
    // narrow.
    const off = dx * sx + dz * sz > 0 ? (sx !== 0 ? dz : dx) : 0
    // Example: a player going towards +x is 1.5 units off the line in z. The wish becomes x 1 and
    // z -1.5, which leads back to the line while still going forward. `Mover` scales long wishes
    // down, so this isn't faster.
    const pull = Math.abs(off) > 1.2 ? -Math.sign(off) * 1.5 : 0
    const straight = sx !== 0 ? { x: sx, z: pull } : { x: pull, z: sz }
    const fromX = player.x
    const fromZ = player.z
    Object.assign(walk.wish, aside > 0 ? { x: side * sz, z: side * sx } : straight, { jump: held > 0.1 })
    walk.step(DT)
    // A walking player covers about 0.2 units in a step at a pace of 1, so less than 0.05 means
    // that something is in the way. After 0.1 seconds of this the player jumps, and after 0.3
    // seconds steps aside.
    held = Math.hypot(player.x - fromX, player.z - fromZ) < 0.05 ? held + DT : 0
    aside = Math.max(0, aside - DT)
    if (held < 0.3 || aside > 0) continue
    aside = 0.45
    held = 0
    // The next attempt goes to the other side, in case this one is closed by a wall.
    side = -side
  }
  return true
}

test('a player walks from Genesis through three hundred rooms, over pools, stairs and lifts', () => {
  // Everything is opened before the first step, so only the movement is tested, and no lift starts
  // at the top waiting for its switch.
  for (const { opens } of maze.switches) world.opened.switched.add(opens)
  for (const { opens, color } of maze.keys) world.opened.keys.set(opens, color)
  const stuck: number[] = []
  for (let height = 0; height < 300; height++) {
    const from = maze.rooms.get(height)
    const to = maze.rooms.get(height + 1)
    if (!from || !to) throw new Error('A room is missing.')
    // Each walk starts in its own room, so one failure doesn't spoil the next, and `stuck` lists
    // each room where a walk failed.
    stand(cellKey(from.ox, from.oy))
    if (!arrive(cellKey(to.ox, to.oy))) stuck.push(height)
  }
  expect(stuck).toEqual([])
  expect(world.heard).toEqual(expect.arrayContaining(['door', 'lift', 'step']))
})

test('a locked door stays shut without its key, and says so once', () => {
  const door = [...maze.doors.values()].find(({ lock }) => lock)
  if (!door?.lock) throw new Error('No door is locked.')
  const { x, z, key, across, lock } = door
  const sides = [-1, 1].map((side) => (across ? { x: 0, z: side } : { x: side, z: 0 }))
  // Picks the side that is not in the district behind the lock, where a player without the key
  // would stand.
  const out = sides.find(
    (side) => maze.grid.at(toCell(x + 10 * side.x), toCell(z + 10 * side.z)).district?.height !== lock.opens,
  )
  if (!out) throw new Error('The door leads nowhere.')
  stand(key, 10 * out.x, 10 * out.z)
  // Three seconds are shorter than the pause of four between two notices, so exactly one message
  // is expected.
  go(-out.x, -out.z, 3)
  expect(cellOf()).not.toBe(key)
  expect(world.said).toEqual([`This door needs the ${lock.color} skull key. It lies in district ${lock.opens - 1}.`])
  world.opened.keys.set(lock.opens, lock.color)
  go(-out.x, -out.z, 3, () => cellOf() === key)
  expect(cellOf()).toBe(key)
  // The door shuts again behind somebody who leaves.
  stand(key, 40 * out.x, 40 * out.z)
  // At 40 units the door is beyond its shutting distance of 24. It closes by 1.4 a second, so a
  // fully open door needs about 0.7 seconds.
  go(0, 0, 2)
  expect(world.ground.doorAt(key)).toBe(0)
})

test('a lift that waits for its switch lets people leave, but takes them up only once the switch is pulled', () => {
  const rise = [...maze.rises.values()].find(({ needs, dx, dy, cx, cz, height }) => {
    // The cell on the low side must belong to another district, because a held lift keeps out only
    // people from elsewhere.
    const below = maze.grid.at(toCell(cx - 10 * dx), toCell(cz - 10 * dy))
    return needs !== undefined && below.district?.height !== height
  })
  if (!rise?.needs) throw new Error('No lift waits.')
  const { key, dx, dy, low, high, needs } = rise
  stand(key, -10 * dx, -10 * dy)
  go(dx, dy, 4)
  expect(cellOf()).not.toBe(key)
  expect(world.said).toEqual([`This lift comes down from a switch on a wall of district ${needs - 1}.`])

  // People who come from inside the district can ride down.
  stand(key, 10 * dx, 10 * dy)
  go(-dx, -dy, 2, () => cellOf() === key)
  // Three seconds move the platform by up to 10.5 units, enough for this ride down.
  go(0, 0, 3)
  expect([cellOf(), world.player.floor]).toEqual([key, low])

  const lever = maze.switches.find(({ opens }) => opens === needs)
  if (!lever) throw new Error('Its switch is missing.')
  stand(cellKey(lever.gx, lever.gy))
  // With this yaw, `Doors.pull` looks along (dx, dy), towards the switch. Half a turn more puts
  // the switch behind the player, so it can't be used.
  world.player.yaw = Math.atan2(-lever.dx, -lever.dy) + Math.PI
  expect(walk.use()).toBe(false)
  world.player.yaw = Math.atan2(-lever.dx, -lever.dy)
  // The second use finds nothing, because pulled switches are skipped.
  expect([walk.use(), walk.use()]).toEqual([true, false])
  stand(key, -10 * dx, -10 * dy)
  go(0, 0, 2)
  go(dx, dy, 1.2, () => cellOf() === key)
  go(0, 0, 3)
  expect(world.player.floor).toBe(high)
})

test('a player who falls into a drop is put back where it is safe and hurt once, even with the key still held', () => {
  const pool = maze.pools.find(({ kind, bridge }) => kind === 'drop' && !bridge)
  if (!pool) throw new Error('There is no drop.')
  const way = pool.across ? { x: 1, z: 0 } : { x: 0, z: 1 }
  stand(cellKey(pool.gx, pool.gy), -10 * way.x, -10 * way.z)
  const safe = cellOf()
  go(way.x, way.z, 3, () => world.heard.includes('fall'))
  // Shorter than the second for which a fall stuns, so the held key can't cause another fall. One
  // fall costs 20 health.
  go(way.x, way.z, 0.9)
  expect([cellOf(), world.kept.carry.health]).toEqual([safe, 80])
})

test('lava takes 18 health a second', () => {
  const pool = maze.pools.find(({ kind }) => kind === 'lava')
  if (!pool) throw new Error('There is no lava.')
  stand(cellKey(pool.gx, pool.gy))
  // Lava bites for 6 whenever its heat reaches 6, three times a second. The extra hundredth makes
  // sure that rounding doesn't leave the third bite out.
  go(0, 0, 1.01)
  expect(world.kept.carry.health).toBe(82)
})

test('a teleporter takes the player to its other end, and not back until they step off', () => {
  const [pads] = maze.teleports
  if (!pads) throw new Error('There is no teleporter.')
  stand(pads.room)
  // Much longer than the cooldown of half a second, so what prevents the way back is that the pad
  // isn't armed until the player leaves it.
  go(0, 0, 3)
  expect(cellOf()).toBe(pads.end)
  expect(world.heard.filter((sound) => sound === 'teleport')).toHaveLength(1)
})

test('a player can walk out of a barrel that they stand in, but not back into it', () => {
  const [key, barrel] = [...world.props].find(([, { x, z }]) => !world.ground.isBlocked(x + 9, z)) ?? []
  if (!barrel || key === undefined) throw new Error('There is no barrel.')
  // Half a unit off the middle gives the barrel a clear outward direction: steps along it are
  // kept, and steps against it are removed.
  Object.assign(world.player, { x: barrel.x + 0.5, z: barrel.z })
  go(1, 0, 0.6)
  expect(world.player.x - barrel.x).toBeGreaterThan(5)
  const way = Math.sign(barrel.x - world.player.x)
  go(way, 0, 0.6)
  expect(Math.abs(world.player.x - barrel.x)).toBeGreaterThan(barrel.r)
})
