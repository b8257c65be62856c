// Cars and people. They stand on the middle of their small canvas.
import { makeCanvas, penOf } from '../../map/sprites/canvas.ts'
import { hexRgb, shadeRgb } from '../../map/sprites/colours.ts'
import { CAR_COLOURS, SKIN_TONES, WALKER_COLOURS } from '../palettes.ts'
import { CanvasIsoPen } from '../pen/canvas-pen.ts'
import type { Span } from '../pen/iso-pen.ts'
import { bar } from '../pen/shapes.ts'

const CAR_SIZE = 28
const HORSE = hexRgb('#6b4a30')
const GLASS = hexRgb('#33404d')
const CAR_LONG = 0.18
const CART_LONG = 0.16
const CAR_WIDE = 0.1

const around = (half: number, middle = 0): Span => [middle - half, middle + half]
/**
 * A look beyond the end of the list wraps round. An era without a list, or an empty list, gives
 * the fallback colour.
 */
const oneOf = (list: readonly string[] | undefined, at: number, otherwise: string) =>
  list?.[at % list.length] ?? otherwise

/** `way` is 0 towards +u, 1 towards +v, 2 towards -u and 3 towards -v. */
export function car(era: number, way: number, look: number): HTMLCanvasElement {
  const canvas = makeCanvas(CAR_SIZE, CAR_SIZE)
  const pen = new CanvasIsoPen(penOf(canvas), CAR_SIZE / 2, CAR_SIZE / 2)
  const colour = hexRgb(oneOf(CAR_COLOURS[era], look, '#888888'))
  // Even ways run along u, so the length goes there and the width goes to v. Outside era 0 nothing
  // else depends on the way, so a car looks the same coming and going.
  const isAlongU = way % 2 === 0
  const long = era === 0 ? CART_LONG : CAR_LONG
  const [u, v] = isAlongU ? [long, CAR_WIDE] : [CAR_WIDE, long]
  if (era !== 0) {
    pen.box(around(u), around(v), [1, 5], colour)
    pen.box(around(0.55 * u), around(0.85 * v), [5, 8], GLASS, shadeRgb(colour, 1.08))
    return canvas
  }
  // The cart reaches 0.112 from the middle and the horse covers 0.18 to 0.3 ahead of it, so a gap
  // stays between them. The sign also settles the order of painting.
  const ahead = way < 2 ? 0.24 : -0.24
  const cart = () => pen.box(around(0.7 * u), around(v), [0, 5], colour)
  const horse = () => pen.box(around(0.06, isAlongU ? ahead : 0), around(0.04, isAlongU ? 0 : ahead), [1, 7], HORSE)
  // Whichever is nearer is painted last, so that it covers the other.
  for (const draw of ahead > 0 ? [cart, horse] : [horse, cart]) draw()
  return canvas
}

/** One to three people. */
export function walkers(era: number, look: number): HTMLCanvasElement {
  const canvas = makeCanvas(12, 24)
  const pen = penOf(canvas)
  for (let k = 0; k < 1 + (look % 3); k++) {
    const x = [2, 5, 7][k] ?? 2
    // Feet stand on the middle row of the canvas, 12 of 24, and the second walker is one pixel
    // further back. Each figure is built upwards from `y` and is 9 pixels tall.
    const y = k === 1 ? 11 : 12
    bar(pen, x - 1, y, 4, 1, 'rgba(0,0,0,.25)')
    bar(pen, x, y - 3, 1, 3, '#2a2420')
    bar(pen, x + 1, y - 3, 1, 3, '#2a2420')
    // Clothes step by one for each walker and skin by three, so the two do not change in step
    // within a group.
    bar(pen, x, y - 7, 2, 4, oneOf(WALKER_COLOURS[era], look + k, '#555555'))
    bar(pen, x, y - 9, 2, 2, oneOf(SKIN_TONES, look + 3 * k, '#b97b51'))
  }
  return canvas
}
