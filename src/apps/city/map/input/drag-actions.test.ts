/*
 * Checks how a drag turns into actions, and how a power line is cut around a building. Each row of
 * the table goes through `dragActions` with the real building sizes, and the resulting actions are
 * reduced to bare coordinates so that a row only has to list numbers. The other test puts a clinic
 * in an open city and cuts lines that run across it in both directions.
 */
import { expect, test } from 'vitest'
import { openCity, stand } from '../../sim/samples.testing.ts'
import { sizeOf } from '../sprites/buildings.ts'
import { type CityTool, dragActions, splitWireActions } from './drag-actions.ts'

/**
 * A row holds the tool, the pressed and the last tile as x0, y0, x1, y1, and the expected
 * coordinates, or null for no actions. The clinic dropped on 63, 63 is two tiles wide, so it moves
 * back to 62, 62 to stay on the map.
 */
const drags: [CityTool, [number, number, number, number], unknown[][] | null][] = [
  [{ k: 'query' }, [1, 1, 2, 2], null],
  [
    { k: 'road' },
    [10, 10, 14, 12],
    [
      [10, 10, 14, 10],
      [14, 10, 14, 12],
    ],
  ],
  [
    { k: 'road' },
    [10, 10, 12, 14],
    [
      [10, 10, 10, 14],
      [10, 14, 12, 14],
    ],
  ],
  [{ k: 'wire' }, [5, 9, 5, 2], [[5, 9, 5, 2]]],
  [{ k: 'zone', z: 3 }, [5, 9, -4, 70], [[0, 9, 5, 63]]],
  [{ k: 'build', kind: 'clinic' }, [0, 0, 63, 63], [[62, 62]]],
  [{ k: 'build', kind: 'hospital' }, [0, 0, 5, 5], [[4, 4]]],
  [{ k: 'build', kind: 'zoo' }, [0, 0, 5, 5], [[4, 4]]],
]
test.each(drags)('%j dragged over %j makes %j', (tool, [x0, y0, x1, y1], made) => {
  const actions = dragActions(tool, { x: x0, y: y0 }, { x: x1, y: y1 }, sizeOf)
  const places = actions?.map((action) =>
    action.k === 'build' ? [action.x, action.y] : 'x0' in action ? [action.x0, action.y0, action.x1, action.y1] : [],
  )
  expect(places ?? null).toEqual(made)
})

test('a power line that is dragged across a building is built on both sides of it', () => {
  const city = openCity()
  stand(city, 'clinic', 5, 5)
  const line = (x0: number, x1: number) => ({ k: 'wire', x0, y0: 5, x1, y1: 5 }) as const
  expect(splitWireActions(city, [line(3, 9)])).toEqual([line(3, 4), line(7, 9)])
  expect(splitWireActions(city, [line(9, 3)])).toEqual([line(9, 7), line(4, 3)])
  // Both tiles lie under the clinic, so nothing is left to cut and the whole line comes back.
  expect(splitWireActions(city, [line(5, 6)])).toEqual([line(5, 6)])
})
