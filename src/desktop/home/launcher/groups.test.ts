import { expect, test } from 'vitest'
import { meantBy } from './groups.ts'

const group = (...names: string[]) => ({
  ...{ id: names.join(), name: '', about: '' },
  items: names.map((name) => ({ id: name, name, glyph: '', note: '', group: 'app' as const })),
})

test.each([
  ['velmora', 'Velmora'],
  ['velmora d', 'Velmora Downhill'],
  ['land', 'Velmora Maze'],
])('Enter after "%s" opens %s', (query, name) => {
  expect(meantBy(query, [group('Velmora Maze', 'Velmora Downhill'), group('Velmora')])?.name).toBe(name)
})
