/*
 * Feeds small hand-made answers to `prepare` and compares the finished level, so that no server or
 * canvas is needed. The cases cover damaged input, the positions of stars, and the groups and
 * colours on a level of the encyclopedia.
 */
import { expect, test } from 'vitest'
import { prepare } from './level.ts'

const node = (id: string, more = {}) => ({ id, label: id, ...more })

test('bad values in a level of the map become harmless, and the rest is shown', () => {
  const level = prepare(
    {
      nodes: [
        null,
        { id: 7, open: 'javascript:alert(1)', img: '/api/../secret', lit: 'dim', via: 1 },
        node('b', { open: 'HTTPS://b.example', img: '/api/content/ab12_0', lit: 3, hue: -30 }),
        node('c', { via: 2, lit: null }),
      ],
      links: [null, [0, 0], [0, 99], ['1', 2], [1, 2, 1, 1], [2, 1, 1, 0], [2, 3, 1, 9]],
      trail: [{ at: 'a' }, { at: 'a', title: 'again' }, { title: 'nowhere' }, { at: 'own' }],
      more: -4,
    },
    'own',
  )
  const [none, seven, b, c] = level.stars
  expect(none).toMatchObject({ id: '0', label: '', lit: 1 })
  expect(seven).toMatchObject({ id: '7', label: '7', open: '', img: '', lit: 0, via: null })
  expect(b).toMatchObject({ open: 'HTTPS://b.example', img: '/api/content/ab12_0', lit: 1, hue: 330 })
  expect(c).toMatchObject({ via: b, lit: 1 })
  // Two of the seven rows survive. The others have no indexes, join a star to itself, point past
  // the last star, give an index as a string, or repeat the pair 1 and 2 in reverse. The unknown
  // kind 9 becomes -1.
  expect(level.links.map(({ a, b, kind }) => [a.id, b.id, kind])).toEqual([
    ['7', 'b', 1],
    ['b', 'c', -1],
  ])
  expect(level.trail).toEqual([
    { at: '', title: 'Sumaris' },
    { at: 'a', title: 'a' },
  ])
  expect(level.more).toBe(0)
})

test('stars near the middle are spread out unless the reader placed them, and a level may be empty', () => {
  const nodes = [node('mid', { center: true }), node('near', { x: 1 }), node('far', { x: 100 })]
  const spread = prepare({ nodes }, '').stars.map(({ x }) => Math.round(x))
  // The radius is 100, so the star at 1 moves to 100 times 0.01 ** 0.45, about 12.6. The centre
  // and the farthest star stay.
  expect(spread).toEqual([0, 13, 100])
  expect(prepare({ nodes, placed: true }, '').stars.map(({ x }) => x)).toEqual([0, 1, 100])
  expect(prepare({ nodes: [] }, '')).toMatchObject({ radius: 1, x: 0, isTop: true, trail: [] })
})

test('on a level of the encyclopedia, the largest groups from other subjects get the first colours', () => {
  const from = (dom: string, n: number) =>
    Array.from({ length: n }, (_, i) => node(`${dom}${i}`, { rel: 'mentioned', dom }))
  const nodes = [node('animal', { center: true }), node('heron'), ...from('Civilization', 2), ...from('Organism', 5)]
  const { sorts } = prepare({ at: 'dravo/animal', title: 'Animal', nodes }, '')
  // Sorts keep the order in which they first appear; only the colours go by size. Organism has 5
  // stars and gets the first hue, 172.
  expect(sorts.map(({ label, n, colour }) => [label, n, colour])).toEqual([
    ['animal', 1, '#efedff'],
    ['Kind of Animal', 1, '#efedff'],
    ['Civilization', 2, 'hsl(36,80%,68%)'],
    ['Organism', 5, 'hsl(172,80%,68%)'],
  ])
})
