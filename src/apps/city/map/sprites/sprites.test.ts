/*
 * Checks the picture table built from iso.json against the game's own building lists, then the
 * naming rules that choose a substitute, the colour and hash arithmetic, and the search for smoke
 * points. The table is built once and shared through `has`, so the tests about missing pictures
 * all ask the same set of names. The smoke tests paint small pixel arrays instead, so they need no
 * canvas.
 */
import { expect, test } from 'vitest'
import { civicArtKey, zoneArtKey } from '../../sim/rules/art-keys.ts'
import { CIVIC_BUILDINGS } from '../../sim/rules/civic.ts'
import { ZONE_BUILDINGS } from '../../sim/rules/zone-buildings.ts'
import { spritesOf } from './atlas.ts'
import { cellHash, nameSeed, rgbCss, shadeRgb } from './colours.ts'
import atlas from './iso.json'
import { chimneysIn, maskOfPixels, roofsIn } from './solid.ts'
import { substituteFor } from './substitutes.ts'

const sheet = {} as CanvasImageSource
const sprites = spritesOf(atlas, [sheet, sheet, sheet])
const has = (name: string) => sprites.has(name)

test('every picture fits the tiles that it stands on', () => {
  // A picture standing on 2 by 1 tiles must be exactly 96 pixels wide and at least 48 high;
  // buildings may rise above that. Pictures with `fw` 0 stand on a point and are skipped.
  const wrong = [...sprites.values()].filter(({ w, h, fw, fh }) => fw && (w !== (fw + fh) * 32 || h < (fw + fh) * 16))
  expect(wrong).toEqual([])
  expect(sprites.size).toBe(518)
  expect(spritesOf(atlas, [sheet, null, sheet]).size).toBeLessThan(518)
})

test('everything that can be built has a picture in every era', () => {
  const names = [0, 1, 2, 3].flatMap((era) => [
    ...CIVIC_BUILDINGS.filter((one) => one.era <= era).map(({ kind }) => civicArtKey(kind, era)),
    ...ZONE_BUILDINGS.flatMap(({ z, size, variants }) =>
      Array.from({ length: variants }, (_, look) => zoneArtKey(z, era, size, look)),
    ),
  ])
  expect(names.filter((name) => !has(name) && !substituteFor(name, has))).toEqual([])
})

test('every size of building has pictures of its building site and its ruin', () => {
  const sizes = [
    ...CIVIC_BUILDINGS.map(({ size }) => size.join('x')),
    ...ZONE_BUILDINGS.map(({ size }) => `${size}x${size}`),
  ]
  const names = [...new Set(sizes)].flatMap((size) => [
    `cons-${size}-0`,
    `cons-${size}-1`,
    `cons-${size}-2`,
    `rubble-${size}`,
  ])
  expect(names.filter((name) => !has(name))).toEqual([])
})

const substitutes: [string, string | undefined][] = [
  ['c-museum-e2', 'c-museum-e1'],
  ['c-statue-e2', 'c-statue-e0'],
  ['c-plaza-e0', 'c-plaza-e2'],
  ['b-R1-e2-1x1-7', 'b-R1-e2-1x1-0'],
  ['l-depots', undefined],
]
test.each(substitutes)('%s is shown as %s', (name, other) => {
  expect(substituteFor(name, has)).toBe(other)
})
test('a house without a picture of its era takes the one of the nearest era, the older first', () => {
  const only = (eras: string) => (name: string) => [...eras].some((era) => name === `b-C1-e${era}-1x1-0`)
  // For era 2 the eras are tried in the order 2, 1, 3, 0, and within each era the look asked for
  // comes before look 0.
  expect(substituteFor('b-C1-e2-1x1-1', only('013'))).toBe('b-C1-e1-1x1-0')
  expect(substituteFor('b-C1-e2-1x1-1', only('03'))).toBe('b-C1-e3-1x1-0')
})

test('the speckles of the ground and the shades of colours never change', () => {
  expect([cellHash(0, 0), cellHash(1, 0), cellHash(3, 7, 1)]).toEqual([0, 2182377942, 1384855635])
  expect(nameSeed('')).toBe(7)
  // The factor 1.2 goes a fifth of the way to white: 100 + 155 × 0.2 = 131.
  expect(rgbCss(shadeRgb([100, 200, 50], 1.2))).toBe('rgb(131,211,91)')
  expect(rgbCss([1.9, 2, 3], 0.5)).toBe('rgba(1,2,3,0.5)')
})

/** A picture of a wide roof with things on it: [column, width, rows above the roof]. */
function picture(things: readonly (readonly [x: number, wide: number, high: number])[], colour = [90, 60, 50, 255]) {
  const w = 80
  const h = 80
  // Rows 50 to 79 are filled across the whole width, so a thing 20 rows high has its top at row
  // 30.
  const roof = 50
  const pixels = new Uint8ClampedArray(w * h * 4)
  for (let y = 0; y < h; y++)
    for (let x = 0; x < w; x++)
      if (y >= roof || things.some(([left, wide, high]) => x >= left && x < left + wide && y >= roof - high))
        pixels.set(colour, (y * w + x) * 4)
  return maskOfPixels(w, h, pixels)
}
test('smoke comes out of chimneys, not of roofs', () => {
  expect(chimneysIn(picture([]))).toEqual([])
  // The thing 15 columns wide is no chimney: no column in it has lower ground 5 columns away on
  // both sides.
  const chimneys = chimneysIn(
    picture([
      [10, 3, 20],
      [40, 4, 30],
      [60, 15, 30],
    ]),
  )
  expect(chimneys).toEqual([
    [40, 20],
    [10, 30],
  ])
})
test('without a chimney, smoke rises from the top of the roof, in more places if the roof is pale', () => {
  expect(roofsIn(picture([[20, 30, 10]]))).toHaveLength(1)
  // The pale columns start at 20, and points must be more than 9 apart, so 20, 30 and 40 are
  // taken.
  expect(roofsIn(picture([[20, 30, 10]], [230, 230, 225, 255]))).toHaveLength(3)
})
