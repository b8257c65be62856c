/*
 * Checks that a pinch starts afresh when a finger lifts, using a real stage and a studio reduced
 * to what the gestures need here.
 */
import { expect, test, vi } from 'vitest'
import { easel } from '../canvas/easel.ts'
import { openStage } from '../view/stage.ts'
import { startGestures } from './gestures.ts'
import type { Studio } from './studio.ts'

test('the canvas stays where it is when one of three fingers lifts', () => {
  // The callback is not run, so no frame is drawn.
  vi.spyOn(window, 'requestAnimationFrame').mockReturnValue(1)
  const canvas = document.createElement('canvas')
  // Browsers refuse to capture a pointer that is not really active, such as these.
  canvas.setPointerCapture = () => {}
  const over = { preview: [], piece: null, selection: null, hasGrid: true, isDrawing: false, brush: null }
  const stage = openStage(canvas, easel, over)
  const state = () => ({ tool: 'pencil', size: 1 })
  startGestures(canvas, { stage, over, state } as unknown as Studio, () => {})
  const act = (what: 'down' | 'move' | 'up', pointerId: number, clientX: number) =>
    canvas.dispatchEvent(new PointerEvent(`pointer${what}`, { pointerId, clientX, clientY: 100, pointerType: 'touch' }))

  act('down', 1, 100)
  act('down', 2, 200)
  act('down', 3, 400)
  act('up', 1, 100)
  // Copied, because a pinch changes `stage.sight` in place.
  const before = { ...stage.sight }
  act('move', 3, 400)
  expect(stage.sight).toEqual(before)
  act('move', 3, 600)
  // The gap between fingers 2 and 3 grows from 200 to 400.
  expect(stage.sight.scale).toBe(2 * before.scale)
})
