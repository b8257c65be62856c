import { Texture } from 'three'
import { expect, test } from 'vitest'
import { ExhibitRing } from '../exhibits/ring.ts'
import type { HangingSpot } from './chunk.ts'
import { Hanging } from './hanging.ts'
import type { ExhibitPictures } from './pictures.ts'

test('a reported work is taken down, even if it is the only one', async () => {
  const texture = { map: new Texture(), aspect: 1 }
  const pictures = { textureOf: async () => texture, trim() {} } as unknown as ExhibitPictures
  const spot = { key: 'a', frame: { key: 1 }, point: { x: 0, y: 1.6, z: 2, nx: 0, nz: -1 } } as HangingSpot
  const hanging = new Hanging(pictures)
  const look = async (ids: string[], reported: string[]) => {
    hanging.show(new ExhibitRing(ids.map((id) => ({ id, kind: 'picture' as const }))), new Set(reported))
    hanging.step(() => [spot], 0, 0, 0)
    await null
    return hanging.group.children.length
  }
  expect(await look(['one'], [])).toBe(1)
  expect(await look([], ['one'])).toBe(0)
})
