// Paints the trail map, pixel by pixel.
import { groupDigits } from '#common/texts/numbers.ts'
import { drawPixelText, pixelTextWidth } from '../pixels/pen/pixel-font.ts'
import { box, sprite } from '../pixels/pen/strokes.ts'
import {
  type Flag,
  flagsOf,
  type Mountain,
  type MountainSkier,
  mountainOf,
  rankedSkiers,
  scaleTop,
  unitHash,
} from './mountain.ts'

type Pen = CanvasRenderingContext2D

const range = (count: number) => Array.from({ length: count }, (_, at) => at)

/** Paints the whole map, and returns where the flags are. */
export function paintMountain(canvas: HTMLCanvasElement, skiers: readonly MountainSkier[], me?: string): Flag[] {
  const pen = canvas.getContext('2d')
  if (!pen) return []
  const { width, height } = canvas
  pen.imageSmoothingEnabled = false
  pen.clearRect(0, 0, width, height)
  const mountain = mountainOf(width, height, scaleTop(skiers))
  const flags = flagsOf(mountain, rankedSkiers(skiers))
  paintSky(pen, mountain)
  paintSlopes(pen, mountain)
  paintTrees(pen, mountain)
  paintScale(pen, mountain)
  sprite(pen, 'flagR', mountain.middle, 10)
  const genesis = Math.max(1, mountain.middle - 4 - pixelTextWidth('GENESIS'))
  drawPixelText(pen, 'GENESIS', genesis, 3, '#f0b81a')
  for (const [place, { x, row }] of [...flags.entries()].reverse())
    sprite(pen, place < 3 ? `pennant${place + 1}` : 'pennantB', x, row)
  paintLabels(pen, mountain, flags, me)
  for (const skier of skiers) paintOnSlope(pen, mountain, skier)
  return flags
}

function paintSky(pen: Pen, { width, height, middle, halfAt }: Mountain): void {
  for (const i of range(26)) {
    const x = Math.floor(unitHash(`star${i}`) * width)
    const y = Math.floor(unitHash(`sky${i}`) * (height - 8))
    if (Math.abs(x - middle) > halfAt(y) + 2) box(pen, 'rgba(246,239,224,.55)', x, y)
  }
}

function paintSlopes(pen: Pen, { middle, foot, halfAt }: Mountain): void {
  const first = 9
  const rocksFrom = foot - 0.28 * (foot - first)
  for (let row = first; row <= foot; row++) {
    const half = Math.max(0, Math.round(halfAt(row) + (unitHash(`e${row}`) - 0.5) * 2))
    const isSummit = row < first + 6
    box(pen, isSummit ? '#ffffff' : '#eef1f4', middle - half, row, half)
    box(pen, isSummit ? '#e6eaee' : '#cfd6de', middle, row, half + 1)
    if (row < rocksFrom) continue
    for (const i of range(3)) {
      const x = middle - half + Math.floor(unitHash(`r${row}.${i}`) * 2 * half)
      if (unitHash(`q${row}.${i}`) < 0.35) box(pen, x < middle ? '#a7a39b' : '#8c887f', x, row, 2)
    }
  }
}

const TREE = [1, 3, 3, 5]

function paintTrees(pen: Pen, { middle, foot, footHalf }: Mountain): void {
  for (const i of range(12)) {
    const x = Math.round(middle - footHalf + 4 + unitHash(`p${i}`) * (2 * footHalf - 8))
    const y = foot - Math.floor(unitHash(`h${i}`) * 3)
    if (Math.abs(x - middle) >= 0.92 * footHalf) continue
    for (const [row, wide] of TREE.entries()) box(pen, '#356b2b', x - (wide >> 1), y - TREE.length + 1 + row, wide)
  }
  for (let row = 15; row < foot - 1; row += 3)
    box(pen, '#b9c2cc', middle + Math.round(Math.sin(row / 7) * 2), row, 1, 2)
}

function paintScale(pen: Pen, { top, middle, halfAt, rowOf }: Mountain): void {
  for (const mark of top < 10 ? [top] : [top / 2, top]) {
    const row = rowOf(mark)
    const text = groupDigits(mark)
    const wide = pixelTextWidth(text)
    box(pen, 'rgba(27,23,20,.7)', 0, row - 3, wide + 2, 7)
    drawPixelText(pen, text, 1, row - 2, '#cbbfa8')
    for (let x = wide + 4; x < middle - halfAt(row); x += 2) box(pen, '#9aa3ad', x, row)
  }
}

const NAME_MAX = 10
const short = (who: string): string => (who.length > NAME_MAX ? `${who.slice(0, NAME_MAX - 1)}…` : who)

function paintLabels(pen: Pen, { width }: Mountain, flags: readonly Flag[], me?: string): void {
  const drawn: { left: number; right: number; top: number }[] = []
  for (const [place, { x, row, skier }] of flags.entries()) {
    const isMe = skier.addr === me
    if (place >= 3 && !isMe) continue
    const text = `${short(skier.who.toUpperCase())} ${groupDigits(skier.best)}`
    const wide = pixelTextWidth(text)
    const left = x + 7 + wide + 1 > width ? x - 4 - wide : x + 7
    const label = { left: left - 1, right: left + wide + 1, top: row - 8 }
    const overlaps = drawn.some(
      (other) => other.left < label.right && label.left < other.right && Math.abs(other.top - label.top) < 7,
    )
    if (overlaps && place > 0 && !isMe) continue
    drawn.push(label)
    box(pen, isMe ? 'rgba(240,184,26,.95)' : 'rgba(27,23,20,.82)', label.left, label.top, wide + 2, 7)
    drawPixelText(pen, text, left, row - 7, isMe ? '#1b1714' : '#f6efe0')
  }
}

/** A tiny figure where somebody skis now. */
function paintOnSlope(pen: Pen, { middle, halfAt, rowOf }: Mountain, { addr, online, last }: MountainSkier): void {
  if (!online || last === undefined || last < 0) return
  const row = rowOf(last)
  const x = Math.round(middle + (2 * unitHash(`on${addr}`) - 1) * Math.max(0, halfAt(row) - 3))
  box(pen, '#3a2417', x, row - 3)
  box(pen, '#d0383a', x - 1, row - 2, 3, 2)
  box(pen, '#26262e', x - 1, row, 3)
}
