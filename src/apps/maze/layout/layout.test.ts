/*
 * Builds whole mazes from made-up districts and checks what must hold for them. `spread` floods a
 * maze from its centre, and the first test compares the cells it reaches with and without keys and
 * switches. The other tests look at the places of things, at a chain that grows, at a hash of a
 * whole maze, and at very short chains. Every input comes from hashes of fixed labels or from
 * literals, so a failure can be repeated.
 */
import { expect, test } from 'vitest'
import { hashUnit, hashUtf16 } from '#common/seeded.ts'
import { mazeOf } from './build.ts'
import { ringOf } from './ground/carve.ts'
import { cellKey, DIRECTIONS, GRID_CENTRE, keyX, keyY } from './ground/grid.ts'
import { ROOMS_MAX } from './ground/place-rooms.ts'
import { someDistricts } from './layout.testing.ts'
import type { Maze } from './types.ts'

/**
 * The cube makes small counts common: a draw of 0.5 gives floor(0.125 * 400) + 1 = 51.
 */
const busy = (height: number) => Math.floor(hashUnit('busy', `${height}`) ** 3 * 400) + 1
const ELEVATIONS = ['lowland', 'highland', 'alpine']
const rough = (height: number) => ({ elevation: ELEVATIONS[Math.floor(hashUnit('rough', `${height}`) * 3)] })

/**
 * The first mix has five districts more than there are places, and must still end up with
 * ROOMS_MAX rooms. The placement test picks the last mix by its index, so keep the order.
 */
const MIXES = [
  ['as surveyed', someDistricts(ROOMS_MAX + 5)],
  ['one transaction each', someDistricts(ROOMS_MAX, () => ({ txCount: 1 }))],
  ['the largest blocks', someDistricts(ROOMS_MAX, () => ({ txCount: 5_000 }))],
  [
    'large and small, high and low',
    someDistricts(ROOMS_MAX, (height) => ({ ...rough(height), txCount: busy(height) })),
  ],
] as const

/**
 * Returns all cells that a player can reach from district 0. With `takes`, the player also uses keys and switches on
 * the way.
 */
function spread({ grid, doors, rises, keys, switches }: Maze, takes = true): Set<number> {
  const open = new Set<number>()
  const reached = new Set<number>([cellKey(GRID_CENTRE, GRID_CENTRE)])
  const levers = new Map(switches.map(({ gx, gy, opens }) => [cellKey(gx, gy), opens]))
  // Keys have world coordinates, so this reverses `toWorld`: x = 30 is cell 30 / 10 + 200 = 203.
  const found = new Map(keys.map(({ x, z, opens }) => [cellKey(x / 10 + GRID_CENTRE, z / 10 + GRID_CENTRE), opens]))
  let edge = [...reached]
  // Cells that border on something still closed. They are the near side, because the search has to
  // step from there again later.
  const shut = new Set<number>()
  while (edge.length > 0) {
    const next: number[] = []
    for (const key of edge) {
      for (const opens of takes ? [levers.get(key), found.get(key)] : []) {
        if (opens === undefined) continue
        open.add(opens)
        // Anything newly opened wakes all waiting cells, whatever they wait for. Those that are
        // still blocked return to `shut` when their turn comes.
        for (const waiting of shut) {
          next.push(waiting)
          shut.delete(waiting)
        }
      }
      const from = grid.atKey(key).district
      for (const [dx, dy] of DIRECTIONS) {
        const gx = keyX(key) + dx
        const gy = keyY(key) + dy
        const to = cellKey(gx, gy)
        if (!grid.isOpen(gx, gy) || reached.has(to)) continue
        const needs = doors.get(to)?.lock?.opens ?? doors.get(to)?.gated?.opens ?? rises.get(to)?.needs
        // A barrier counts only when the step enters another district. Steps within one district
        // pass freely.
        if (needs !== undefined && !open.has(needs) && from !== grid.atKey(to).district) {
          shut.add(key)
          continue
        }
        // Marked when queued, not when visited, so that two neighbours in the same round don't
        // both queue the cell.
        reached.add(to)
        next.push(to)
      }
    }
    edge = next
  }
  return reached
}

test.each(MIXES)('every district can be reached, but only in order: %s', (_, districts) => {
  const maze = mazeOf(districts)
  const { grid, rooms, doors, rises } = maze
  expect([rooms.size, maze.windFailed]).toEqual([ROOMS_MAX, 0])

  const reached = spread(maze)
  // (`ox`, `oy`) is the middle of the room's place, which stays the same when a room is made
  // smaller.
  const missed = [...rooms.values()].filter(({ ox, oy }) => !reached.has(cellKey(ox, oy)))
  expect(missed.map(({ d }) => d.height)).toEqual([])

  // The player can't get past a district without going through it.
  const shortcuts: string[] = []
  // Open cells side by side may differ by one in height at most: 4 beside 5 is fine, 4 beside 6 is
  // listed.
  for (const key of reached) {
    const here = grid.atKey(key).district?.height ?? -1
    for (const next of grid.openNeighbours(keyX(key), keyY(key))) {
      const there = next.district?.height ?? -1
      if (Math.abs(here - there) > 1) shortcuts.push(`${here} to ${there}`)
    }
  }
  expect(shortcuts).toEqual([])

  // Nobody gets past a lock without its key, or past bars and lifts without their switch.
  const barred = [...doors.values()].flatMap(({ lock, gated }) => lock?.opens ?? gated?.opens ?? [])
  const held = [...rises.values()].flatMap(({ needs }) => needs ?? [])
  const first = Math.min(...barred, ...held)
  // This also fails if nothing is barred at all, because `Math.min` of nothing is Infinity.
  expect(first).toBeLessThan(60)
  const keyless = [...spread(maze, false)].map((key) => grid.atKey(key).district?.height ?? 0)
  // Equality checks both directions: if the first barrier opens with 12, the player must get as
  // far as district 11 and no further.
  expect(Math.max(...keyless)).toBe(first - 1)
})

test('things stand on open ground or hang on walls, and never two in one place', () => {
  const { grid, rooms, ...maze } = mazeOf(MIXES[3][1])
  const standing = [...maze.props.keys(), ...maze.decor.map(({ key }) => key), ...maze.hurdles.keys()]
  const pads = maze.teleports.map(({ room }) => room)
  const wanted = [...maze.keys, ...maze.switches].map(({ x, z }) => cellKey(x / 10 + GRID_CENTRE, z / 10 + GRID_CENTRE))
  // The set lets keys and switches share a cell with each other, but not with the other things.
  const all = [...standing, ...pads, ...new Set(wanted)]
  expect(new Set(all).size).toBe(all.length)
  expect(all.filter((key) => grid.atKey(key).wall || grid.atKey(key).pool)).toEqual([])

  const hung = [
    ...maze.torches,
    ...maze.switches,
    ...[...maze.decor, ...maze.banners].flatMap(({ spot }) => spot ?? []),
  ]
  // Names one face of a wall: the wall cell and the direction towards it. Things on opposite sides
  // of the same wall therefore don't clash.
  const walls = hung.map(({ gx, gy, dx, dy }) => `${gx + dx},${gy + dy},${dx},${dy}`)
  expect(new Set(walls).size).toBe(walls.length)
  expect(hung.filter(({ gx, gy, dx, dy }) => grid.isOpen(gx + dx, gy + dy))).toEqual([])

  // There must be some of every kind, or this test proves nothing.
  const { pools, hurdles, secrets, teleports, keys, switches, banners, loot, rises } = maze
  const kinds = { pools, hurdles: [...hurdles], secrets, teleports, keys, switches, banners, loot, rises: [...rises] }
  for (const [kind, some] of Object.entries(kinds)) expect([kind, some.length > 0]).toEqual([kind, true])
  expect(maze.unplaced).toBeLessThan(maze.decor.length / 100)
  for (const { ox, oy } of rooms.values()) expect(grid.at(ox, oy).pool).toBeUndefined()
})

test('when the chain grows, the rooms and passages that were there stay as they are', () => {
  const short = mazeOf(someDistricts(300))
  const long = mazeOf(someDistricts(420))
  for (const [height, room] of short.rooms) {
    expect(long.rooms.get(height)).toMatchObject({ x0: room.x0, y0: room.y0, x1: room.x1, y1: room.y1 })
    // District 299 is the last of the short chain, and only the long one goes on to 300, so its
    // corridor isn't compared.
    if (height < 299) expect(long.corridors.get(height)).toEqual(short.corridors.get(height))
  }
})

test('the same districts always make the same maze', () => {
  const maze = mazeOf(someDistricts(600))
  const cells: string[] = []
  for (let gy = 0; gy < 400; gy++) {
    for (let gx = 0; gx < 400; gx++) {
      const { wall, district, lift, pool = '', hurdle = '', secret = '' } = maze.grid.at(gx, gy)
      cells.push(wall ? `${secret}#` : `${district?.height},${lift}${pool}${hurdle}`)
    }
  }
  const { doors, rises, torches, secrets, teleports, keys, switches, banners, props, decor, loot } = maze
  // Maps are spread into arrays, because `JSON.stringify` would write a Map as `{}`. The order of
  // entries counts, too.
  const things = [[...doors], [...rises], torches, secrets, teleports, keys, switches, banners, [...props], decor, loot]
  // These numbers change with any difference in the cells or things above, even if the maze is
  // still valid.
  expect([hashUtf16(cells.join()), hashUtf16(JSON.stringify(things))]).toEqual([3162107277, 442040938])
})

test('Genesis alone is one closed room, and districts without a hash make a maze, too', () => {
  const { rooms, grid, corridors, windFailed } = mazeOf([{ height: 0, hash: '0'.repeat(64), parcels: 1 }])
  const room = [...rooms.values()][0]
  expect([rooms.size, corridors.size, windFailed]).toEqual([1, 0, 0])
  // If there were no room, the left side would be undefined, and the test would fail instead of
  // passing unnoticed.
  expect(room && ringOf(room).some(({ gx, gy }) => grid.isOpen(gx, gy))).toBe(false)
  expect(grid.isOpen(GRID_CENTRE, GRID_CENTRE)).toBe(true)
  expect(mazeOf([{ height: 0 }, { height: 1 }]).doors.size).toBeGreaterThan(1)
})
