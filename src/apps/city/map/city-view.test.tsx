/*
 * Drives a real city view with made-up pointer events and records the `action` and `tooDear`
 * events that it emits. Each drag is turned from tiles into screen points by the view itself, so
 * the test does not depend on where the camera starts.
 */
import { expect, test, vi } from 'vitest'
import { openCity } from '../sim/samples.testing.ts'
import { createCityView } from './city-view.ts'

test('a bent road that the city can only partly pay for is not built, and the player is told its price', () => {
  const canvas = document.body.appendChild(document.createElement('canvas'))
  Object.assign(canvas, { setPointerCapture: () => {} })
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(new Proxy({}, { get: () => () => ({}) }) as never)
  const view = createCityView(canvas, {})
  const told: unknown[] = []
  view.on('action', (action) => told.push(action))
  view.on('tooDear', (cost) => told.push(cost))
  view.setTool({ k: 'road' })
  const drag = (...tiles: [number, number][]) => {
    for (const [at, [x, y]] of tiles.entries()) {
      // Half a tile more aims at the middle of the tile, away from its edges.
      const { sx, sy } = view.toScreen(x + 0.5, y + 0.5)
      const place = { clientX: sx, clientY: sy, pointerId: 1, pointerType: 'mouse', button: 0 }
      // The third place has no name in the list and becomes the `pointerup`, so a drag needs
      // exactly three tiles.
      canvas.dispatchEvent(new PointerEvent(['pointerdown', 'pointermove'][at] ?? 'pointerup', place))
    }
  }
  view.setSim(openCity({ funds: 60 }))
  drag([1, 1], [5, 4], [5, 4])
  // The price alone shows that no action was sent. `splice(0)` also empties the list for the next
  // drag.
  expect(told.splice(0)).toEqual([90])
  // The city can't pay for this road either. But a straight road is a single action: the city gets it, and refuses it.
  drag([1, 1], [9, 1], [9, 1])
  expect(told).toEqual([{ k: 'road', x0: 1, y0: 1, x1: 9, y1: 1 }])
  view.destroy()
})
