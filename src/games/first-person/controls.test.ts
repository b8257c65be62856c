// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { View3d } from '../world3d/view.ts'
import { type Controls, type ControlsOptions, takeControls } from './controls.ts'
import { hasKeys, keyName, shareKeys } from './keys.ts'
import { walkBy } from './pilot.ts'

/**
 * Fires keyboard and pointer events at small fake worlds and checks what the controls make of
 * them. `openWorld` joins a canvas, key sharing and `takeControls`; a test then calls `key` or
 * `finger` and reads `wish`, `look` or its own callbacks. The last test passes the controls on to
 * `walkBy` to check real steps. Each world leaves its clean-up functions in `ends`, which is
 * emptied after every test, because the controls listen on the shared window and document.
 */
const ends: (() => void)[] = []
beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  for (const end of ends.splice(0)) end()
  vi.useRealTimers()
})

function openWorld(options: ControlsOptions = {}) {
  const root = document.createElement('div')
  const canvas = document.createElement('canvas')
  root.append(canvas)
  document.body.append(root)
  // The finger positions below depend on this size: the walking part is 0.38 of 400, so a finger
  // at x = 100 steers and one at x = 300 does not.
  canvas.getBoundingClientRect = () => new DOMRect(0, 0, 400, 200)
  canvas.setPointerCapture = () => {}
  const headset = { on: false, yaw: 0, sticks: () => ({ ahead: 0, side: 0, turn: 0, run: false }) }
  const rest = shareKeys(root)
  const controls = takeControls({ canvas, headset } as unknown as View3d, () => hasKeys(root), options)
  // The order matters: `ends.pop()` takes the newest world out of the key sharing while its
  // controls go on listening.
  ends.push(controls.stop, rest)
  return { root, canvas, controls, headset }
}

/**
 * The listeners sit on `window`, so the event must bubble. It must also be cancelable, or
 * `preventDefault` would have no effect on the result.
 */
const key = (type: 'keydown' | 'keyup', name: string, target: Element = document.body, more: KeyboardEventInit = {}) =>
  target.dispatchEvent(new KeyboardEvent(type, { key: name, bubbles: true, cancelable: true, ...more }))
function finger(canvas: Element, type: string, x: number, y: number, pointerType = 'touch', pointerId = 1) {
  const at = { clientX: x, clientY: y, pointerType, pointerId, button: 0, bubbles: true }
  canvas.dispatchEvent(new PointerEvent(type, at))
}
const isWalking = (controls: Controls) => controls.wish(0.1).ahead > 0

// A Latin letter counts as typed, even on another physical key. Otherwise the key's position
// decides, so Cyrillic "ц" on KeyW still walks.
test.each([
  [{ key: 'W', code: 'KeyW' }, 'w'],
  [{ key: ' ', code: 'Space' }, 'space'],
  [{ key: 'z', code: 'KeyW' }, 'z'],
  [{ key: 'ц', code: 'KeyW' }, 'w'],
  [{ key: '!', code: 'Digit1' }, '1'],
])('the key %o is "%s"', (press, name) => expect(keyName(press)).toBe(name))

test('the keys steer the world that was pressed last, and the other one when it closes', () => {
  const town = openWorld()
  const maze = openWorld()
  key('keydown', 'w')
  expect([isWalking(town.controls), isWalking(maze.controls)]).toEqual([false, true])
  finger(town.root, 'pointerdown', 5, 5)
  // This press also stops the maze: its controls hear the key, find that they don't own the
  // keyboard, and let go of the "w" they still held.
  key('keydown', 'w')
  expect([isWalking(town.controls), isWalking(maze.controls)]).toEqual([true, false])
  finger(document.body, 'pointerdown', 5, 5)
  key('keydown', 'w')
  expect(isWalking(town.controls)).toBe(false)
  finger(maze.root, 'pointerdown', 5, 5)
  ends.pop()?.()
  key('keydown', 'w')
  expect(isWalking(town.controls)).toBe(true)
})

test('keys do nothing in a text field, in a dialog or at rest, and are released when the window loses the focus', () => {
  const { controls, root } = openWorld()
  const field = document.createElement('input')
  const dialog = document.createElement('dialog')
  const inside = document.createElement('p')
  dialog.append(inside)
  root.append(field, dialog)
  // `inside` is only a child of the dialog, so the check has to consider the elements around the
  // target as well.
  for (const target of [field, inside]) key('keydown', 'w', target)
  expect(isWalking(controls)).toBe(false)
  key('keydown', 'w')
  window.dispatchEvent(new Event('blur'))
  expect(isWalking(controls)).toBe(false)
  key('keydown', 'w')
  // Resting releases the held key, and the press during the rest is ignored, so nothing is left to
  // resume when the rest ends.
  controls.rest(true)
  key('keydown', 'w')
  controls.rest(false)
  expect(isWalking(controls)).toBe(false)
})

test('while a world is paused, the keys do what they do on any page', () => {
  const showBoard = vi.fn()
  let isPaused = true
  const { controls } = openWorld({ keys: { tab: showBoard }, leaves: () => isPaused })
  // `key` returns false if the controls have kept the browser from acting on the key.
  expect([key('keydown', 'Tab'), key('keydown', 'ArrowUp'), isWalking(controls)]).toEqual([true, true, false])
  isPaused = false
  expect([key('keydown', 'Tab'), key('keydown', 'ArrowUp'), isWalking(controls)]).toEqual([false, false, true])
  expect(showBoard).toHaveBeenCalledOnce()
})

test('a finger on the left walks; elsewhere a drag looks around, a tap picks, and a still finger holds the trigger', () => {
  const told: string[] = []
  const { canvas, controls } = openWorld({
    // `push` returns the new length. The first tap makes it 1, so `pick` returns false and `use`
    // follows; the second tap makes it 3 and is picked.
    pick: ({ x, y }, by) => told.push(`${by} ${x} ${y}`) > 1,
    use: () => told.push('use'),
    hold: (on) => told.push(on ? 'hold' : 'let go'),
  })
  finger(canvas, 'pointerdown', 100, 100)
  // The stick's full reach is 60 pixels, so 30 right and 30 up give 0.5 each. Their combined
  // length, about 0.71, is below the 0.96 needed to run.
  finger(canvas, 'pointermove', 130, 70)
  expect(controls.wish(0.1)).toMatchObject({ ahead: 0.5, side: 0.5, run: false })
  // 70 pixels up is more than the full reach and is cut to 1, which is enough to run.
  finger(canvas, 'pointermove', 100, 30)
  expect(controls.wish(0.1)).toMatchObject({ ahead: 1, side: 0, run: true })
  finger(canvas, 'pointerdown', 300, 100, 'touch', 2)
  // Ten pixels turn the view by 10 × 0.0042 = 0.042, and are too many for a tap, which must stay
  // under 8.
  finger(canvas, 'pointermove', 310, 100, 'touch', 2)
  finger(canvas, 'pointerup', 310, 100, 'touch', 2)
  expect(controls.look.yaw).toBeCloseTo(-0.042)
  expect(told).toEqual([])
  for (const id of [3, 4]) {
    finger(canvas, 'pointerdown', 300, 50, 'touch', id)
    finger(canvas, 'pointerup', 300, 50, 'touch', id)
  }
  expect(told.splice(0)).toEqual(['tap 0.5 0.5', 'use', 'tap 0.5 0.5'])
  finger(canvas, 'pointerdown', 300, 50)
  // A hold needs 180 ms and then one more animation frame, so 180 ms alone would not be enough.
  vi.advanceTimersByTime(200)
  finger(canvas, 'pointerup', 300, 50)
  expect(told).toEqual(['hold', 'let go'])
})

test('a player walks where they look, stops at walls, and cannot move while knocked out', () => {
  const { controls, headset } = openWorld()
  const spot = () => ({ position: { set: vi.fn() }, rotation: { y: 0, set: vi.fn() } })
  const view = { rig: spot(), camera: spot(), headset } as unknown as View3d
  // The wall stands at x = 2. A yaw of -π/2 faces it, and one second at speed 4 is ample time to
  // reach it.
  const move = (x: number, z: number, dx: number, dz: number) => ({ x: Math.min(2, x + dx), z: z + dz })
  const player = walkBy(view, controls, { start: { x: 0, z: 0, yaw: -Math.PI / 2 }, speed: 4, move })
  const walk = (isDown = false) => {
    for (let step = 1; step <= 60; step++) player.step(1 / 60, step * 16, isDown)
  }
  // The key is never released, so every later step in this test still has "w" held, including
  // those where the player must not move.
  key('keydown', 'w')
  walk(true)
  expect(player.at.x).toBe(0)
  walk()
  expect(player.at).toMatchObject({ x: 2, z: expect.closeTo(0, 5) })
  expect(player.body.anim).toBe('walk')
  player.put({ x: -1, z: 3, yaw: 0 })
  expect([player.at, controls.look]).toMatchObject([{ x: -1, z: 3 }, { yaw: 0 }])
  headset.on = true
  player.step(1 / 60, 0)
  expect([player.at.z < 3, player.body]).toEqual([true, expect.objectContaining({ anim: 'walk', pace: 0.7 })])
  player.step(1 / 60, 16, true)
  expect(player.body).toMatchObject({ anim: 'stand', pace: 0 })
})
