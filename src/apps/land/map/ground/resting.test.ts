// @vitest-environment happy-dom
import { expect, test, vi } from 'vitest'
import { type District, DistrictShape } from '#games/land/district.ts'
import { newFacts } from '../../data/facts.ts'
import { Ground } from './ground.ts'

test('the map finishes drawing even on a phone that paints only one row of districts in a frame', () => {
  // Painted tiles are only wrapped in an ImageData here, so an empty class is enough.
  vi.stubGlobal('ImageData', class {})
  const facts = { ...newFacts({ land: true, skarn: false, world: false, ski: false }, 'grid'), batches: 1, tip: 8 }
  facts.store.put(
    Array.from({ length: 9 }, (_, height) => DistrictShape({ height, parcels: 5, biome: 'taiga' }) as District),
  )
  // Each reading of the clock is 100 ms after the last, so painting seems slow however fast the
  // test runs.
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 100))
  const ground = new Ground(document.createElement('div'))
  const camera = { cell: 20, cx: 0.5, cy: 0.5, sector: 1 }
  const frame = { camera, size: { width: 400, height: 400 }, ratio: 1, facts, above: false, isMoving: false }
  let frames = 0
  // A null `nextIn` means that nothing is left to draw. The cap makes endless redrawing fail the
  // test instead of hanging it.
  while (ground.draw(frame).nextIn !== null && frames < 2_000) frames++
  expect(frames).toBeLessThan(2_000)
  expect(ground.draw(frame)).toEqual({ batches: 1, nextIn: null })
})
