// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { DEFAULT_LOOK } from '#ui/look/look.ts'
import { BUILT_IN_LOOKS, forgetLook, loadSavedLooks, sameLookParts, saveCurrentLook, wearLook } from './saved-looks.ts'

// The looks are kept in localStorage, so without this a test would start with those saved by the
// one before.
beforeEach(() => localStorage.clear())

test('the last six saved looks are kept, and a new one gets the first free name', () => {
  // The times make the ids predictable, from `mine1` to `mine7`. The seventh save pushes out the
  // first look.
  for (let time = 1; time <= 7; time++) saveCurrentLook(DEFAULT_LOOK, time)
  expect(loadSavedLooks().map(({ name }) => name)).toEqual([2, 3, 4, 5, 6, 7].map((count) => `Mine ${count}`))
  forgetLook('mine3')
  // Both 1 and 3 are free now, and the lowest number wins.
  expect(saveCurrentLook(DEFAULT_LOOK, 8).at(-1)?.name).toBe('Mine 1')
})

test('a broken saved look is skipped, and one without a name is called "Mine"', () => {
  const [built] = BUILT_IN_LOOKS
  // The first entry is no object, the second lacks its parts, and the third has a name of control
  // characters only.
  const stored = [null, { id: 'a', name: 'no parts' }, { id: 'b', name: '\u0001\u0002', parts: built?.parts }]
  localStorage.setItem('quenrix.looks.v1', JSON.stringify(stored))
  expect(loadSavedLooks()).toMatchObject([{ id: 'b', name: 'Mine' }])
})

test('a saved look changes the settings that it contains, and nothing else', () => {
  const [, night] = BUILT_IN_LOOKS
  if (!night) throw new Error('no looks')
  const worn = wearLook({ ...DEFAULT_LOOK, sounds: true }, night.parts)
  expect(worn).toMatchObject({ sounds: true, theme: 'midnight', things: ['clock', 'price'] })
  // The things are in reverse order here, which must not matter.
  expect(sameLookParts({ ...worn, things: ['price', 'clock'] }, night.parts)).toBe(true)
})
