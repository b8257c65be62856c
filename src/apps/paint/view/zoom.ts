// Which part of the canvas is on the stage: a zoom in steps, and the point of the canvas in the middle of the stage.
import type { Box } from '../canvas/cells.ts'

export interface Sight {
  /** How many screen pixels a cell takes. */
  scale: number
  /** The point of the canvas in the middle of the stage, in cells with fractions. */
  ox: number
  oy: number
}

const STEPS = [0.25, 0.5, 1, 2, 3, 4, 5, 6, 8, 10, 12, 16, 20, 24, 32, 40, 48, 64]
const NEAR = 1e-6

export const stepUp = (scale: number): number => STEPS.find((step) => step > scale + NEAR) ?? (STEPS.at(-1) as number)
export const stepDown = (scale: number): number => STEPS.findLast((step) => step < scale - NEAR) ?? (STEPS[0] as number)
/** Returns the zoom step that is closest to `scale`, for the end of a pinch. */
export const nearestStep = (scale: number): number =>
  STEPS.reduce((best, step) => (Math.abs(Math.log(step / scale)) < Math.abs(Math.log(best / scale)) ? step : best))

export const heldScale = (scale: number): number => Math.min(64, Math.max(0.25, scale))

/** "×8", "1/4". */
export const zoomText = (scale: number): string =>
  scale < 1 ? `1/${Math.round(1 / scale)}` : `×${Math.round(scale * 10) / 10}`

const MARGIN = 24

/**
 * Returns the sight with the whole canvas in the middle: at the largest zoom step at which it fits, or else at the
 * smallest step.
 */
export function fitted({ x0, y0, x1, y1 }: Box, width: number, height: number): Sight {
  const wide = x1 - x0 + 1
  const high = y1 - y0 + 1
  const most = Math.min((width - MARGIN) / wide, (height - MARGIN) / high)
  return { scale: STEPS.findLast((step) => step <= most) ?? 0.25, ox: x0 + wide / 2, oy: y0 + high / 2 }
}
