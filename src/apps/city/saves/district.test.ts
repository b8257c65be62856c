/*
 * Checks that plot numbers are found among other words and normalized, or refused.
 */
import { expect, test } from 'vitest'
import { plotNumberIn } from './district.ts'

test.each([
  ['630000.0, a halving', '630000.0'],
  ['Visit 0170.01.', '170.1'],
  ['1.2.3', null],
  ['a halving', null],
])('the plot in "%s" is %s', (typed, plot) => expect(plotNumberIn(typed)).toBe(plot))
