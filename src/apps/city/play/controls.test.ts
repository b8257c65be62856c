/*
 * Checks how presses change the controls, as plain records without a screen. Each test starts from
 * EMPTY_HANDS and feeds the result of one function to the next.
 */
import { expect, test } from 'vitest'
import { EMPTY_HANDS, lookAt, openPanel, pressCategory, stepBack, takeTool, togglePanel } from './controls.ts'

/**
 * Covers the tiles from x 10 to 11 and from y 20 to 21.
 */
const tower = { id: 7, x: 10, y: 20, w: 2, h: 2 } as NonNullable<Parameters<typeof lookAt>[1]['building']>

test('choosing a tool closes the open panel on a phone, but not on a wide screen', () => {
  const looking = lookAt(EMPTY_HANDS, { x: 10, y: 20, building: tower })
  expect(pressCategory(looking, 'doze', true)).toMatchObject({ tool: { k: 'doze' }, panel: null, selected: null })
  expect(pressCategory(looking, 'doze', false)).toMatchObject({ tool: { k: 'doze' }, panel: 'query', selected: 7 })
  expect(pressCategory(looking, 'zones', true)).toMatchObject({ tray: 'zones', panel: null })
})

test('a tap on a tower shows the tower, not the street behind it', () => {
  // The tap at 8, 18 lies outside the tower, so each coordinate moves to the nearest one within:
  // max(10, min(11, 8)) is 10, and max(20, min(21, 18)) is 20.
  expect(lookAt(EMPTY_HANDS, { x: 8, y: 18, building: tower }).tile).toEqual({ x: 10, y: 20 })
  expect(lookAt(EMPTY_HANDS, { x: 8, y: 18 })).toMatchObject({ tile: { x: 8, y: 18 }, selected: null })
})

test('a second press closes a panel, and Escape goes back one step at a time', () => {
  const open = togglePanel(EMPTY_HANDS, 'budget')
  expect(togglePanel(open, 'budget').panel).toBeNull()
  let now = {
    ...openPanel(takeTool(EMPTY_HANDS, { k: 'road' }, false), 'maps'),
    tray: 'zones' as const,
    overlay: 'power' as const,
  }
  // Four things are open or in hand, so four steps undo them: tray, panel, tool, overlay.
  const steps = [1, 2, 3, 4].map(() => {
    now = stepBack(now) as typeof now
    return [now.tray, now.panel, now.tool.k, now.overlay]
  })
  expect(steps).toEqual([
    [null, 'maps', 'road', 'power'],
    [null, null, 'road', 'power'],
    [null, null, 'query', 'power'],
    [null, null, 'query', null],
  ])
})
