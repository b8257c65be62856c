// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { loadThingPlaces, placeThings, thingFraction } from './thing-places.ts'

const BOARD = { width: 1200, height: 750 }
const placesOf = (...asked: Parameters<typeof placeThings>) => Object.fromEntries(placeThings(...asked))

beforeEach(() => localStorage.clear())

test.each([
  ['two of the second column', ['clock', 'price'], {}, BOARD, { clock: { x: 670, y: 40 }, price: { x: 670, y: 150 } }],
  [
    'the first column, its coin in the middle',
    ['coin', 'playing', 'balance'],
    {},
    BOARD,
    { coin: { x: 964, y: 40 }, playing: { x: 934, y: 244 }, balance: { x: 934, y: 374 } },
  ],
  [
    'one dragged to the corner keeps its room in the column',
    ['clock', 'price'],
    { clock: [1, 1] },
    BOARD,
    { clock: { x: 950, y: 614 }, price: { x: 670, y: 150 } },
  ],
  ['a board narrower than the thing', ['clock'], {}, { width: 200, height: 100 }, { clock: { x: 0, y: 0 } }],
] as const)('where widgets lie on the desktop: %s', (_, things, places, board, expected) =>
  expect(placesOf(things, places, board)).toEqual(expected),
)

test('the stored places of widgets are only used if they make sense, and are moved inside the desktop', () => {
  localStorage.setItem('quenrix.things.v1', '{"clock":[1.5,-2],"nothing":[0.1,0.1],"price":[0.2],"coin":["1",2]}')
  expect(loadThingPlaces()).toEqual({ clock: [1, 0] })
  localStorage.setItem('quenrix.things.v1', '{')
  expect(loadThingPlaces()).toEqual({})
  expect(thingFraction({ x: 100, y: 800 }, BOARD)).toEqual([0.0833, 1])
})
