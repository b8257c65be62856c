// The hero's sheet and its mask: node scripts/run.mjs art/heroes/make.ts [word]
// Draws only the missing frames, and those whose names contain the word.
import { mkdirSync, writeFileSync } from 'node:fs'
import { HERO_SHEET_SIZE } from '#games/pixels/heroes/frames.ts'
import { blank, bounds, cut, lay, type Picture } from '../solid/picture.ts'
import { pngOf } from '../solid/png.ts'
import { drawAll } from '../solid/pool.ts'
import { saveTable } from '../solid/table.ts'
import { PALETTE, PART_COLOURS, PARTS } from './palette.ts'
import { POSES } from './poses.ts'
import { VIEW } from './view.ts'

/** Wide enough that the smaller copies for far heroes don't run into each other. */
const GAP = 8

/** Rectangles and anchors that readers of the sheet rely on; the other frames are placed around them. */
const GIVEN: Readonly<Record<string, { rect: Rect; anchor: number }>> = {
  idle: { rect: [188, 322, 142, 270], anchor: 70 },
  'fall-2': { rect: [1522, 853, 259, 91], anchor: 129.5 },
  'char-5': { rect: [1789, 853, 251, 78], anchor: 125.5 },
}
type Rect = readonly [x: number, y: number, w: number, h: number]

/** A frame without its empty margin. `anchor` is the x at which the person stands in it. */
interface Frame extends Picture {
  anchor: number
}
function frameOf(picture: Picture): Frame {
  const [x0, y0, x1, y1] = bounds(picture)
  const frame = cut(picture, x0, y0, x1, y1)
  // When he lies, he is placed by his middle.
  return { ...frame, anchor: frame.w > frame.h ? frame.w / 2 : VIEW.at[0] - x0 }
}

const touch = ([x, y, w, h]: Rect, [u, v, a, b]: Rect) =>
  x < u + a + GAP && u < x + w + GAP && y < v + b + GAP && v < y + h + GAP

/** Puts each frame into the first free place from the top, the tallest frames first. */
function placed(frames: ReadonlyMap<string, Frame>): Map<string, Rect> {
  const rects = new Map(Object.entries(GIVEN).map(([name, { rect }]) => [name, rect]))
  const others = [...frames].filter(([name]) => !GIVEN[name]).sort(([, a], [, b]) => b.h - a.h)
  for (const [name, { w, h }] of others) {
    const taken = [...rects.values()]
    const xs = [GAP, ...taken.map(([x, , wide]) => x + wide + GAP)].sort((a, b) => a - b)
    const ys = [GAP, ...taken.map(([, y, , high]) => y + high + GAP)].sort((a, b) => a - b)
    const free = (rect: Rect) =>
      rect[0] + w + GAP <= HERO_SHEET_SIZE.w &&
      rect[1] + h + GAP <= HERO_SHEET_SIZE.h &&
      !taken.some((other) => touch(rect, other))
    const spot = ys.flatMap((y) => xs.map((x): Rect => [x, y, w, h])).find(free)
    if (!spot) throw new Error(`The sheet has no room for ${name}.`)
    rects.set(name, spot)
  }
  return rects
}

const word = process.argv[2]
const drawn = await drawAll('heroes', 'art/heroes/worker.ts', Object.keys(POSES), word ? new RegExp(word) : undefined)
const frames = new Map([...drawn].map(([name, picture]) => [name, frameOf(picture)]))

const colours = blank(HERO_SHEET_SIZE.w, HERO_SHEET_SIZE.h)
const parts = blank(HERO_SHEET_SIZE.w, HERO_SHEET_SIZE.h)
const table: Record<string, readonly number[]> = {}
const rects = placed(frames)
for (const name of Object.keys(POSES)) {
  const rect = rects.get(name)
  const frame = frames.get(name)
  if (!frame || !rect) continue
  const [x, y, w, h] = rect
  if (frame.w > w || frame.h > h) throw new Error(`${name} is ${frame.w} x ${frame.h}, its rectangle ${w} x ${h}.`)
  const anchor = GIVEN[name]?.anchor ?? frame.anchor
  const left = x + Math.round(anchor - frame.anchor)
  lay(colours, frame, left, y + h - frame.h)
  lay(parts, frame, left, y + h - frame.h, (number) => 1 + PARTS.indexOf(PALETTE.rampOf(number)))
  table[name] = [...rect, anchor]
}
mkdirSync('public/games', { recursive: true })
writeFileSync('public/games/hero.png', pngOf(colours, PALETTE.colours))
writeFileSync('public/games/hero-parts.png', pngOf(parts, PART_COLOURS))
saveTable('hero', table)
process.exit(0)
