/*
 * Pins down the edge cases of the chart's helpers with fixed numbers.
 */
import { expect, test } from 'vitest'
import { curvePath, hourAgoLabel, isUp, plotPoints } from './price-texts.ts'

// Equal prices have a range of 0, which `plotPoints` replaces with 1, so y = 12 + 1 * 96 = 108.
test('a flat price line lies at the bottom of its drawing, and a rising one ends at the top', () => {
  expect(plotPoints([5, 5, 5]).map(([, y]) => y)).toEqual([108, 108, 108])
  expect(plotPoints([1, 2]).at(-1)).toEqual([600, 12])
  expect(
    curvePath([
      [0, 0],
      [300, 60],
      [600, 0],
    ]),
  ).toBe('M0.0 0.0C50.0 10.0 200.0 60.0 300.0 60.0C400.0 60.0 550.0 10.0 600.0 0.0')
})

// A known change outweighs the line, and one price alone decides nothing.
test.each([
  [0, null, true],
  [-0.1, [1, 2], false],
  [null, [2, 1], false],
  [null, [1], null],
])('the price went up after a change of %s with the line %j: %s', (change24h, line, up) =>
  expect(isUp({ change24h, line })).toBe(up),
)

test('the last point of the price line is called "now"', () => expect(hourAgoLabel(23, 24)).toBe('now'))
