// Where the widgets are: in two columns along the right edge, or where the user dragged them.
import { pick } from '#common/json.ts'
import { keepChoice, readStoredJson } from '#common/storage/storage.ts'
import { DESK_THINGS, type DeskThingId } from '#ui/look/things.ts'
import type { Place } from '../wide/places.ts'

/**
 * Where the user dragged widgets to, in fractions of the desktop's width and height, so that the places stay right when
 * the desktop's size changes.
 */
type ThingPlaces = Readonly<Partial<Record<DeskThingId, readonly [x: number, y: number]>>>

interface Size {
  width: number
  height: number
}

const PLACES_KEY = 'quenrix.things.v1'
/** Pixels to keep free at the bottom of the desktop. Each column of widgets also begins this far from the top. */
const TASKBAR_GAP = 40
const COLUMNS: readonly (readonly DeskThingId[])[] = [
  ['coin', 'playing', 'balance'],
  ['clock', 'price', 'clicker'],
]
const COLUMN = { width: 250, step: 264, right: 16 }
const GAP = 14

/** Limits a value to `low` and `high`. If `high` is the smaller one, returns `low`. */
const clampTo = (value: number, low: number, high: number): number => Math.max(low, Math.min(high, value))

export function loadThingPlaces(): ThingPlaces {
  const stored = readStoredJson(PLACES_KEY)
  return Object.fromEntries(
    DESK_THINGS.flatMap(({ id }) => {
      const place = pick(stored, id)
      if (!Array.isArray(place) || place.length !== 2 || !place.every(Number.isFinite)) return []
      return [[id, place.map((part) => clampTo(part, 0, 1))]]
    }),
  )
}

export const saveThingPlaces = (places: ThingPlaces): void => keepChoice(PLACES_KEY, places)

const fraction = (part: number, whole: number): number =>
  Math.round(clampTo(part / Math.max(1, whole), 0, 1) * 10_000) / 10_000

/** Turns a place in pixels into the form in which it is stored. */
export const thingFraction = ({ x, y }: Place, board: Size): [number, number] => [
  fraction(x, board.width),
  fraction(y, board.height),
]

/** Returns the nearest place at which the whole widget is on the desktop, above the taskbar. */
export const clampThing = ({ x, y }: Place, thing: { w: number; h: number }, board: Size): Place => ({
  x: clampTo(x, 0, board.width - thing.w),
  y: clampTo(y, 0, board.height - TASKBAR_GAP - thing.h),
})

/** Returns the top left corner of each shown widget, in pixels. */
export function placeThings(
  things: readonly string[],
  places: ThingPlaces,
  board: Size,
): ReadonlyMap<DeskThingId, Place> {
  const placed = new Map<DeskThingId, Place>()
  for (const [at, column] of COLUMNS.entries()) {
    const right = COLUMN.right + at * COLUMN.step
    let top = TASKBAR_GAP
    for (const id of column) {
      const thing = DESK_THINGS.find((one) => one.id === id)
      if (!thing || !things.includes(id)) continue
      const own = places[id]
      const wanted = own
        ? { x: own[0] * board.width, y: own[1] * board.height }
        : { x: board.width - right - COLUMN.width + (COLUMN.width - thing.w) / 2, y: top }
      const { x, y } = clampThing(wanted, thing, board)
      placed.set(id, { x: Math.round(x), y: Math.round(y) })
      // Leave a gap for a widget that was dragged away, so that the others stay where they are.
      top += thing.h + GAP
    }
  }
  return placed
}
