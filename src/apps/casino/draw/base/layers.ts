// Large pictures that are painted once for each size of the window: tables, floors, the street.
import type { Pen } from './pen.ts'

type Step = (ctx: Pen) => void
interface Layer {
  readonly canvas: HTMLCanvasElement
  readonly pen: Pen | null
  /** What is still to be painted, in this order. */
  readonly steps: Step[]
}
const layers = new Map<string, Layer>()
const MOST_LAYERS = 32

/**
 * Returns the picture that is kept under this key. Each call paints one more step of it, so that no frame takes long.
 * The first step has to paint something that can be shown for a few frames. Once too many pictures are kept, for
 * example because the window has had many sizes, all of them are dropped.
 */
export function layerInSteps(key: string, w: number, h: number, steps: () => Step[]): HTMLCanvasElement {
  let layer = layers.get(key)
  if (!layer) {
    if (layers.size > MOST_LAYERS) layers.clear()
    const canvas = document.createElement('canvas')
    canvas.width = Math.max(1, w)
    canvas.height = Math.max(1, h)
    const pen = canvas.getContext('2d')
    if (pen) pen.imageSmoothingEnabled = false
    layer = { canvas, pen, steps: steps() }
    layers.set(key, layer)
  }
  const step = layer.steps.shift()
  if (layer.pen) step?.(layer.pen)
  return layer.canvas
}

/** Whether all steps of this picture are painted. */
export const isLayerDone = (key: string): boolean => layers.get(key)?.steps.length === 0

/** Returns the picture that is kept under this key, or paints it first. */
export const cachedLayer = (key: string, w: number, h: number, draw: Step) => layerInSteps(key, w, h, () => [draw])

/**
 * In how many steps a large area is painted. The first is the slowest, because the browser has not optimised it yet.
 */
const STRIPS = 3

/** Returns the steps that paint the rows from `top` to `bottom` - 1. */
export const inStrips = (top: number, bottom: number, paint: (ctx: Pen, from: number, to: number) => void): Step[] => {
  const edge = (strip: number) => top + Math.round(((bottom - top) * strip) / STRIPS)
  return Array.from({ length: STRIPS }, (_, strip) => (ctx) => paint(ctx, edge(strip), edge(strip + 1)))
}
