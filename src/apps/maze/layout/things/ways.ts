// Places doors, bars, stairs and lifts in the doorways of a room, and the keys and switches that open them.
import { type RingCell, ringOf } from '../ground/carve.ts'
import { cellKey, DIRECTIONS, type Grid, keyX, keyY, toWorld } from '../ground/grid.ts'
import { districtLock, districtSwitch } from '../rules/structures.ts'
import type { DoorPlace, KeyPlace, MazeRoom, RisePlace, SwitchPlace } from '../types.ts'
import type { Places } from './places.ts'

/** Stairs lead to a floor that is at most this much higher, in units. To a higher one, there is a lift. */
const STAIRS_MAX = 2.6
const LEAST_RISE = 0.5

interface Ways {
  readonly doors: DoorPlace[]
  readonly rises: RisePlace[]
  readonly key: KeyPlace | null
  readonly lever: SwitchPlace | null
}

/**
 * `before` is the room of the block before, where the key or the switch for this room is placed. Without `before`, this
 * room can't be locked.
 */
export function layWays(grid: Grid, places: Places, room: MazeRoom, before: MazeRoom | undefined): Ways {
  const { height } = room.d
  const doorways = ringOf(room).filter(({ gx, gy }) => grid.isOpen(gx, gy))
  const isLadder = ({ gx, gy }: RingCell) => grid.at(gx, gy).ladder === true
  const isWayIn = ({ gx, gy, dx, dy }: RingCell) => {
    const { wall, district } = grid.at(gx + dx, gy + dy)
    return !wall && district?.height === height - 1
  }
  const rises = doorways.filter(isLadder).flatMap(({ gx, gy }) => riseAt(grid, cellKey(gx, gy), height) ?? [])
  const shuts = doorways.some((one) => !isLadder(one) && isWayIn(one))
  const lifts = rises.some(({ kind }) => kind === 'lift')
  const key = shuts && before ? layKey(places, room, before) : null
  const lever = (shuts || lifts) && before ? hangSwitch(grid, places, room, before) : null

  const doors = doorways
    .filter((one) => !isLadder(one))
    .map((one): DoorPlace => {
      const { gx, gy, dy } = one
      return {
        ...places.placed(room, cellKey(gx, gy)),
        key: cellKey(gx, gy),
        style: (7 * gx + 13 * gy) % 4 === 0 ? 'gate' : 'door',
        across: dy !== 0,
        ...(key && isWayIn(one) && { lock: { color: key.color, opens: height } }),
        ...(lever && isWayIn(one) && { gated: { opens: height } }),
      }
    })
  return {
    doors,
    rises: rises.map((rise) => (lever && rise.kind === 'lift' ? { ...rise, needs: height } : rise)),
    key,
    lever,
  }
}

function layKey(places: Places, { d }: MazeRoom, before: MazeRoom): KeyPlace | null {
  const lock = districtLock(d)
  const key = lock && places.cellFrom(before, lock.key.u, lock.key.v, (gx, gy) => places.isFree(before, gx, gy))
  if (!lock || key === null) return null
  places.reserved.add(key)
  return { ...places.placed(before, key), opens: d.height, color: lock.color }
}

function hangSwitch(grid: Grid, places: Places, { d }: MazeRoom, before: MazeRoom): SwitchPlace | null {
  const rule = districtSwitch(d)
  // Players must be able to stand in front of the switch, so leave out cells with a pool or a hurdle.
  const spots = rule ? places.wallSpots(before).filter(({ gx, gy }) => !places.reserved.has(cellKey(gx, gy))) : []
  const spot = spots[Math.floor((rule?.wall.u ?? 0) * spots.length)]
  if (!spot) return null
  places.take(spot)
  const { gx, gy } = spot
  places.reserved.add(cellKey(gx, gy))
  const at = { x: toWorld(gx), z: toWorld(gy), lift: grid.at(gx, gy).lift }
  return { height: before.d.height, ...at, ...spot, opens: d.height }
}

/** Returns the stairs or the lift for a doorway; null if both sides are equally high. */
function riseAt(grid: Grid, key: number, height: number): RisePlace | null {
  const gx = keyX(key)
  const gy = keyY(key)
  const lifts = grid.openNeighbours(gx, gy).map(({ lift }) => lift)
  const low = Math.min(...lifts)
  const high = Math.max(...lifts)
  if (lifts.length < 2 || high - low < LEAST_RISE) return null
  const up = DIRECTIONS.find(([x, y]) => {
    const next = grid.at(gx + x, gy + y)
    return !next.wall && next.lift === high
  })
  const [dx, dy] = up ?? DIRECTIONS[0]
  const kind = high - low <= STAIRS_MAX ? 'stairs' : 'lift'
  return { key, height, kind, low, high, dx, dy, cx: toWorld(gx), cz: toWorld(gy) }
}
