// Turns districts into a maze, which is the same on every device.

import { branchCorridor, carveHalls, openRoom, roomJoiner } from './ground/carve.ts'
import { Grid, keyX, keyY } from './ground/grid.ts'
import { roomPlacer } from './ground/place-rooms.ts'
import { layDecor, layLoot, layProps } from './things/furniture.ts'
import { besidePool, hideAlcove, layHurdle, layPool, layTeleport } from './things/obstacles.ts'
import { Places } from './things/places.ts'
import { hangBanner, hangTorches } from './things/walls.ts'
import { layWays } from './things/ways.ts'
import type {
  BannerPlace,
  DecorPlace,
  DoorPlace,
  HurdlePlace,
  KeyPlace,
  LootPlace,
  Maze,
  MazeDistrict,
  MazeRoom,
  PoolPlace,
  PropPlace,
  RisePlace,
  SecretPlace,
  SwitchPlace,
  TeleportPlace,
  TorchPlace,
} from './types.ts'

/**
 * Builds a maze from districts, which must be sorted by height. It pauses after each small step, so that the page stays
 * responsive. Use `mazeOf` to build without pauses.
 */
export function* buildMaze(districts: readonly MazeDistrict[]): Generator<undefined, Maze> {
  // The steps below all work on this one grid, and most also share `places`, so moving a step can
  // change what the later ones find.
  const grid = new Grid()
  const places = new Places(grid)
  const placed: MazeRoom[] = []
  const place = roomPlacer()
  for (const district of districts) {
    const room = place(district)
    // A district without a room never enters `placed`, so the later loops skip it, although the
    // result's `districts` still lists it.
    if (!room) continue
    placed.push(room)
    grid.claim(room)
    openRoom(grid, room)
    yield
  }

  const corridors = new Map<number, readonly number[]>()
  const ladders: number[] = []
  let windFailed = 0
  const join = roomJoiner(grid)
  for (const [i, from] of placed.entries()) {
    const to = placed[i + 1]
    // Each room is joined to the next one placed, so rooms A, B and C give the joins A-B and B-C,
    // and C ends the loop.
    if (!to) break
    const { way, door, forced } = join(from, to)
    // The way is stored under the height of the room it starts from. An empty way is not stored,
    // and the branching below then gets an empty list.
    if (way.length > 0) corridors.set(from.d.height, way)
    if (door !== null && grid.atKey(door).ladder) ladders.push(door)
    if (forced) windFailed++
    yield
  }
  for (const { d } of placed) {
    branchCorridor(grid, d, corridors.get(d.height) ?? [])
    yield
  }
  for (const room of placed) {
    carveHalls(grid, room)
    yield
  }

  const rooms = new Map<number, MazeRoom>()
  const pools: PoolPlace[] = []
  const hurdles = new Map<number, HurdlePlace>()
  const secrets: SecretPlace[] = []
  const torches: TorchPlace[] = []
  const teleports: TeleportPlace[] = []
  for (const one of placed) {
    pools.push(...layPool(grid, places, one))
    // The room returned here replaces `one` from now on. The loops further down read `rooms` and
    // not `placed`, so they work with this one too.
    const room = besidePool(grid, one)
    rooms.set(room.d.height, room)
    const hurdle = layHurdle(grid, places, room)
    if (hurdle) hurdles.set(hurdle.key, hurdle)
    secrets.push(...some(hideAlcove(grid, room)))
    torches.push(...hangTorches(grid, places, room))
    teleports.push(...some(layTeleport(grid, places, room)))
    yield
  }

  // In a doorway with stairs or a lift, the floor is as high as on the lower side.
  for (const key of ladders) {
    const around = grid.openNeighbours(keyX(key), keyY(key))
    // With neighbours at lifts 2 and 5, the doorway gets 2. With fewer than two open neighbours
    // there are no two sides to compare, so the cell keeps its lift.
    if (around.length > 1) grid.mark(keyX(key), keyY(key), { lift: Math.min(...around.map(({ lift }) => lift)) })
  }

  // Players need keys and switches, so these get their places before barrels, decor and loot.
  const doors = new Map<number, DoorPlace>()
  const rises = new Map<number, RisePlace>()
  const keys: KeyPlace[] = []
  const switches: SwitchPlace[] = []
  for (const room of rooms.values()) {
    // The room below is looked up by height, not by its position in the list. It is undefined if
    // no room has that height, as for the lowest room.
    const ways = layWays(grid, places, room, rooms.get(room.d.height - 1))
    for (const door of ways.doors) doors.set(door.key, door)
    for (const rise of ways.rises) rises.set(rise.key, rise)
    keys.push(...some(ways.key))
    switches.push(...some(ways.lever))
    yield
  }

  const banners: BannerPlace[] = []
  // One map serves all rooms. In each room layProps gets it first, and layDecor and layLoot then
  // receive it with the props laid so far.
  const props = new Map<number, PropPlace>()
  const decor: DecorPlace[] = []
  const loot: LootPlace[] = []
  let unplaced = 0
  for (const room of rooms.values()) {
    banners.push(...some(hangBanner(grid, places, room)))
    layProps(places, room, props)
    for (const item of layDecor(grid, places, room, props)) {
      // A null from layDecor is only counted and never reaches `decor`.
      if (item) decor.push(item)
      else unplaced++
    }
    loot.push(...layLoot(grid, places, room, props))
    yield
  }
  return {
    grid,
    districts,
    rooms,
    corridors,
    cells: grid.byDistrict(),
    rises,
    doors,
    torches,
    pools,
    hurdles,
    secrets,
    teleports,
    keys,
    switches,
    banners,
    props,
    decor,
    loot,
    windFailed,
    unplaced,
    // This asks `places` at the time of the call, so the finished maze keeps `places` in memory.
    wallsLeft: (room) => places.wallSpots(room),
  }
}

/**
 * Lets a step that may give nothing be spread into push: null adds no entry, an item adds one.
 * Only null is dropped; undefined would be kept as an entry.
 */
const some = <Item>(item: Item | null): Item[] => (item === null ? [] : [item])

/** Builds the maze in one go. */
export function mazeOf(districts: readonly MazeDistrict[]): Maze {
  const building = buildMaze(districts)
  for (;;) {
    const step = building.next()
    // The maze is the generator's return value, which comes with the step that is done. A for...of
    // loop would discard it.
    if (step.done) return step.value
  }
}
