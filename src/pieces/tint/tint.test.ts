/*
 * Checks the choice of a tint, the two ways to recolour pixels, and the conversion to HSL and
 * back.
 */
import { expect, test } from 'vitest'
import { EGG_MARKET_COLLECTION, eggTintOf } from './egg.ts'
import { glowRecolour, hslToRgb, hueTint, rgbToHsl } from './recolour.ts'

const colour = (value: string) => [{ name: 'Colour', value }]
// Colours match despite capitals and spaces, but the name of the collection has to be exactly
// "Egg". A colour that is not in the map gives null.
test.each([
  [{ collectionName: 'Egg', attributes: colour('Pink ') }, [216, 21, 255]],
  [{ marketCollection: EGG_MARKET_COLLECTION, attributes: colour('blue') }, [0, 230, 255]],
  [{ seriesName: 'Egg', attributes: colour('green') }, null],
  [{ collectionName: 'Eggs', attributes: colour('pink') }, null],
])('the tint of %o', (piece, tint) => expect(eggTintOf(piece)).toEqual(tint))

test('green takes the hue of the tint; grey, red and clear pixels stay', () => {
  // Three pixels: a grey, a red, and a green with an alpha of 0.
  const others = [90, 90, 90, 255, 200, 30, 30, 255, 0, 255, 0, 0]
  const pixels = Uint8ClampedArray.of(0, 255, 0, 255, ...others)
  hueTint(pixels, [0, 230, 255])
  expect([...pixels]).toEqual([0, 230, 255, 255, ...others])
  glowRecolour(pixels, [216, 21, 255])
  // Unlike `hueTint`, this also colours grey. Its brightness is 90 / 255, so 216 becomes 76.2, 21
  // becomes 7.4 and 255 becomes 90, which the array rounds.
  expect([...pixels.subarray(4, 8)]).toEqual([76, 7, 90, 255])
})

test.each([[[12, 200, 99]], [[255, 0, 1]], [[3, 4, 250]]])('%o stays the same through HSL', ([r = 0, g = 0, b = 0]) => {
  expect(hslToRgb(...rgbToHsl(r, g, b)).map(Math.round)).toEqual([r, g, b])
})
