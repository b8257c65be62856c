/*
 * Checks on sample colours which ones `coated` repaints and which it returns unchanged.
 */
import { expect, test } from 'vitest'
import { coated } from './coats.ts'
import type { Rgb } from './colours.ts'

const COAT = { wall: [178, 208, 232], warm: [150, 178, 214] } as const

/**
 * The autumn tree's green and blue are both below 0.78 * 226, but they differ by 100, more than
 * 0.3 * 226, so it keeps its colour.
 */
const cases: readonly (readonly [what: string, colour: Rgb, changes: boolean])[] = [
  ['a white wall', [236, 232, 220], true],
  ['a red roof', [184, 70, 52], true],
  ['a lawn', [104, 168, 60], false],
  ['a window', [60, 110, 170], false],
  ['a lit window', [250, 226, 130], false],
  ['an autumn tree', [226, 140, 40], false],
  ['an ink line', [34, 30, 40], false],
]
test.each(cases)('a coat of paint changes walls and roofs, and nothing else: %s', (_, colour, changes) => {
  expect(coated(colour, COAT).join() !== colour.join()).toBe(changes)
})
