/*
 * Checks the font, the line drawing and the mirroring of half pictures without a canvas, by
 * comparing recorded fillRect calls or finished rows of text.
 */
import { expect, test } from 'vitest'
import { drawPixelText, PIXEL_FONT, pixelTextWidth } from './pixel-font.ts'
import { drawPixelLine, fullRows, type PixelPen } from './pixel-sprite.ts'

/** A pen that remembers which pixels it was told to fill. */
const recorder = () => {
  const pixels: string[] = []
  const pen: PixelPen = { fillStyle: '', fillRect: (x, y, w, h) => pixels.push([x, y, w, h].join()) }
  return { pen, pixels }
}

// 26 letters, 10 figures and 13 other signs make 49.
test('the font has 49 signs of fifteen pixels', () => {
  expect(PIXEL_FONT.size).toBe(49)
  for (const pixels of PIXEL_FONT.values()) expect(pixels).toMatch(/^[01]{15}$/)
})

const texts = [
  ['ski', 'SKI'],
  ['é…', '??'],
] as const
// The x of 3.4 also shows that the start is rounded to a whole pixel, here 3.
test.each(texts)('the text %s is drawn as %s', (text, same) => {
  const one = recorder()
  const other = recorder()
  drawPixelText(one.pen, text, 3.4, 2, 'red')
  drawPixelText(other.pen, same, 3, 2, 'red')
  expect(one.pixels).toEqual(other.pixels)
})

// Three signs of 4 × 2 pixels take 24, less a gap of 2, which gives 22. For an empty text the
// drawing returns the bare gap as -2, while pixelTextWidth stops at 0.
test('the width of a text does not include the gap after its last letter', () => {
  expect(drawPixelText(recorder().pen, 'ABC', 0, 0, 'red', 2)).toBe(22)
  expect(drawPixelText(recorder().pen, '', 0, 0, 'red', 2)).toBe(-2)
  expect(pixelTextWidth('ABC', 2)).toBe(22)
  expect(pixelTextWidth('')).toBe(0)
})

const lines = [
  [
    [0, 0, 3, 1],
    ['0,0', '1,0', '2,1', '3,1'],
  ],
  [
    [2, 2, 0, 0],
    ['2,2', '1,1', '0,0'],
  ],
  [[5, 5, 5, 5], ['5,5']],
] as const
test.each(lines)('the line %j has the right pixels', ([x0, y0, x1, y1], expected) => {
  const { pen, pixels } = recorder()
  drawPixelLine(pen, x0, y0, x1, y1, 'red')
  expect(pixels).toEqual(expected.map((pixel) => `${pixel},1,1`))
})

// The whole line would have 1001 pixels.
test('a line ends after 200 pixels', () => {
  const { pen, pixels } = recorder()
  drawPixelLine(pen, 0, 0, 1000, 0, 'red')
  expect(pixels).toHaveLength(200)
})

// The letter b has no darker partner, so it stays the same on the shaded side.
test('half a picture is completed by its darker mirror image', () => {
  expect(fullRows(['.gb'], { half: true, shade: true })).toEqual(['.gbbG.'])
  expect(fullRows(['.gb'], { half: true })).toEqual(['.gbbg.'])
})
