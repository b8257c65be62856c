// @vitest-environment happy-dom
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { LIVE_WALLS, type LiveWallId } from '#ui/look/live-walls.ts'
import { createLiveWall, type LiveWallOptions } from './renderer.ts'

/** A pen that writes down what it is told to draw. */
function recordingPen() {
  const told: string[] = []
  const pen = new Proxy({} as Record<string, unknown>, {
    // A property that was set reads back as set, because walls read values such as globalAlpha
    // again. Any other name becomes a method that notes its call and returns something with
    // addColorStop, so gradients work.
    get: (held, name: string) =>
      held[name] ??
      ((...how: unknown[]) => {
        told.push(`${name} ${how.filter((one) => typeof one !== 'object').join()}`)
        return { addColorStop() {} }
      }),
    set(held, name: string, value) {
      held[name] = value
      told.push(`${name}=${value}`)
      return true
    },
  })
  return { pen, told }
}

function show(id: LiveWallId, options: LiveWallOptions = {}) {
  const { pen, told } = recordingPen()
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { getContext: () => pen })
  return { wall: createLiveWall(canvas, id, { seed: 7, ...options }), told, canvas }
}

let hidden = false

beforeEach(() => {
  hidden = false
  // The renderer subtracts performance.now() from the time given to a frame, so both have to run
  // on the same fake clock.
  vi.useFakeTimers({ toFake: ['requestAnimationFrame', 'cancelAnimationFrame', 'performance'] })
  vi.spyOn(document, 'hidden', 'get').mockImplementation(() => hidden)
  // Without the observers, the renderer takes the canvas as on screen and measures it only when
  // size() runs.
  vi.stubGlobal('IntersectionObserver', undefined)
  vi.stubGlobal('ResizeObserver', undefined)
  vi.stubGlobal(
    'Path2D',
    class {
      moveTo() {}
      lineTo() {}
      closePath() {}
      arc() {}
      addPath() {}
    },
  )
  vi.stubGlobal(
    'OffscreenCanvas',
    class {
      /**
       * An offscreen canvas has a pen of its own, whose notes are dropped: `told` holds only what
       * reaches the visible canvas.
       */
      #pen = Object.assign(recordingPen().pen, { canvas: this })
      constructor(
        readonly width: number,
        readonly height: number,
      ) {}
      getContext = () => this.#pen
    },
  )
})

afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

function hidePage(value: boolean) {
  // The flag has to change first, because the listener reads document.hidden during the event.
  hidden = value
  document.dispatchEvent(new Event('visibilitychange'))
}

test.each([
  [0, 30],
  [100, 60],
  [1, 5],
])('%i frames a second wanted: %i drawn', (fps, drawn) => {
  const { wall } = show('stars', { fps })
  vi.advanceTimersByTime(2000)
  // At 30 a second, a frame is due after 31.3 ms. Fake frames come every 16 ms, so one is drawn
  // each 32 ms: about 31 a second, within the tenth allowed here.
  expect(wall.frames() / 2).toBeGreaterThan(drawn * 0.9)
  expect(wall.frames() / 2).toBeLessThan(drawn * 1.1)
})

test('a wallpaper draws nothing while the page is hidden, and then goes on where it was', () => {
  const { wall, told } = show('stars')
  vi.advanceTimersByTime(1000)
  hidePage(true)
  vi.advanceTimersByTime(100)
  const drawn = wall.frames()
  const before = told.filter((line) => line.startsWith('arc')).at(-1)
  vi.advanceTimersByTime(60_000)
  expect(wall.frames()).toBe(drawn)

  hidePage(false)
  vi.advanceTimersByTime(50)
  expect(wall.frames()).toBeGreaterThan(drawn)
  const after = told.filter((line) => line.startsWith('arc')).at(-1)
  // slice(4) cuts off 'arc ', which leaves the x of the last disc drawn.
  const [from, to] = [before, after].map((line) => Number(line?.slice(4).split(',')[0]))
  expect(Math.abs(Number(from) - Number(to))).toBeLessThan(0.001)

  wall.stop()
  const last = wall.frames()
  vi.advanceTimersByTime(1000)
  wall.size()
  wall.burst(0)
  expect(wall.frames()).toBe(last)
})

test('with reduced motion, a wallpaper is only drawn once, and again when its size changes', () => {
  const { wall, canvas } = show('stars', { calm: true })
  vi.advanceTimersByTime(10_000)
  wall.size()
  expect(wall.frames()).toBe(1)
  // Until now the canvas was 2 pixels wide, the least the renderer allows, since happy-dom reports
  // a width of 0.
  vi.spyOn(canvas, 'clientWidth', 'get').mockReturnValue(300)
  wall.size()
  expect(wall.frames()).toBe(2)
})

test.each(LIVE_WALLS.map(({ id }) => id))('%s: the same seed draws the same picture', (id) => {
  const drawn = [1, 2].map(() => {
    const { wall, told } = show(id, { sample: true })
    wall.feed({ events: [[0, 3]], length: 150 })
    return told
  })
  expect(drawn[0]).toEqual(drawn[1])
  expect(drawn[0]?.join()).not.toContain('NaN')
})

test('a wallpaper whose canvas cannot draw stays empty, and nothing fails', () => {
  const canvas = document.createElement('canvas')
  Object.assign(canvas, { getContext: () => null })
  const wall = createLiveWall(canvas, 'chain')
  wall.burst(3)
  wall.stop()
  expect(wall.frames()).toBe(0)
})

test('the chain wallpaper shows at most 1,500 sparks, but every ring', () => {
  const { wall, told } = show('chain')
  for (let i = 0; i < 20; i++) wall.burst(3)
  told.length = 0
  // Of the frames at 16 and 32 ms, only the second is due. The picture drawn at creation is the
  // other one counted.
  vi.advanceTimersByTime(40)
  expect(wall.frames()).toBe(2)
  // The space keeps out lines such as 'strokeStyle='. No spark has died yet, as each lives at
  // least a second.
  expect(told.filter((line) => line.startsWith('stroke '))).toHaveLength(1500 + 20)
})
