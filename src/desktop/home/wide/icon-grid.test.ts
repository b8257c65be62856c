import { expect, test } from 'vitest'
import { gridSlot, placeNewIcons, snapped } from './icon-grid.ts'

test.each([
  ['app', 7, 600, { x: 104, y: 222 }],
  ['site', 7, 600, { x: 336, y: 222 }],
  ['app', 7, 766, { x: 104, y: 30 }],
  ['app', 3, 10, { x: 104, y: 30 }],
] as const)('the place of the %s icon %i on a desktop %i pixels high', (group, index, height, place) =>
  expect(gridSlot(group, index, 96, height)).toEqual(place),
)

test('new icons are not placed on top of others', () => {
  const icons = [
    { id: 'old', group: 'app' },
    { id: 'new', group: 'app' },
    { id: 'site', group: 'site' },
  ] as const
  const places = { old: { x: 30, y: 140 } }
  const cell = 96
  expect(placeNewIcons(icons, places, cell, 600, true)).toEqual({ new: { x: 8, y: 30 }, site: { x: 240, y: 30 } })
  expect(placeNewIcons(icons, { old: { x: 8, y: 30 } }, cell, 600, false)).toMatchObject({ new: { x: 8, y: 126 } })
})

test('a dragged icon snaps to a grid of eight pixels', () => expect(snapped({ x: 21, y: 3 })).toEqual({ x: 24, y: 0 }))
