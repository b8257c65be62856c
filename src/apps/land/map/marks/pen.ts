// Tools for drawing marks, and the name plates next to them.
import type { Camera, MapSize, Point } from '../camera.ts'

export type Pen = CanvasRenderingContext2D

export interface Canvas {
  readonly pen: Pen
  readonly camera: Camera
  readonly size: MapSize
  readonly plates: Plates
}

const SANS = '"Inter Variable", system-ui, sans-serif'
const TITLE_FONT = `700 12px ${SANS}`
const SECOND_FONT = `500 11px ${SANS}`
export const COUNT_FONT = `800 11px ${SANS}`
export const SMALL_COUNT_FONT = `800 9px ${SANS}`
export const LINE_FONT = `700 11px ${SANS}`
export const priceFont = (cell: number): string => `bold ${Math.max(9, Math.min(12, cell / 4))}px ${SANS}`

export function disc(pen: Pen, { x, y }: Point, radius: number): void {
  pen.beginPath()
  pen.arc(x, y, radius, 0, 2 * Math.PI)
}

const HIGH = 20
const GAP = 6

interface Plate {
  readonly title: string
  readonly second: string
  readonly color: string
  /** How far the plate is from its point, in pixels. */
  readonly offset: number
}

interface Box {
  readonly left: number
  readonly top: number
  readonly wide: number
  readonly high: number
}

const touches = (one: Box, other: Box): boolean =>
  one.left < other.left + other.wide + GAP &&
  other.left < one.left + one.wide + GAP &&
  one.top < other.top + other.high + GAP &&
  other.top < one.top + one.high + GAP

/** Draws names next to pins and flags. A name is left out if it would cover another name or mark. */
export class Plates {
  readonly #taken: Box[] = []
  count = 0

  /** Keeps a place free for a mark, so that no name covers it. */
  keep(mark: Box): void {
    this.#taken.push(mark)
  }

  place(pen: Pen, size: MapSize, { x, y }: Point, { title, second, color, offset }: Plate): boolean {
    pen.font = TITLE_FONT
    const titleWide = pen.measureText(title).width
    pen.font = SECOND_FONT
    const wide = titleWide + pen.measureText(second).width + 20
    const left = x + offset + wide > size.width - 4 ? x - offset - wide : x + offset
    const top = y - HIGH / 2
    const box = { left, top, wide, high: HIGH }
    // A name may touch the mark that it belongs to.
    const isOwn = (mark: Box) =>
      x >= mark.left && x <= mark.left + mark.wide && y >= mark.top && y <= mark.top + mark.high
    if (this.#taken.some((other) => !isOwn(other) && touches(box, other))) return false
    this.#taken.push(box)
    this.count++

    pen.beginPath()
    pen.roundRect(left, top, wide, HIGH, 5)
    pen.fillStyle = 'rgba(14,14,22,.88)'
    pen.fill()
    pen.lineWidth = 1
    pen.strokeStyle = color
    pen.stroke()
    pen.textAlign = 'left'
    pen.fillStyle = 'rgba(220,225,240,.8)'
    pen.fillText(second, left + 7 + titleWide + 6, top + 14)
    pen.font = TITLE_FONT
    pen.fillStyle = '#f2f2f7'
    pen.fillText(title, left + 7, top + 14)
    return true
  }
}
