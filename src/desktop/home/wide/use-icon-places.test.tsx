/*
 * Runs the hook with eight icons in cells of 96 and changes only the height. One icon is placed by
 * hand first, so that the test can tell the user's places from the desktop's.
 */
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import type { AppEntry } from '#apps/app.ts'
import { useIconPlaces } from './use-icon-places.ts'

const icons = Array.from({ length: 8 }, (_, at): AppEntry => {
  const id = `app${at}`
  return { id, name: id, glyph: '', note: '', group: 'app' }
})

test('on a lower desktop the icons move, and later back, but those that the user placed stay where they are', () => {
  const { result, rerender } = renderHook(({ height }) => useIconPlaces(icons, 96, height), {
    initialProps: { height: 881 },
  })
  // At a height of 766 the lowest allowed top is 766 - 96 = 670. This icon is at 700, so it would
  // have to move if the desktop had placed it.
  const own = { x: 400, y: 700 }
  act(() => result.current.settle({ app0: own }))
  const before = result.current.places
  rerender({ height: 766 })
  const { app0, ...others } = result.current.places
  expect(app0).toEqual(own)
  // Seven different places for seven icons: no two share one.
  expect(new Set(Object.values(others).map(({ x, y }) => `${x} ${y}`)).size).toBe(7)
  expect(Math.max(...Object.values(others).map(({ y }) => y))).toBeLessThanOrEqual(766 - 96)
  rerender({ height: 881 })
  // Back at the old height, the icons get the same places as before, not just valid ones.
  expect(result.current.places).toEqual(before)
})
