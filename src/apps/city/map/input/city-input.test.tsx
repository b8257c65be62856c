/*
 * Sends pointer, wheel and key events to a canvas and checks what `CityInput` does to the camera
 * and tells its host. Each test gets its own canvas, camera and records from `map`. Built actions
 * and taps land in the same list, `told`, so an empty list proves that neither happened. Fake
 * timers hold back the delayed preview until a test advances them, while zooms and glides move on
 * only when a test calls `update` with later times.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { CityInput, type Hover, type InputHost } from './city-input.ts'
import type { CityTool } from './drag-actions.ts'

/** A map at zoom 1 whose tile (0, 0) begins at the page's corner; a tile is 64 by 32. */
function map(tool: CityTool) {
  const canvas = document.body.appendChild(document.createElement('canvas'))
  // `CityInput` captures every pointer that is pressed, but these events have no real pointer
  // behind them to capture.
  Object.assign(canvas, { setPointerCapture: () => {} })
  const cam = { cx: 0, cy: 0, zoom: 1 }
  const told: unknown[] = []
  const previews: (Hover | null)[] = []
  const host: InputHost = {
    canvas,
    cam,
    dpr: () => 1,
    // With this and the camera both at zero, a canvas pixel equals a map pixel, which the sums in
    // `at` rely on.
    mid: () => ({ x: 0, y: 0 }),
    clamp: () => {},
    wake: () => {},
    tool: () => tool,
    size: () => [1, 1],
    preview: (_, hover) => previews.push(hover),
    commit: (actions) => told.push(...actions),
    tap: (x, y) => told.push([x, y]),
  }
  const input = new CityInput(host)
  const act = (type: string, x: number, y: number, { id = 1, mouse = false, button = 0 } = {}) =>
    canvas.dispatchEvent(
      new PointerEvent(`pointer${type}`, {
        clientX: x,
        clientY: y,
        pointerId: id,
        pointerType: mouse ? 'mouse' : 'touch',
        button,
        cancelable: true,
      }),
    )
  /** The middle of a tile. */
  const at = (x: number, y: number) => [(x - y) * 32, (x + y + 1) * 16] as const
  return { input, cam, told, previews, act, at, canvas }
}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('dragging a finger builds a road with a bend, and a tap builds one tile', () => {
  const { act, at, told, previews } = map({ k: 'road' })
  act('down', ...at(10, 10))
  expect(previews).toEqual([])
  act('move', ...at(14, 12))
  expect(previews.at(-1)).toMatchObject({ x: 14, y: 12, touch: true })
  act('up', ...at(14, 12))
  // `splice(0)` also empties the list, so that the tap below is checked by itself. The corner tile
  // (14, 10) belongs to both stretches.
  expect(told.splice(0)).toEqual([
    { k: 'road', x0: 10, y0: 10, x1: 14, y1: 10 },
    { k: 'road', x0: 14, y0: 10, x1: 14, y1: 12 },
  ])
  act('down', ...at(3, 3))
  act('up', ...at(3, 3))
  expect(told).toEqual([{ k: 'road', x0: 3, y0: 3, x1: 3, y1: 3 }])
})

test('a finger that is held still shows a preview of what it would do', () => {
  const { act, at, previews } = map({ k: 'doze' })
  act('down', ...at(5, 5))
  // One millisecond short of the time for which a finger has to rest.
  vi.advanceTimersByTime(149)
  expect(previews).toEqual([])
  vi.advanceTimersByTime(1)
  expect(previews).toMatchObject([{ x: 5, y: 5 }])
})

test('a second finger cancels the road and zooms the map instead', () => {
  const { act, at, told, cam, input, previews } = map({ k: 'road' })
  act('down', ...at(10, 10))
  act('move', ...at(14, 10))
  act('down', 0, 0, { id: 2 })
  expect(previews.at(-1)).toBeNull()
  const [x, y] = at(14, 10)
  // The other finger is at (0, 0), so doubling this one's position doubles the distance and with
  // it the zoom.
  act('move', 2 * x, 2 * y, { id: 1 })
  expect(cam.zoom).toBeCloseTo(2)
  act('move', 1.4 * x, 1.4 * y, { id: 1 })
  // Lifting one finger turns the pinch into a pan. The zoom of 1.4 settles on a step only after
  // the last finger is up.
  act('up', 0, 0, { id: 2 })
  act('up', x, y)
  expect(told).toEqual([])
  for (let now = 1; now < 400; now += 16) input.update(performance.now() + now)
  expect(cam.zoom).toBeCloseTo(1)
})

test('the map stays where it is when one of three fingers lifts', () => {
  const { act, cam } = map({ k: 'query' })
  act('down', 100, 100, { id: 1 })
  act('down', 200, 100, { id: 2 })
  act('down', 600, 100, { id: 3 })
  // Fingers 2 and 3 now lead the pinch, 400 pixels apart, and it starts afresh from there.
  // Measured against the old distance of 100, the map would jump to zoom 4.
  act('up', 100, 100, { id: 1 })
  const before = { ...cam }
  act('move', 600, 100, { id: 3 })
  expect(cam).toEqual(before)
  act('move', 1000, 100, { id: 3 })
  expect(cam.zoom).toBeCloseTo(2)
})

test('pressing Escape or choosing another tool ends a drag without building anything', () => {
  const { act, at, told, canvas, input } = map({ k: 'road' })
  act('down', ...at(5, 5), { mouse: true })
  // The button is still down, so the press is ignored until its release, which must not build
  // either.
  canvas.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
  act('up', ...at(9, 5), { mouse: true })
  act('down', ...at(5, 5), { mouse: true })
  input.toolChanged()
  act('up', ...at(9, 5), { mouse: true })
  act('down', ...at(5, 5))
  act('cancel', ...at(9, 5))
  expect(told).toEqual([])
})

// A finger has 10 pixels of slack. At 9 it is still a tap, reported where it was released; at 11
// the map catches up on the whole way, slack included.
test.each([
  [9, [[109, 100]], 0],
  [11, [], -11],
])('a finger that moves %i pixels taps or moves the map', (far, taps, moved) => {
  const { act, told, cam } = map({ k: 'query' })
  act('down', 100, 100)
  act('move', 100 + far, 100)
  act('up', 100 + far, 100)
  expect(told).toEqual(taps)
  expect((cam.cx - cam.cy) * 32).toBeCloseTo(moved)
})

test('the right button moves the map with any tool', () => {
  const { act, told, cam } = map({ k: 'road' })
  act('down', 100, 100, { mouse: true, button: 2 })
  // One tile's height straight down the screen is one step along both axes, so `cx` and `cy` each
  // fall by 1.
  act('move', 100, 132, { mouse: true })
  act('up', 100, 132, { mouse: true, button: 2 })
  expect([told, cam.cx, cam.cy]).toEqual([[], -1, -1])
})

test('the mouse wheel and the keys change the zoom step by step', () => {
  const { canvas, cam, input } = map({ k: 'query' })
  const rest = () => {
    // Runs for 385 ms, longer than any zoom here takes.
    for (let now = 1; now < 400; now += 16) input.update(performance.now() + now)
    return Number(cam.zoom.toFixed(3))
  }
  const press = (key: string) => canvas.dispatchEvent(new KeyboardEvent('keydown', { key }))
  press('+')
  // The second press comes before the first zoom has moved, and still the zoom ends at 2.
  press('+')
  expect(rest()).toBe(2)
  press('-')
  expect(rest()).toBe(1)
  const turn = new WheelEvent('wheel', { deltaY: 100, cancelable: true })
  canvas.dispatchEvent(Object.assign(turn, { clientX: 0, clientY: 0 }))
  expect(rest()).toBe(0.5)
  press('a')
  rest()
  // `cx - cy` grows towards the right of the screen, so a negative value means that the view
  // glided left.
  expect(cam.cx - cam.cy).toBeLessThan(-5)
})
