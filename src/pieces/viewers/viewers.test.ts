import { expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { DEFAULT_CARD_SIZE, fetchCardSize, sniffCardSize } from './card-size.ts'
import { cornerPieces } from './corner-pieces.ts'
import { loadModelViewer } from './load-model-viewer.ts'
import { dragged, FIRST_POSE, moveOn, turnedOver } from './pose.ts'

test.each([
  ['<style>.a{width:300px;height:420px} .b{width:600px;height:840px;border-radius:12px}</style>', [600, 840, 12]],
  ['<style>.a{width:2401px;height:420px}</style>', null],
  ['<style>.a{max-width:500px;height:420px}</style>', null],
  ['<style>@media x{.a{ WIDTH : 300px;height:420px}}</style>', [300, 420, 0]],
  [`<div class="x" style='width:300px; height:300px'></div><canvas width=300 height="300px"></canvas>`, [300, 300, 0]],
  ['<canvas width="512" height="512"></canvas>', [512, 512, 0]],
  ['<svg width="512"></svg>', null],
])('the size of a card is read from its page: %s', (page, size) => {
  const [w, h, r] = size ?? []
  expect(sniffCardSize(page)).toEqual(size && { w, h, r, fixed: true })
})

test('a page that was made to be slow to read does not stall the app', () => {
  const started = performance.now()
  for (const bait of ['<svg ', '{', ' style="', ' style=', ' width= '])
    sniffCardSize(bait.repeat(400_000 / bait.length))
  expect(performance.now() - started).toBeLessThan(5_000)
})

test('a page that cannot be read gets the usual size, and is only asked for once', async () => {
  const ask = vi.fn(async () => new Response('', { status: 404 }))
  const end = useRequest(ask)
  expect([await fetchCardSize('https://a.example/'), await fetchCardSize('https://a.example/')]).toEqual([
    DEFAULT_CARD_SIZE,
    DEFAULT_CARD_SIZE,
  ])
  expect(ask).toHaveBeenCalledTimes(1)
  end()
})

test('a card follows the finger, coasts, and comes to rest at its nearer face', () => {
  const swung = dragged(FIRST_POSE, [100, -500], 1000, 16)
  expect([swung.yaw, swung.pitch]).toEqual([34, 38])
  expect(moveOn(swung, 1016, 16).yaw).toBe(84)
  let pose = { ...swung, yaw: 200, yawSpeed: 0, pitchSpeed: 0 }
  expect(moveOn(pose, 2400, 16)).toBe(pose)
  for (let t = 2416; t < 20_000; t += 16) pose = moveOn(pose, t, 16)
  expect(Math.abs(pose.yaw - 180)).toBeLessThan(10)
  expect([10, 100].map((yaw) => turnedOver({ ...FIRST_POSE, yaw }, 0).yaw)).toEqual([180, 360])
})

test('round corners are closed by strips, the lightest at the top left', () => {
  expect([1.4, 2, 8, 20].map((radius) => cornerPieces(300, 420, radius, 7).length)).toEqual([0, 12, 20, 28])
  const [, first] = cornerPieces(300, 420, 2, 7)
  expect(first).toMatchObject({ height: 7, colour: 'hsl(43, 82%, 62.0%)', turn: -0.7854 })
})

test('a 3D viewer that did not load is fetched again at the next try, and lets go of closed models', async () => {
  let isDown = true
  const ModelViewerElement = { modelCacheSize: 5 }
  vi.doMock('@google/model-viewer', () => {
    if (isDown) throw new Error('No connection.')
    return { ModelViewerElement }
  })
  await expect(loadModelViewer()).rejects.toThrow()
  isDown = false
  await loadModelViewer()
  expect(ModelViewerElement.modelCacheSize).toBe(0)
  vi.doUnmock('@google/model-viewer')
})
