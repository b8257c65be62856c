import { expect, test } from 'vitest'
import { fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'
import { sizeSvgDataUrl } from '../pictures/svg-size.ts'
import { layChips } from './chips.ts'
import { backSize } from './draw-back.ts'
import { fitTextToWidth } from './steps.ts'

const traits = (count: number) => Array.from({ length: count }, (_, number) => ({ name: 'a', value: String(number) }))
/** Lays out `count` traits, of which four fill a row. `badge` is the width of the badge's text. */
const lay = (count: number, hasCaption: boolean, badge: number) =>
  layChips(traits(count), hasCaption, { trait: () => 78, badge: () => badge })

test('a card shows two rows of traits under a caption, else three, and a badge counts the others', () => {
  expect(lay(8, true, 0)).toMatchObject({ chips: { length: 8 }, badge: null })
  expect(lay(12, false, 0)).toMatchObject({ chips: { length: 12 }, badge: null })
  // Eight chips fit, but a badge after the eighth would end at 460 + 18 = 478, past the edge at
  // 476. One chip gives way, which leaves five uncounted.
  expect(lay(12, true, 0).badge?.text).toBe('+5')
  const { chips, badge } = lay(20, false, 80)
  expect([chips.length, badge]).toEqual([11, { x: 351, y: 628, width: 98, text: '+9' }])
})

test('a trait is never wider than the card', () => {
  const { chips } = layChips(traits(1), true, { trait: () => 900, badge: () => 0 })
  // The width is capped at 476 − 24 = 452.
  expect(chips[0]).toMatchObject({ x: 24, width: 452 })
})

test('traits as wide as the card leave room for the badge', () => {
  const { chips, badge } = layChips(traits(4), true, { trait: () => 900, badge: () => 12 })
  // At full width no chip leaves room for the badge, so the layout runs again with 452 − 5 − 18 −
  // 12 = 417. The badge then ends exactly at 476.
  expect(chips).toMatchObject([{ width: 417 }, { width: 417 }])
  expect(badge).toEqual({ x: 446, y: 613, width: 30, text: '+2' })
})

test('a name that is too long ends in "…", after at least one letter', () => {
  const pen = { measureText: (text: string) => ({ width: text.length }) as TextMetrics }
  // Each character counts as one unit. The last case exceeds its limit of 1, because one letter is
  // kept whatever the width.
  expect([8, 5, 1].map((most) => fitTextToWidth(pen, 'Tide Owl', most))).toEqual(['Tide Owl', 'Tide…', 'T…'])
})

test('the back of a card has the shape of its front', () => {
  expect(
    [
      [3.5, 2.1],
      [2.5, 3.5],
      [2.1, 3.5],
    ].map(([width = 0, height = 0]) => backSize({ width, height })),
  ).toEqual([
    { width: 1167, height: 700 },
    { width: 500, height: 700 },
    { width: 500, height: 833 },
  ])
})

/**
 * The declaration in front makes sure that the tag is found even when it doesn't open the
 * document.
 */
const svg = (tag: string) => `data:image/svg+xml;base64,${toBase64(utf8(`<?xml?>${tag}<path/></svg>`))}`
test.each([
  ['<svg viewBox="0 0 24 24">', '<svg width="1200" height="1200" viewBox="0 0 24 24">'],
  [`<SVG viewbox='0,0,2000 1000'>`, `<SVG width="2000" height="1000" viewbox='0,0,2000 1000'>`],
  ['<svg width="100%" viewBox="0 0 24 24">', '<svg width="1200" height="1200" viewBox="0 0 24 24">'],
  ['<svg width="9" height="9" viewBox="0 0 24 24">', null],
  ['<svg viewBox="0 0 0 24">', null],
])('an SVG picture gets a size if it has none: %s', (tag, sized) => {
  const answer = sizeSvgDataUrl(svg(tag))
  // Null in the table means that the picture must come back unchanged.
  expect(fromUtf8(fromBase64(answer.split(',')[1] ?? ''))).toBe(`<?xml?>${sized ?? tag}<path/></svg>`)
})
