// Writes names where there is room. Each name is drawn once as a picture, and then copied. Names keep clear of each
// other, even while they fade. Only a name that must be there, such as that of the chosen star, may cover others.

import { grouped, stamp } from '../../numbers.ts'
import type { Level, Star } from '../level.ts'
import { screen, view } from '../view.ts'
import { tint } from './glow.ts'

const SERIF = '"Instrument Serif", Georgia, serif'
const SANS = 'system-ui, sans-serif'
const BELOW = 0
const ABOVE = 1
const RIGHT = 2
const LEFT = 3
const CLUSTER_SIDES = [BELOW, ABOVE, RIGHT, LEFT]
const ITEM_SIDES = [RIGHT, BELOW, ABOVE, LEFT]
/** Space around the letters for their dark edge. */
const RIM = 4

interface Name {
  readonly lines: readonly {
    readonly font: string
    readonly text: string
    readonly colour: string
    readonly height: number
  }[]
  readonly w: number
  readonly h: number
  /** The name as a picture. There are up to three: with its lines centred, aligned left, and aligned right. */
  readonly pictures: (ImageBitmap | undefined)[]
}

interface Box {
  x0: number
  y0: number
  x1: number
  y1: number
}

const ruler = new OffscreenCanvas(1, 1).getContext('2d')
const widthOf = (text: string, font: string) => {
  if (!ruler) return 0
  ruler.font = font
  return ruler.measureText(text).width
}

/** The text, or as much of its beginning as fits, with "…". */
function clipped(text: string, font: string, most: number): string {
  if (widthOf(text, font) <= most) return text
  let low = 0
  let high = text.length
  while (low < high) {
    const middle = Math.ceil((low + high) / 2)
    if (widthOf(`${text.slice(0, middle).trimEnd()}…`, font) <= most) low = middle
    else high = middle - 1
  }
  return `${text.slice(0, low).trimEnd()}…`
}

let names = new Map<number, Name>()
let namesOf: Level | null = null

/** Removes the pictures of all names. Call this after a change of the window's size, the sharpness or the fonts. */
export function forgetNames() {
  for (const { pictures } of names.values()) for (const picture of pictures) picture?.close()
  names = new Map()
}

function nameOf(level: Level, star: Star, isHot: boolean, isTagged: boolean): Name {
  const key = star.index * 4 + (isHot ? 2 : 0) + (isTagged ? 1 : 0)
  let name = names.get(key)
  if (!name) {
    name = layOut(level, star, isHot, isTagged)
    names.set(key, name)
  }
  return name
}

function layOut(level: Level, star: Star, isHot: boolean, isTagged: boolean): Name {
  const c = screen.isCompact ? -1 : 0
  const isLarge = star.isCluster && level.isTop
  const size = isLarge ? 19 + c : star.isCluster ? (isHot ? 14 : 13 + c) : isHot ? 13.5 : 12 + c
  const font = isLarge
    ? `italic 400 ${size}px ${SERIF}`
    : `${isHot ? 600 : star.isCluster ? 500 : 400} ${size}px ${SANS}`
  const most = isHot ? (screen.isCompact ? 230 : 320) : screen.isCompact ? 128 : 190
  const colour = star.isCluster ? tint(star.hue, 94) : isHot ? '#fff' : '#dfe3ff'
  const lines = [{ font, colour, text: clipped(star.label || '(no name)', font, most), height: 1.28 * size }]
  const small = isLarge ? 11.5 + c : 11 + c
  const smallFont = `${isLarge || isTagged ? 500 : 400} ${small}px ${SANS}`
  if (isTagged && star.group)
    lines.push({
      font: smallFont,
      colour: star.group.colour,
      text: clipped(star.group.label, smallFont, most),
      height: 1.25 * small,
    })
  else if (star.isCluster && (star.n > 0 || level.isTop))
    lines.push({ font: smallFont, colour: '#aab0dd', text: grouped(star.n), height: 1.25 * small })
  const w = 2 + Math.max(...lines.map((line) => widthOf(line.text, line.font)))
  return { lines, w, h: lines.reduce((sum, line) => sum + line.height, 0), pictures: [] }
}

/** Making the picture of a name is slow, so each frame makes only a few. The other names fade in a moment later. */
const WRITTEN_PER_FRAME = 3
let written = 0

function pictureOf(name: Name, side: number): ImageBitmap | null {
  const align = side === RIGHT ? 1 : side === LEFT ? 2 : 0
  const known = name.pictures[align]
  if (known) return known
  if (written++ >= WRITTEN_PER_FRAME) return null
  const { dpr } = screen
  const made = stamp((name.w + 2 * RIM) * dpr, (name.h + 2 * RIM) * dpr, (pen) => {
    pen.scale(dpr, dpr)
    pen.textBaseline = 'middle'
    pen.textAlign = align === 1 ? 'left' : align === 2 ? 'right' : 'center'
    pen.lineJoin = 'round'
    pen.lineWidth = 4
    pen.strokeStyle = 'rgba(4,5,16,.9)'
    const x = RIM + (align === 1 ? 0 : align === 2 ? name.w : name.w / 2)
    let y = RIM
    for (const line of name.lines) {
      pen.font = line.font
      pen.fillStyle = line.colour
      pen.strokeText(line.text, x, y + line.height / 2)
      pen.fillText(line.text, x, y + line.height / 2)
      y += line.height
    }
  })
  name.pictures[align] = made
  return made
}

/** Where the page's own controls are; measured now and then. */
export const keepOut: Box[] = []

const boxes: Box[] = Array.from({ length: 400 }, () => ({ x0: 0, y0: 0, x1: 0, y1: 0 }))
const placed: Star[] = []
const candidates: Star[] = []
const keys: number[] = []
/** Stars whose names are fading out. Their places in `boxes` come after those of `placed`. */
const leaving: Star[] = []
const box: Box = { x0: 0, y0: 0, x1: 0, y1: 0 }

const meets = (a: Box, b: Box) => a.x0 < b.x1 && b.x0 < a.x1 && a.y0 < b.y1 && b.y0 < a.y1

/** Writes into `into` the place of a name on the given side of its star. */
function setBox(into: Box, side: number, star: Star, name: Name) {
  const gap = (star.isCluster ? 1.55 * star.radius + 4 : Math.max(1.7 * star.radius, 3) + 2) + (side < RIGHT ? 2 : 3)
  into.x0 = side === RIGHT ? star.sx + gap : side === LEFT ? star.sx - gap - name.w : star.sx - name.w / 2
  into.y0 = side === BELOW ? star.sy + gap : side === ABOVE ? star.sy - gap - name.h : star.sy - name.h / 2
  into.x1 = into.x0 + name.w
  into.y1 = into.y0 + name.h
}

const isInside = (a: Box) => a.x0 >= 4 && a.y0 >= 4 && a.x1 <= screen.W - 4 && a.y1 <= screen.H - 4

function moveInside(a: Box) {
  const dx = Math.max(4 - a.x0, Math.min(0, screen.W - 4 - a.x1))
  const dy = Math.max(4 - a.y0, Math.min(0, screen.H - 4 - a.y1))
  a.x0 += dx
  a.x1 += dx
  a.y0 += dy
  a.y1 += dy
}

function isFree(a: Box): boolean {
  for (const other of keepOut) if (meets(a, other)) return false
  for (let i = 0; i < placed.length; i++) if (meets(a, boxes[i] as Box)) return false
  return true
}

/** Clusters that are clearly visible: the names of other stars avoid them while there is room. */
const bodies: Star[] = []

function liesOnCluster(a: Box, own: Star): boolean {
  for (const star of bodies) {
    if (star === own) continue
    const half = 1.3 * star.radius + 2
    if (a.x0 < star.sx + half && a.x1 > star.sx - half && a.y0 < star.sy + half && a.y1 > star.sy - half) return true
  }
  return false
}

function add(star: Star, rank: number) {
  const key = 10 * rank - (star.named > 0.5 ? 4 : 0)
  let i = candidates.length
  while (i > 0 && (keys[i - 1] as number) > key) {
    candidates[i] = candidates[i - 1] as Star
    keys[i] = keys[i - 1] as number
    i--
  }
  candidates[i] = star
  keys[i] = key
}

/**
 * The number of this frame. A star with this number in `tiedAt` has a link to the star that the user points at or to
 * the chosen one.
 */
let tick = 0

function markTied() {
  tick++
  for (const lit of [view.hovered, view.chosen]) if (lit) for (const { star } of lit.ties) star.tiedAt = tick
}

function choose(level: Level) {
  candidates.length = keys.length = bodies.length = 0
  markTied()
  const { hovered, chosen, focus, dim } = view
  let [clusters, items, neighbours] = screen.isCompact ? [8, 14, 6] : [15, 28, 12]
  for (let i = level.order.length - 1; i >= 0; i--) {
    const star = level.order[i] as Star
    if (star.isCluster && star.seen >= 0.25) bodies.push(star)
    if (star.seen < 0.12 || (star === hovered && star !== chosen)) continue
    if (dim > 0.4) {
      if (star === focus) add(star, 0)
    } else if (star === chosen) add(star, 0)
    else if (star.isCentre) add(star, 1)
    else if (neighbours > 0 && star.tiedAt === tick) {
      neighbours--
      add(star, 2)
    } else if (star.isCluster || star.isMarked) {
      if (level.isTop || clusters-- > 0) add(star, 3)
    } else if (items-- > 0) add(star, 4)
  }
}

const isTagged = (level: Level, star: Star) =>
  level.sorts.length > 0 && !star.isCentre && (star.tiedAt === tick || star === (view.hovered ?? view.chosen))
const isHot = (star: Star) => star === view.hovered || star === view.chosen

/**
 * Finds a free side of the star for its name, and prefers the side where the name was before. The name covers a cluster
 * only if there is no other room.
 */
function place(level: Level, star: Star, rank: number) {
  const name = nameOf(level, star, isHot(star), isTagged(level, star))
  const sides = star.isCluster ? CLUSTER_SIDES : ITEM_SIDES
  for (let pass = 0; pass < 2; pass++) {
    for (let i = star.side < 0 ? 0 : -1; i < 4; i++) {
      const side = i < 0 ? star.side : (sides[i] as number)
      setBox(box, side, star, name)
      if (!isInside(box) || !isFree(box) || (pass === 0 && liesOnCluster(box, star))) continue
      take(star, side)
      return
    }
  }
  if (rank > 1) return
  // This star must have its name, so the name is moved into the window: on the first side where it covers nothing, or
  // else simply on the first side.
  for (const side of sides) {
    setBox(box, side, star, name)
    moveInside(box)
    if (!isFree(box)) continue
    take(star, side)
    return
  }
  setBox(box, sides[0] as number, star, name)
  moveInside(box)
  take(star, sides[0] as number)
}

function take(star: Star, side: number) {
  Object.assign(boxes[placed.length] as Box, box)
  placed.push(star)
  star.side = side
  star.isWanted = true
}

export function drawNames(pen: CanvasRenderingContext2D, level: Level, dt: number) {
  if (namesOf !== level || names.size > 1500) forgetNames()
  namesOf = level
  placed.length = 0
  choose(level)
  for (let i = 0; i < candidates.length; i++) place(level, candidates[i] as Star, Math.ceil((keys[i] as number) / 10))
  const share = 1 - Math.exp(-9 * dt)
  leaving.length = written = 0
  // First draw the names that disappear. A new name in the same place waits until they are gone. If the new name is
  // already visible, they are removed immediately.
  for (const star of level.stars) {
    if (star.isWanted || star.named === 0) continue
    star.named -= star.named * share
    if (star.named < 0.02) star.named = 0
    setBox(box, star.side, star, nameOf(level, star, isHot(star), isTagged(level, star)))
    for (let i = 0; i < placed.length && star.named > 0; i++) {
      const other = placed[i] as Star
      if (!meets(box, boxes[i] as Box)) continue
      if (other.named > 0) star.named = 0
      else other.isHeld = true
    }
    for (const other of keepOut) if (meets(box, other)) star.named = 0
    for (let i = 0; i < leaving.length; i++) if (meets(box, boxes[placed.length + i] as Box)) star.named = 0
    if (star.named > 0) {
      drawName(pen, level, star, box)
      Object.assign(boxes[placed.length + leaving.length] as Box, box)
      leaving.push(star)
    }
  }
  for (let i = 0; i < placed.length; i++) {
    const star = placed[i] as Star
    if (!star.isHeld) star.named += (1 - star.named) * share
    if (star.named > 0) drawName(pen, level, star, boxes[i] as Box)
    star.isWanted = star.isHeld = false
  }
}

function drawName(pen: CanvasRenderingContext2D, level: Level, star: Star, at: Box) {
  const alpha = star.named * Math.min(1, 1.15 * star.seen)
  if (alpha < 0.02) return
  const name = nameOf(level, star, isHot(star), isTagged(level, star))
  const { dpr } = screen
  const picture = pictureOf(name, star.side)
  if (!picture) {
    star.named = 0
    return
  }
  pen.globalAlpha = alpha
  // Letters only stay sharp on whole pixels.
  pen.drawImage(
    picture,
    Math.round((at.x0 - RIM) * dpr) / dpr,
    Math.round((at.y0 - RIM) * dpr) / dpr,
    picture.width / dpr,
    picture.height / dpr,
  )
}

/** The star whose name is written at this point. */
export function namedAt(x: number, y: number): Star | null {
  const i = placed.findIndex((star, place) => {
    const { x0, y0, x1, y1 } = boxes[place] as Box
    return star.named > 0.5 && x >= x0 && x <= x1 && y >= y0 && y <= y1
  })
  return placed[i] ?? null
}
