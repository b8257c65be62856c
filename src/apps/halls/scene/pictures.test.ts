// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import type { HallsItem } from '../exhibits/exhibit.ts'
import { ExhibitPictures, sideFor } from './pictures.ts'

// The values sit just on either side of the two limits in `sideFor`, 45 MB and 85 MB. A touch
// device starts at 512, so only the upper limit changes its result.
test('the fuller the graphics card, the smaller the next picture', () => {
  const megabytes = [0, 44, 46, 84, 86]
  expect(megabytes.map((used) => sideFor(used * 1e6, false))).toEqual([1024, 1024, 512, 512, 256])
  expect(megabytes.map((used) => sideFor(used * 1e6, true))).toEqual([512, 512, 512, 512, 256])
})

test('pictures that hang nowhere are removed from memory, the oldest first', async () => {
  const works = new ExhibitPictures({ picture: async (address) => address }, true)
  const freed: string[] = []
  for (let at = 0; at < 60; at++) {
    const card: HallsItem = { id: `${at}`, kind: 'post', text: 'Words' }
    const texture = await works.textureOf(card)
    texture?.map.addEventListener('dispose', () => freed.push(card.id))
  }
  // Sixty cards are below the limit on their number, so only memory counts: 23 cards take 44 MB
  // and may stay, 24 would take 46 MB. Card 0 hangs and is skipped, so 1 to 37 go.
  works.trim((id) => id === '0')
  // `free` disposes of a texture in a `then` callback, so the events only arrive after this wait.
  await Promise.resolve()
  // Each text card takes 1.9 MB, and trimming stops at 45 MB.
  expect([freed.length, freed[0], freed.at(-1)]).toEqual([37, '1', '37'])
  works.trim(() => true)
  works.dispose()
  await Promise.resolve()
  expect(freed.length).toBe(60)
})
