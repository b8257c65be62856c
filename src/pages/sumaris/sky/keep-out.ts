// Keeps the names away from the page's own controls.
import { later } from '#common/clock.ts'
import { page } from '../page.ts'
import { keepOut } from './names.ts'

const EDGE = 4

export function measureControls() {
  const { bar, name, here, count, tools, panel, hint, status, key } = page
  keepOut.length = 0
  for (const part of [bar, name, here, count, tools, panel, hint, status, key]) {
    const { left, top, right, bottom } = part.getBoundingClientRect()
    if (right - left > 2 && bottom - top > 2 && !part.inert)
      keepOut.push({ x0: left - EDGE, y0: top - EDGE, x1: right + EDGE, y1: bottom + EDGE })
  }
}

/** Measures again after `ms`, when a change on the page has settled. */
export const measureControlsIn = (ms: number) => void later(ms, measureControls)
