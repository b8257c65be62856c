// Draws marks for plots for sale, district 0, the edge of the land, the capitals of nations and, from far away, the
// user's own land.
import { districtCell, districtRing, sectorStart } from '#games/land/cells.ts'
import { flagDataUrl } from '#games/nations/flag.ts'
import { capitalDistrict, type Nation } from '#games/nations/nation.ts'
import { type Facts, reachOf } from '../../data/facts.ts'
import { formatSatsShort } from '../../data/words.ts'
import { type Point, toScreen } from '../camera.ts'
import { COLORS } from '../colors.ts'
import { isInSight, marginOf, middleOf } from './gather.ts'
import { type Canvas, disc, priceFont } from './pen.ts'
import { ringSquare } from './ring-square.ts'

const BUCKET = 12

/**
 * Marks the user's land and plots for sale when the land is seen from far above. Marks of the same kind in the same
 * square of 12 pixels are drawn as one.
 */
export function drawFarMarks({ pen, camera, size }: Canvas, { founded, listings }: Facts): void {
  const buckets = new Map<string, { at: Point; mine: number; sales: number }>()
  const add = (height: number, kind: 'mine' | 'sales') => {
    const at = middleOf(camera, size, height)
    if (!isInSight(at, size, marginOf(8))) return
    const key = `${Math.floor(at.x / BUCKET)} ${Math.floor(at.y / BUCKET)}`
    const bucket = buckets.get(key) ?? { at, mine: 0, sales: 0 }
    bucket[kind]++
    buckets.set(key, bucket)
  }
  for (const height of founded.own) add(height, 'mine')
  for (const { height } of listings) add(height, 'sales')
  for (const { at, mine, sales } of buckets.values()) {
    if (mine > 0) {
      disc(pen, at, 5)
      pen.lineWidth = 2
      pen.strokeStyle = COLORS.mine
      pen.stroke()
    }
    if (sales > 0) drawSaleDot(pen, at, sales > 1 ? 4 : 3)
  }
}

function drawSaleDot(pen: Canvas['pen'], at: Point, radius: number): void {
  disc(pen, at, radius)
  pen.fillStyle = COLORS.sale
  pen.fill()
  pen.lineWidth = 1
  pen.strokeStyle = COLORS.saleInk
  pen.stroke()
}

/** Draws plots for sale on the grid, from far away: a dot in each square that has any. */
export function drawSectorSales({ pen, camera, size }: Canvas, { sales }: Facts): void {
  const { sector, cell } = camera
  const drawn = new Set<string>()
  for (const height of sales.keys()) {
    const { x, y } = districtCell(height)
    const left = sectorStart(x, sector)
    const top = sectorStart(y, sector)
    const at = toScreen(camera, size, left + sector / 2, top + sector / 2)
    const key = `${left} ${top}`
    if (drawn.has(key) || !isInSight(at, size, marginOf(8))) continue
    drawn.add(key)
    disc(pen, at, Math.max(2.5, Math.min(6, (sector * cell) / 3)))
    pen.fillStyle = COLORS.sale
    pen.fill()
  }
}

/**
 * Draws plots for sale from close up: the cheapest price if there is room, or else a dot. Unless the districts are
 * tiny, they get an outline, too.
 */
export function drawSales({ pen, camera, size }: Canvas, facts: Facts): void {
  const { cell } = camera
  const reach = reachOf(facts)
  for (const [height, [cheapest]] of facts.sales) {
    const { x, y } = districtCell(height)
    const { x: left, y: top } = toScreen(camera, size, x, y)
    if (!cheapest || height > reach || !isInSight({ x: left, y: top }, size, marginOf(cell))) continue
    if (cell >= 6) {
      pen.lineWidth = cell >= 12 ? 2.5 : 1.5
      pen.strokeStyle = COLORS.sale
      pen.strokeRect(left + 1.25, top + 1.25, cell - 2.5, cell - 2.5)
    }
    pen.fillStyle = COLORS.sale
    if (cell < 30) {
      const radius = Math.max(2, Math.min(5, cell / 4))
      disc(pen, { x: left + cell - radius, y: top + radius }, radius)
      pen.fill()
      continue
    }
    pen.font = priceFont(cell)
    pen.textAlign = 'left'
    const price = formatSatsShort(cheapest.price).replace(' sats', '')
    const wide = Math.min(cell - 4, pen.measureText(price).width + 6)
    pen.fillRect(left + 1, top + 1, wide, 14)
    pen.fillStyle = COLORS.saleInk
    pen.fillText(price, left + 4, top + 11.5, wide - 4)
  }
}

/** Draws a ring around district 0, so that the middle is easy to find. On the grid, only draws it from close up. */
export function drawGenesis({ pen, camera, size }: Canvas, isAbove: boolean): void {
  const { cell, sector } = camera
  const at = middleOf(camera, size, 0)
  const isFar = sector > 1
  if (isFar ? !isAbove : cell < (isAbove ? 4 : 10)) return
  if (!isInSight(at, size, marginOf(cell + 10))) return
  disc(pen, at, isFar ? 6 : Math.max(6, cell / 2 + 2))
  pen.lineWidth = isAbove ? 1.5 : 1
  pen.strokeStyle = isFar ? 'rgba(240,184,26,.95)' : 'rgba(240,184,26,.9)'
  pen.stroke()
}

/** Draws a dashed square where the land ends today. */
export function drawFrontier({ pen, camera, size }: Canvas, tip: number): void {
  const { x, y, side } = ringSquare(camera, size, districtRing(tip))
  if (side >= 3 * size.width) return
  pen.setLineDash([4, 4])
  pen.lineWidth = 1
  pen.strokeStyle = 'rgba(240,184,26,.25)'
  pen.strokeRect(x, y, side, side)
  pen.setLineDash([])
}

/** Loads the pictures of nations' flags, and keeps them. */
export class Flags {
  readonly #pictures = new Map<string, HTMLImageElement>()
  /** How many pictures have loaded so far. */
  arrived = 0

  /** `onArrival` is called when a flag has loaded, and the map has to be drawn again. */
  constructor(private readonly onArrival: () => void) {}

  of(flag: NonNullable<Nation['flag']>): HTMLImageElement | null {
    const key = JSON.stringify(flag)
    const known = this.#pictures.get(key)
    if (known) return known.complete && known.naturalWidth > 0 ? known : null
    const picture = new Image()
    picture.onload = () => {
      this.arrived++
      this.onArrival()
    }
    picture.src = flagDataUrl(flag)
    this.#pictures.set(key, picture)
    return null
  }
}

/** Draws the flags of nations over their capitals; returns how many are in view. */
export function drawFlags({ pen, camera, size, plates }: Canvas, { realms }: Facts, flags: Flags): number {
  let count = 0
  for (const [at, { nation }] of realms.nations.entries()) {
    const capital = capitalDistrict(nation)
    if (capital === null) continue
    const { x, y } = middleOf(camera, size, capital)
    if (!isInSight({ x, y }, size, marginOf(30))) continue
    count++
    plates.keep({ left: x, top: y - 22, wide: 26, high: 22 })
    pen.fillStyle = '#17120c'
    pen.fillRect(x - 1.5, y - 22, 3, 22)
    pen.fillRect(x, y - 22, 26, 18)
    pen.fillStyle = '#d9d2c2'
    pen.fillRect(x - 0.5, y - 22, 1, 22)
    const picture = nation.flag && flags.of(nation.flag)
    pen.fillStyle = realms.colors[at] ?? ''
    if (picture) pen.drawImage(picture, x + 1, y - 21, 24, 16)
    else pen.fillRect(x + 1, y - 21, 24, 16)
  }
  return count
}
