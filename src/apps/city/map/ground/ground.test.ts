/*
 * Checks the rules that decide how the ground and the overlays look, by comparing masks, flags and
 * colours as plain numbers instead of drawn pictures. Some tests pass bare values to a function;
 * those about roads, redrawing and overlays start from a new city and write into its tile arrays
 * by index. Expected side masks add up 1 for north, 2 for east, 4 for south and 8 for west.
 */
import { expect, test } from 'vitest'
import { markDirty } from '../../sim/buildings.ts'
import type { LandClass } from '../../sim/ground/land-class.ts'
import { CITY_CELLS, CITY_W, TERRAIN_WATER } from '../../sim/rules/map.ts'
import { openCity, stand } from '../../sim/samples.testing.ts'
import { altGroundMask, groundLooksFor, patchSeed, shoreMask } from './looks.ts'
import { OVERLAY_RAMPS, overlayLegend, overlayPixels, rampColour } from './overlays.ts'
import { bankMask, roadMask, wireMask } from './tile-pictures.ts'
import { TileWatch } from './tile-watch.ts'

const cell = (x: number, y: number) => y * CITY_W + x

/**
 * Several rows fit more than one rule, so they also pin the order of the rules: "Mangrove swamp"
 * on dry land takes the looks of dry land, and "Cloud forest" on a peak those of the peak.
 */
const lands: [LandClass, string, string][] = [
  ['sunk', 'Desert', 'sand grass'],
  ['plain', 'Dune sea', 'sand dry'],
  ['dry', 'Mangrove swamp', 'dry grass'],
  ['peak', 'Cloud forest', 'grass snow'],
  ['wet', '', 'lush grass'],
  ['plain', '', 'grass lush'],
]
test.each(lands)('%s land with a biome "%s" is %s', (land, biome, looks) => {
  const { ground, alt } = groundLooksFor({ land, biome })
  expect(`${ground} ${alt}`).toBe(looks)
})
test('a city without a plot stands on grass', () => {
  expect(groundLooksFor(null)).toMatchObject({ ground: 'grass', altShare: 0.25, trees: ['broad', 'broad', 'pine'] })
})

test('the shore runs along the water, two tiles wide at most', () => {
  const terrain = new Uint8Array(CITY_CELLS)
  for (let y = 0; y < 64; y++) terrain[cell(30, y)] = TERRAIN_WATER
  const shore = shoreMask(terrain)
  // Counts the shore tiles in the column `x`, from 0 to 64.
  const row = (x: number) => Array.from({ length: 64 }, (_, y) => shore[cell(x, y)]).filter(Boolean).length
  expect([27, 29, 30, 31, 33].map(row)).toEqual([0, 64, 0, 64, 0])
  // Two tiles from the water a hash picks about six tiles in ten, so roughly 38 of 64 are
  // expected; the bounds leave room for chance.
  expect(row(28)).toBeGreaterThan(25)
  expect(row(28)).toBeLessThan(52)
})

test('the second kind of ground covers roughly its share of a plot', () => {
  const covered = (share: number) => altGroundMask(patchSeed('700000.12'), share).reduce((sum, one) => sum + one, 0)
  // The patch values stay below 1, so a share of 0 can't mark a tile.
  expect(covered(0)).toBe(0)
  expect(covered(1)).toBeGreaterThan(4000)
  expect(covered(0.3) / CITY_CELLS).toBeGreaterThan(0.05)
  expect(covered(0.3) / CITY_CELLS).toBeLessThan(0.4)
})

test('roads and power lines are drawn only towards what continues them, and water has no bank at a harbor', () => {
  const city = openCity()
  for (let y = 0; y < 4; y++) city.road[cell(5, y)] = 1
  city.road[cell(9, 0)] = 1
  // The top tile gives 5, south plus north, so the road runs on over the map's edge. The lone tile
  // at the same edge gives 0.
  expect([roadMask(city, 5, 0), roadMask(city, 5, 3), roadMask(city, 9, 0)]).toEqual([5, 1, 0])
  city.wire[cell(13, 10)] = 1
  stand(city, 'coal', 10, 10)
  stand(city, 'school', 14, 10)
  // 8 is west alone: the wire joins the power plant but not the school on its east side.
  expect(wireMask(city, 13, 10)).toBe(8)
  city.terrain[cell(20, 23)] = TERRAIN_WATER
  const harbour = stand(city, 'marina', 20, 20)
  // 14 is 15 without north, the side where the marina stands; as rubble it no longer hides that
  // bank.
  expect(bankMask(city, 20, 23)).toBe(14)
  harbour.state = 'rubble'
  expect(bankMask(city, 20, 23)).toBe(15)
})

test('only the parts of the map whose tiles look different are drawn again', () => {
  const city = openCity()
  const watch = new TileWatch()
  // Each call compares with the state at the call before, so every `flagged()` below uses up the
  // changes made so far.
  const flagged = () => [...(watch.changes(city) ?? [])].flatMap((flag, k) => (flag ? [k] : []))
  expect(flagged()).toHaveLength(16)
  expect(flagged()).toEqual([])
  city.road[cell(8, 8)] = 1
  expect(flagged()).toEqual([0])
  city.road[cell(16, 16)] = 1
  // Tile (16, 16) is the first of chunk 5 (1 across, 1 down, 4 chunks in a row). Its north and
  // west neighbours lie in chunks 1 and 4 and are flagged too; chunk 0 touches it only at a
  // corner.
  expect(flagged()).toEqual([1, 4, 5])
  Object.assign(city.zone, { [cell(40, 8)]: 10 })
  city.fill[cell(40, 8)] = 90
  expect(flagged()).toEqual([2])
  city.fill[cell(40, 8)] = 160
  // The look follows `fill` in steps: 90 to 160 stays within one, while 160 to 170 crosses into
  // the next.
  expect(flagged()).toEqual([])
  city.fill[cell(40, 8)] = 170
  expect(flagged()).toEqual([2])
  markDirty(city, 0, 0)
  expect(flagged()).toEqual([])
})

const colours: [keyof typeof OVERLAY_RAMPS, number, number[]][] = [
  ['land', 0, [138, 59, 42, 190]],
  ['land', 128, [151.75, 171.06, 71.59, 190]],
  ['crime', 7, [240, 176, 64, 0]],
  ['crime', 255, [160, 24, 40, 220]],
]
test.each(colours)('on the map of %s, the value %i has the colour %j', (layer, value, colour) => {
  const [r, g, b, alpha] = rampColour(OVERLAY_RAMPS[layer], value)
  expect(alpha).toBe(colour[3])
  // A colour with alpha 0 can't be seen, so its other parts are not compared. `closeTo` with 1
  // digit allows a difference of less than 0.05.
  if (alpha) expect([r, g, b]).toEqual(colour.slice(0, 3).map((one) => expect.closeTo(one, 1)))
})

test('the maps of power and water mark only zones that lack power or water', () => {
  const city = openCity()
  const light = cell(1, 1)
  const dense = cell(2, 1)
  const bare = cell(3, 1)
  const lake = cell(4, 1)
  Object.assign(city.zone, { [light]: 1, [dense]: 3 })
  city.terrain[lake] = TERRAIN_WATER
  city.maps.land.fill(100)
  const alphas = (overlay: 'power' | 'water' | 'land') => {
    const pixels = overlayPixels(city, overlay)
    // Each tile has four bytes, and the last one is its alpha.
    return [light, dense, bare, lake].map((at) => pixels[at * 4 + 3])
  }
  expect(alphas('power')).toEqual([170, 170, 0, 0])
  // Zone 1 is marked for lack of power but not of water, while zone 3 is marked for both.
  expect(alphas('water')).toEqual([0, 170, 0, 0])
  expect(alphas('land')).toEqual([190, 190, 190, 0])
})

test('a legend names what its colours mean', () => {
  expect(overlayLegend('parks')).toEqual({
    title: 'Parks',
    stops: [
      { color: '#8ce07a', label: 'none' },
      { color: '#2a9a3a', label: 'many' },
    ],
    gradient: 'linear-gradient(90deg, #8ce07a, #2a9a3a)',
  })
  expect(overlayLegend('zones').stops).toHaveLength(4)
  // Every plain object inherits `toString`, so this name would turn up in a careless lookup; it
  // has to count as unknown.
  expect(overlayLegend('toString')).toEqual({ title: 'toString', stops: [] })
})
