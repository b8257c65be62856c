// Which part of the map is on the screen, and which circles the user points at and has chosen.

import { clamp } from '#common/numbers.ts'
import { easeBoth, lerp } from '../numbers.ts'
import type { Circle } from './circles.ts'
import type { Look } from './sheet.ts'

export const look: Look = { k: 1, tx: 0, ty: 0 }

export const view = {
  /** All circles; the first one contains the others. Empty until the map is loaded. */
  circles: [] as readonly Circle[],
  W: 0,
  H: 0,
  dpr: 1,
  hovered: null as Circle | null,
  chosen: null as Circle | null,
  /** Whether the next frame has to be drawn. */
  isDirty: true,
  movedAt: 0,
}

const GLIDE_MS = 700
/** At this scale, the whole map fills the screen. */
let fitK = 1
let glide: { readonly start: number; readonly from: Look; readonly to: Look } | null = null

export function measure(canvas: HTMLCanvasElement) {
  Object.assign(view, { W: innerWidth, H: innerHeight, dpr: Math.min(2, devicePixelRatio), isDirty: true })
  canvas.width = Math.round(view.W * view.dpr)
  canvas.height = Math.round(view.H * view.dpr)
}

/** Fits the view to a circle or, without one, to everything. */
export function show(circle: Circle | undefined = view.circles[0], isGlide = true) {
  if (!circle) return
  const { W, H } = view
  const k = (0.46 * Math.min(W, H)) / circle.r
  if (circle === view.circles[0]) fitK = k
  const to = { k, tx: W / 2 - circle.x * k, ty: H / 2 + 18 - circle.y * k }
  if (isGlide) glide = { start: performance.now(), from: { ...look }, to }
  else Object.assign(look, to)
  view.isDirty = true
}

/** Moves the view on towards where it is gliding; returns whether it is still gliding. */
export function stepGlide(now: number): boolean {
  if (!glide) return false
  const t = clamp((now - glide.start) / GLIDE_MS, 0, 1)
  const share = easeBoth(t)
  for (const key of ['k', 'tx', 'ty'] as const) look[key] = lerp(glide.from[key], glide.to[key], share)
  if (t === 1) glide = null
  view.isDirty = true
  return glide !== null
}

function moved() {
  glide = null
  view.movedAt = performance.now()
  view.isDirty = true
}

export function panBy(dx: number, dy: number) {
  look.tx += dx
  look.ty += dy
  moved()
}

/** Zooms the map. The point under (x, y) stays where it is. */
export function zoomAt(factor: number, x = view.W / 2, y = view.H / 2) {
  const k = clamp(look.k * factor, 0.6 * fitK, 6000 * fitK)
  look.tx = x - ((x - look.tx) * k) / look.k
  look.ty = y - ((y - look.ty) * k) / look.k
  look.k = k
  moved()
}

/** A circle whose radius is below this, in pixels, is drawn as a single point. */
const LEAST_OPEN = 2.2
/** Nobody can aim at a page whose radius is below this, in pixels. A press there means the kind around the page. */
const LEAST_PAGE = 3

/**
 * Returns the page at a point, which is a circle with nothing inside. If there is none, returns the smallest kind
 * around the point, which is a circle with others inside; null if there is neither.
 */
export function circleAt(x: number, y: number): Circle | null {
  let page: Circle | null = null
  let kind: Circle | null = null
  let nearest = Number.POSITIVE_INFINITY
  const open = view.circles.slice(0, 1)
  for (let circle = open.pop(); circle; circle = open.pop()) {
    const r = circle.r * look.k
    const away = Math.hypot(circle.x * look.k + look.tx - x, circle.y * look.k + look.ty - y)
    if (!circle.kids.length) {
      if (r < LEAST_PAGE || away > Math.max(7, 1.6 * r) || away >= nearest) continue
      page = circle
      nearest = away
    } else if (away <= Math.max(r, 7)) {
      if (circle.depth && (!kind || circle.r < kind.r)) kind = circle
      if (r > LEAST_OPEN) open.push(...circle.kids)
    }
  }
  return page ?? kind
}
