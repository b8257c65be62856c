// Where the chat's box is on a wide screen, and how large the user made it.
import { maybe, number, readAs, record } from '#common/shape.ts'
import { readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

/** In pixels of the page. The width and height are only set if the user chose them. */
export interface BoxPlace {
  x: number
  y: number
  w?: number
  h?: number
}

export interface Room {
  width: number
  height: number
}

const PLACE_KEY = 'quenrix.varnokLight.place.v1'
const USUAL = { w: 540, h: 640 }
const LEAST = { w: 380, h: 360 }
/** The smallest gap between the box and the edge of the window. */
const EDGE = 8
const ABOVE_BAR = 46
/** How much of the window's height the usual size leaves free: the taskbar, and the gaps above and below the box. */
const BARS = 72

const Place = record({ x: number, y: number, w: maybe(number), h: maybe(number) })

export const loadPlace = (): BoxPlace | null => readAs(Place, readStoredJson(PLACE_KEY))

/** Stores the place; null forgets the stored one. */
export const savePlace = (place: BoxPlace | null): void =>
  void (place ? writeStoredJson(PLACE_KEY, place) : writeStored(PLACE_KEY, null))

export const usualSize = ({ width, height }: Room): { w: number; h: number } => ({
  w: Math.min(USUAL.w, width - 2 * EDGE),
  h: Math.min(USUAL.h, height - BARS),
})

const between = (least: number, value: number, most: number): number => Math.max(least, Math.min(most, value))

/** Moves the box into the window, and makes it smaller if it is too large, but never smaller than `LEAST`. */
export function clampPlace({ x, y, w, h }: BoxPlace, room: Room): BoxPlace {
  const size = {
    ...(w !== undefined && { w: Math.round(Math.max(LEAST.w, Math.min(w, room.width - 2 * EDGE))) }),
    ...(h !== undefined && { h: Math.round(Math.max(LEAST.h, Math.min(h, room.height - 2 * EDGE))) }),
  }
  const whole = { ...usualSize(room), ...size }
  return {
    x: Math.round(between(EDGE, x, Math.max(EDGE, room.width - whole.w - EDGE))),
    y: Math.round(between(EDGE, y, Math.max(EDGE, room.height - whole.h - EDGE))),
    ...size,
  }
}

/**
 * Returns where the box opens: above the chat button, whose left and right sides are `from` and `to`. If `key` is null,
 * there is no such button, and the box opens at the right edge.
 */
export function placeOverKey(key: { from: number; to: number } | null, room: Room): BoxPlace {
  const { w, h } = usualSize(room)
  const y = room.height - ABOVE_BAR - h
  const most = room.width - w - EDGE
  if (!key) return { x: room.width - w - 12, y }
  const isRight = (key.from + key.to) / 2 > room.width / 2
  return { x: isRight ? between(EDGE, key.to - w, most) : between(EDGE, key.from, most), y }
}
