// @vitest-environment happy-dom
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { prepare } from './sumaris/level.ts'

/** Each function starts a map's gestures, and returns the map's canvas and the object that says where the map is. */
const MAPS = {
  async sumaris() {
    const { camera, screen, view, wholeOf } = await import('./sumaris/view.ts')
    // The size is set by hand, as happy-dom lays nothing out.
    Object.assign(screen, { W: 400, H: 800, F: 460 })
    view.level = prepare({ nodes: [{ id: 'a' }, { id: 'b' }] }, '')
    Object.assign(camera, wholeOf(view.level))
    // Imported here and not at the top, so that it loads after the test has filled document.body.
    const { startTouch } = await import('./sumaris/touch.ts')
    startTouch(() => {})
    return { canvas: (await import('./sumaris/page.ts')).page.canvas, place: camera }
  },
  async orbelle() {
    const { startTouch } = await import('./orbelle/touch.ts')
    startTouch()
    return { canvas: (await import('./orbelle/page.ts')).page.canvas, place: (await import('./orbelle/view.ts')).look }
  },
}

test.each(['sumaris', 'orbelle'] as const)('%s stays where it is when one of three fingers lifts', async (name) => {
  const html = await readFile(join(import.meta.dirname, name, `${name}.html`), 'utf8')
  document.body.innerHTML = html.replace(/<script.*?<\/script>/gs, '')
  const { canvas, place } = await MAPS[name]()
  // Dispatched events have no real pointer behind them that could be captured.
  canvas.setPointerCapture = () => {}
  const finger = (type: string, pointerId: number, clientX: number) =>
    canvas.dispatchEvent(new PointerEvent(type, { pointerId, clientX, clientY: 300, pointerType: 'touch' }))
  // The index serves as pointerId: finger 0 is at 100, 1 at 150 and 2 at 250.
  for (const [id, x] of [100, 150, 250].entries()) finger('pointerdown', id, x)
  // A copy, because the gestures change this object in place.
  const before = { ...place }
  finger('pointerup', 0, 100)
  // Finger 2 reports the place where it already was, so any change now would be a jump caused by
  // the lifted finger.
  finger('pointermove', 2, 250)
  expect(place).toEqual(before)
  // Ten pixels of real movement must count, which shows that the gestures still run.
  finger('pointermove', 2, 260)
  expect(place).not.toEqual(before)
})
