import { expect, test } from 'vitest'
import { besideOthers, type Feet } from '../draw/floors/beside-others.ts'
import { Company, lookOfPerson, type Report } from './company.ts'
import {
  findPath,
  isSameTile,
  standingTile,
  type Tile,
  tappedThing,
  tileAfterRide,
  tileTowards,
  walkGrid,
} from './map.ts'
import { FLOORS, floorByNumber } from './records.ts'
import { Elevator } from './ride.ts'
import { Walker } from './walker.ts'

const ELEVATOR: Tile = [14, 2]
const lobby = walkGrid(floorByNumber(1))

test('players can walk from the elevator to everything that can be used', () => {
  const lost = FLOORS.flatMap((floor) => {
    const grid = walkGrid(floor)
    return floor.things
      .filter(({ use, sitter, spot }) => use && sitter === undefined && !(spot && findPath(grid, ELEVATOR, spot)))
      .map(({ id }) => `${floor.n}: ${id}`)
  })
  expect(lost).toEqual([])
})

test.each<[string, Tile, Tile, readonly Tile[] | null]>([
  [
    'the way to a tile diagonally below goes down first',
    [3, 3],
    [4, 4],
    [
      [3, 4],
      [4, 4],
    ],
  ],
  ['the way to the tile where the player stands is empty', [3, 3], [3, 3], []],
  ['there is no way to a wall', [14, 2], [14, 1], null],
  ['there is no way to a machine that somebody plays', [14, 2], [22, 3], null],
])('%s', (_, from, to, path) => expect(findPath(lobby, from, to)).toEqual(path))

test('at a table for many, everybody stands on a tile of their own, and nobody on the tile of another thing', () => {
  for (const floor of FLOORS) {
    const grid = walkGrid(floor)
    for (const thing of floor.things.filter(({ use }) => use?.many)) {
      const taken: Tile[] = []
      for (let person = 0; person < 5; person++)
        taken.push(standingTile(floor, grid, thing, (tile) => taken.some((one) => isSameTile(one, tile))) as Tile)
      expect(new Set(taken.map(String)).size).toBe(5)
      expect(taken[0]).toEqual(thing.spot)
      const others = floor.things.filter(({ spot }) => taken.slice(1).some((tile) => isSameTile(tile, spot)))
      expect(others).toEqual([])
    }
  }
})

test('every game for one player is there at least twice, except the piano', () => {
  const forOne = FLOORS.flatMap(({ things }) =>
    things.filter(({ use, sitter }) => use && !use.many && sitter === undefined),
  )
  const games = forOne.map(({ use }) => use?.game)
  expect(games.filter((game) => games.indexOf(game) === games.lastIndexOf(game))).toEqual(['exit', 'piano'])
})

test.each(FLOORS.map((floor) => [floor.n, floor] as const))(
  'people who leave the elevator on floor %i spread over six tiles, where nothing can be used',
  (_, floor) => {
    const tiles = [0, 0.2, 0.4, 0.6, 0.8, 0.99].map((chance) => tileAfterRide(floor, walkGrid(floor), chance))
    expect(new Set(tiles.map(String)).size).toBe(6)
    expect(floor.things.filter(({ spot }) => tiles.some((tile) => isSameTile(tile, spot)))).toEqual([])
  },
)

test.each<[number, Tile, string | undefined]>([
  [1, [14, 0], 'elevator'],
  [1, [14, 17], 'doors'],
  // A machine's picture rises over the wall behind it.
  [1, [21, 0], 'lobby-slot0'],
  [3, [14, 8], 'bj2'],
  // The wheels turn high above their stands.
  [6, [25, 11], 'moneywheel'],
  [7, [14, 9], 'ticketwheel'],
  [3, [14, 12], undefined],
])('a tap on floor %i at %j means %s', (n, tile, id) => {
  expect(tappedThing(floorByNumber(n), tile)?.id).toBe(id)
})

test.each([60, 24, 12])('at %i frames a second, a walk ends exactly on the tile that was tapped', (rate) => {
  const walker = new Walker(() => {})
  const path = findPath(lobby, walker.tile(), [7, 3]) ?? []
  walker.path = path
  for (let frame = 0; frame < 20 * rate && walker.path.length; frame++) walker.step(1 / rate, new Set(), lobby)
  expect([walker.tile(), walker.path]).toEqual([[7, 3], []])
  expect([walker.x, walker.y]).toEqual([16 * 7 + 8, 16 * 3 + 12])
})

test('a player who is sent to a pillar stops beside it, and people in the same place are drawn side by side', () => {
  const pillar = floorByNumber(1).things.find(({ kind }) => kind === 'pillar')
  const { x, y } = pillar ?? { x: 0, y: 0 }
  expect(tileTowards(lobby, [x + 4, y], [x, y])).toEqual([x + 1, y])
  expect(tileTowards(lobby, [14, 15], [14, 12])).toEqual([14, 12])
  const standing: Feet[] = []
  expect([100, 102, 100, 160].map((feet) => besideOthers(feet, 50, standing))).toEqual([100, 113, 122, 160])
})

test('a player slides along a wall, and pressing a key ends the walk to a tapped tile', () => {
  const walker = new Walker(() => {})
  walker.place([1, 5], 'down')
  walker.path = [[1, 6]]
  for (let frame = 0; frame < 60; frame++) walker.step(0.05, new Set(['left', 'up']), lobby)
  expect([walker.tile(), walker.path, walker.facing]).toEqual([[1, 3], [], 'up'])
})

test('the elevator shuts its doors, changes the floor in the dark, and rings once', () => {
  const heard: string[] = []
  const elevator = new Elevator(
    (floor) => heard.push(`floor ${floor}, ${elevator.open} open, ${elevator.fade} dark`),
    () => heard.push('bell'),
  )
  elevator.ride(3)
  for (let t = 0; t < 40; t++) elevator.step(0.05)
  expect(heard).toEqual(['floor 3, 0 open, 1 dark', 'bell'])
  expect([elevator.to, elevator.open, elevator.fade]).toEqual([null, 1, 0])
})

test('other players walk to where the room reports them, and disappear when it no longer does', () => {
  const company = new Company()
  const mira: Report = { id: 'mira', x: 3.5, z: 7.25, yaw: -1, anim: 'walk', name: 'Mira', number: 12 }
  company.hear([mira, { ...mira, id: 'me' }], 'me', 0)
  company.hear([{ ...mira, x: 4.5 }], 'me', 100)
  company.step(0.05)
  expect(company.people()).toMatchObject([{ x: 56 + 0.45 * 16, y: 116, facing: 'left', label: 'MIRA' }])
  company.hear([{ ...mira, x: 14.5, anim: 'sit' }], 'me', 200)
  company.step(0.05)
  expect(company.people()).toMatchObject([{ x: 232, seated: true }])
  company.hear([], 'me', 4300)
  expect(company.count).toBe(0)
  expect(lookOfPerson({ id: 'a', number: 12 })).toBe(lookOfPerson({ id: 'b', number: 12 }))
})
