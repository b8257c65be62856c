/*
 * Replaces the global `Image` with one whose `decode` fails while `isOffline` is true, then
 * follows one material from its plain picture to the loaded one.
 */
import type { MeshLambertMaterial } from 'three'
import { afterEach, expect, test, vi } from 'vitest'
import { Surfaces } from './surfaces.ts'

afterEach(() => void vi.unstubAllGlobals())

test('a surface whose picture failed to load gets it when the surface is needed again', async () => {
  let isOffline = true
  const asked: string[] = []
  class Picture {
    src = ''
    async decode() {
      asked.push(this.src)
      if (isOffline) throw new Error('offline')
    }
  }
  vi.stubGlobal('Image', Picture)
  const surfaces = new Surfaces({ anisotropy: 1, bumps: false })
  const wall = surfaces.lit('stone', false, 0) as MeshLambertMaterial
  const plain = wall.map
  await vi.waitFor(() => expect(asked).toHaveLength(1))
  // Lets the rejection reach its handlers, so that the retry is stored before `lit` is called
  // again.
  await new Promise((done) => setTimeout(done))

  isOffline = false
  // The first call uses up the stored retry, so three calls cause one more load.
  for (let i = 0; i < 3; i++) expect(surfaces.lit('stone', false, 0)).toBe(wall)
  await vi.waitFor(() => expect(wall.map).not.toBe(plain), 1_000)
  expect(asked).toHaveLength(2)
  surfaces.end()
})
