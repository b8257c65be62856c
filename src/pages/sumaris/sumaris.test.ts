// @vitest-environment happy-dom
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { beforeAll, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { prepare } from './level.ts'

beforeAll(async () => {
  const html = await readFile(join(import.meta.dirname, 'sumaris.html'), 'utf8')
  document.body.innerHTML = html.replace(/<script.*?<\/script>/gs, '')
})

test('spreading two fingers over a cluster enters it, and the next level does not jump under them', async () => {
  const { camera, lookFrom, project, screen, step, view, wholeOf } = await import('./view.ts')
  const { fallIn, startTouch } = await import('./touch.ts')
  const { canvas } = (await import('./page.ts')).page
  useRequest(() => new Promise(() => {}))
  Object.assign(screen, { W: 400, H: 800, F: 460, cx: 200, cy: 400 })
  const level = prepare({ nodes: [{ kind: 'cluster', at: 'posts' }, { x: 90 }, { x: -90 }] }, '')
  view.level = level
  lookFrom(wholeOf(level))
  startTouch(() => {})
  canvas.setPointerCapture = () => {}
  const finger = (type: string, pointerId: number, clientX: number) =>
    canvas.dispatchEvent(new PointerEvent(type, { pointerId, clientX, clientY: 400, pointerType: 'touch' }))
  const frame = () => {
    const nothing = () => {}
    step(0.016, nothing, nothing)
    project(level)
    fallIn()
  }

  frame()
  finger('pointerdown', 1, 190)
  finger('pointerdown', 2, 210)
  for (let x = 210; x < 390 && !view.isTravelling; x += 5) {
    finger('pointermove', 2, x)
    finger('pointermove', 1, 400 - x)
    frame()
  }
  expect(view.focus?.at).toBe('posts')

  finger('pointermove', 1, 5)
  finger('pointermove', 2, 395)
  view.isTravelling = false
  const { distance } = camera
  finger('pointermove', 2, 395)
  expect(camera.distance).toBe(distance)
})

test('the map asks again for the way to the apps if the reader did not answer', async () => {
  vi.useFakeTimers()
  let asked = 0
  useRequest(async (url) => {
    if (!url.includes('/api/sumaris')) return Response.json({ records: [] })
    if (++asked === 1) throw new Error('offline')
    return Response.json({ trail: [{ at: 'apps' }] })
  })
  const { startLive } = await import('./live.ts')
  startLive()
  await vi.advanceTimersByTimeAsync(2000)
  expect(asked).toBe(1)
  await vi.advanceTimersByTimeAsync(30_000)
  expect(asked).toBe(2)
})
