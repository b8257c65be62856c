// What can be done with open windows. Functions that change the list return a new one, in which windows that did not
// change are the same objects.
import type { DesktopWindow } from './window.ts'

export type Windows = readonly DesktopWindow[]

/** The room for windows, in pixels. On a phone, each window fills it. */
export interface Area {
  readonly width: number
  readonly height: number
  readonly phone: boolean
}

export interface Wanted {
  readonly kind: string
  readonly title: string
  /** What the window should show, such as a small app's name or a listing's txid. */
  readonly at?: string
  readonly max?: boolean
}

const SMALLEST = { w: 360, h: 240 }
const BIG = { w: 980, h: 700 }
const USUAL = { w: 760, h: 560 }
const BROWSER = { w: 1120, h: 780 }
const CASCADE = { step: 28, steps: 6, x: 120, y: 32 }
const EDGE = 8

const BIG_KINDS: ReadonlySet<string> = new Set([
  ...['site', 'founders', 'paint', 'vote', 'sumaris', 'netmap', 'conquest', 'player', 'zevizo', 'halls', 'oasis'],
  ...['clicker', 'kit', 'map', 'ski', 'casino'],
])
/**
 * Kinds of windows that can be open several times, once for each thing that they show. Every other kind has a single
 * window, which then shows the new thing.
 */
const ONE_FOR_EACH: ReadonlySet<string> = new Set(['site', 'frame', 'tod', 'draft', 'apppage', 'twetchlink'])
/** Kinds that take up the whole room. */
const FILLS: ReadonlySet<string> = new Set(['map', 'terminal'])

const clamp = (value: number, least: number, most: number): number => Math.max(least, Math.min(value, most))

export const nextZ = (windows: Windows): number => Math.max(0, ...windows.map(({ z }) => z)) + 1

/** The window in front; undefined if none is open, or all are minimised. */
export const topWindow = <One extends Pick<DesktopWindow, 'z' | 'min'>>(windows: readonly One[]): One | undefined =>
  windows.reduce<One | undefined>((top, one) => (one.min || (top && top.z > one.z) ? top : one), undefined)

export const patched = (windows: Windows, id: number, fields: Partial<DesktopWindow>): Windows =>
  windows.map((one) => (one.id === id ? { ...one, ...fields } : one))

/** Brings a window to the front, even if it was minimised. */
export function raised(windows: Windows, id: number, fields: Partial<DesktopWindow> = {}): Windows {
  const isInFront = topWindow(windows)?.id === id && Object.keys(fields).length === 0
  return isInFront ? windows : patched(windows, id, { ...fields, z: nextZ(windows), min: false })
}

export const closed = (windows: Windows, id: number): Windows => windows.filter((one) => one.id !== id)

/**
 * Opens what is wanted. If a window for it is already there, brings that one to the front. Otherwise, adds a new window
 * with this `id`.
 */
export function opened(windows: Windows, { kind, title, at, max = false }: Wanted, id: number, area: Area): Windows {
  const same = windows.find((one) => one.kind === kind && (!ONE_FOR_EACH.has(kind) || one.at?.place === at))
  if (same) return raised(windows, same.id, at !== undefined && !ONE_FOR_EACH.has(kind) ? { at: { place: at } } : {})

  const size = BIG_KINDS.has(kind) ? BIG : USUAL
  const w = Math.min(size.w, Math.max(SMALLEST.w, area.width - 80))
  const h = Math.min(size.h, Math.max(SMALLEST.h, area.height - 60))
  const shift = (windows.length % CASCADE.steps) * CASCADE.step
  const x = Math.max(EDGE, Math.min(area.width - w - EDGE, CASCADE.x + shift))
  const y = Math.max(EDGE, Math.min(area.height - h - EDGE, CASCADE.y + shift))
  const fills = max || area.phone || FILLS.has(kind)
  const added = { id, kind, title, x, y, w, h, min: false, max: fills, z: nextZ(windows) }
  return [...windows, at === undefined ? added : { ...added, at: { place: at } }]
}

/** The place of a new browser window: near the top, with the same space on its left and right. */
export function browserPlace(area: Area): Pick<DesktopWindow, 'x' | 'y' | 'w' | 'h' | 'max'> {
  const w = Math.min(BROWSER.w, Math.max(SMALLEST.w, area.width - 60))
  const h = Math.min(BROWSER.h, Math.max(SMALLEST.h, area.height - 40))
  return { x: Math.max(EDGE, Math.round((area.width - w) / 2)), y: 16, w, h, max: area.phone }
}

/**
 * Moves windows, and makes them narrower, so that the user can still reach their buttons. Call this when the room for
 * windows has changed. On a phone, nothing changes.
 */
export function fitted(windows: Windows, area: Area): Windows {
  if (area.phone) return windows
  const next = windows.map((one) => {
    const w = Math.min(one.w, Math.max(SMALLEST.w, area.width - 2 * EDGE))
    const x = Math.min(one.x, Math.max(EDGE, area.width - w - EDGE))
    const y = Math.min(one.y, Math.max(EDGE, area.height - one.h - EDGE))
    return w === one.w && x === one.x && y === one.y ? one : { ...one, w, x, y }
  })
  return next.some((one, at) => one !== windows[at]) ? next : windows
}

/** The place of a window that was dragged this far. A part of its title bar always stays within reach. */
export const movedBy = ({ x, y, w }: DesktopWindow, dx: number, dy: number, area: Area) => ({
  x: clamp(x + dx, 80 - w, area.width - 80),
  y: clamp(y + dy, 0, area.height - 30),
})

export const resizedBy = ({ w, h }: DesktopWindow, dx: number, dy: number) => ({
  w: Math.max(SMALLEST.w, w + dx),
  h: Math.max(SMALLEST.h, h + dy),
})
