// A floor's map for walking: which tiles are free, what is under a tap, and the way from here to there.
import { type CasinoFloor, FLOOR_COLS, FLOOR_ROWS, type FloorThing, isWallTile } from './records.ts'

export type Tile = readonly [x: number, y: number]
/** True where nobody can step. */
export type WalkGrid = readonly (readonly boolean[])[]

export const isSameTile = (a: Tile | undefined, b: Tile | undefined): boolean =>
  a !== undefined && b !== undefined && a[0] === b[0] && a[1] === b[1]

/** The tile under somebody's feet. */
export const tileAt = (x: number, y: number): Tile => [Math.floor(x / 16), Math.floor((y - 2) / 16)]

const covers = ({ x, y, w, h }: FloorThing, [u, v]: Tile) => u >= x && u < x + w && v >= y && v < y + h

export function walkGrid({ things }: CasinoFloor): WalkGrid {
  const isBlocked = (tile: Tile) =>
    isWallTile(...tile) ||
    things.some(
      (thing) => (!thing.onWall && covers(thing, tile)) || (thing.sitter !== undefined && isSameTile(thing.spot, tile)),
    )
  return Array.from({ length: FLOOR_ROWS }, (_, y) => Array.from({ length: FLOOR_COLS }, (_, x) => isBlocked([x, y])))
}

/** What the player can use from this tile. Machines at which a guest always plays don't count. */
export const usableSpotAt = ({ things }: CasinoFloor, tile: Tile): FloorThing | null =>
  things.find(({ use, spot, sitter }) => use && sitter === undefined && isSameTile(spot, tile)) ?? null

/**
 * Things that a tap can also hit up to two tiles above them, where their pictures reach. All other things can be hit
 * one tile above them: for a table, that is where its dealer stands.
 */
const TALL = new Set([
  ...['slot', 'poker', 'atm', 'moneywheel', 'booth'],
  ...['ticketwheel', 'prizecounter', 'bopper', 'hoops', 'fireflyring', 'pegtumble', 'cointide'],
])
const reachOf = ({ kind, onWall }: FloorThing) => (!onWall && TALL.has(kind) ? 2 : 1)

/** What a tap means: the thing on the tapped tile, or else a usable one whose picture reaches up to that tile. */
export function tappedThing({ things }: CasinoFloor, [x, y]: Tile): FloorThing | null {
  const at = (down: number) => things.find((thing) => covers(thing, [x, y + down]) && (!down || canReach(thing, down)))
  return at(0) ?? at(1) ?? at(2) ?? null
}
const canReach = (thing: FloorThing, down: number) => thing.use !== undefined && down <= reachOf(thing)

/**
 * The free tiles beside and in front of a spot, the nearest first. A step forward counts as three steps aside. Tiles
 * from which something is used are left out.
 */
function tilesBefore({ things }: CasinoFloor, grid: WalkGrid, [x, y]: Tile): readonly Tile[] {
  const away = ([u, v]: Tile) => Math.abs(u - x) + 3 * Math.abs(v - y)
  return grid
    .flatMap((row, v) => row.flatMap((isBlocked, u): Tile[] => (isBlocked || v < y ? [] : [[u, v]])))
    .filter((tile) => !things.some((thing) => isSameTile(thing.spot, tile)))
    .sort((a, b) => away(a) - away(b))
}

/**
 * Where to stand to use this thing: on its spot or, if that is taken, on the nearest free tile beside or in front of
 * it.
 */
export function standingTile(
  floor: CasinoFloor,
  grid: WalkGrid,
  { spot }: FloorThing,
  isTaken: (tile: Tile) => boolean,
): Tile | undefined {
  if (!spot || !isTaken(spot)) return spot
  return tilesBefore(floor, grid, spot).find((tile) => !isTaken(tile))
}

/** The tile nearest to `goal` that can be reached from `from`. */
export function tileTowards(grid: WalkGrid, from: Tile, goal: Tile): Tile {
  const between = ([x, y]: Tile, [u, v]: Tile) => Math.hypot(u - x, v - y)
  const open = grid.flatMap((row, y) => row.flatMap((isBlocked, x): Tile[] => (isBlocked ? [] : [[x, y]])))
  const nearest = open.sort((a, b) => between(a, goal) - between(b, goal) || between(a, from) - between(b, from))
  return nearest.find((tile) => findPath(grid, from, tile)) ?? from
}

const EXITS = 8

/**
 * Where a player stands after a ride. `chance`, from 0 up to 1, spreads people over several tiles in front of the
 * elevator.
 */
export function tileAfterRide(floor: CasinoFloor, grid: WalkGrid, chance: number): Tile {
  const { spot = [14, 2] } = floor.things.find(({ kind }) => kind === 'elevator') ?? {}
  return tilesBefore(floor, grid, spot)[Math.floor(EXITS * chance)] ?? spot
}

const WAYS: readonly Tile[] = [
  [0, 1],
  [1, 0],
  [0, -1],
  [-1, 0],
]

/** A shortest way, without the tile it begins on; null when there is none. */
export function findPath(grid: WalkGrid, from: Tile, to: Tile): readonly Tile[] | null {
  const isOpen = ([x, y]: Tile) => grid[y]?.[x] === false
  if (!isOpen(to)) return null
  const key = ([x, y]: Tile) => y * FLOOR_COLS + x
  const cameFrom = new Map<number, Tile | null>([[key(from), null]])
  const queue: Tile[] = [from]
  for (const here of queue) {
    if (isSameTile(here, to)) {
      const path: Tile[] = []
      for (let at: Tile = here, back = cameFrom.get(key(at)); back; at = back, back = cameFrom.get(key(at)))
        path.unshift(at)
      return path
    }
    for (const [u, v] of WAYS) {
      const next: Tile = [here[0] + u, here[1] + v]
      if (!isOpen(next) || cameFrom.has(key(next))) continue
      cameFrom.set(key(next), here)
      queue.push(next)
    }
  }
  return null
}
