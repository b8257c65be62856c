/*
 * Checks the land's cell geometry, district colours and pictures, the record store, the survey
 * reader and the parser of the reader's words on coins. Most cases are tables of plain inputs and
 * results. The survey tests swap the app's network function for a stub and hand the undo function
 * to a shared hook. Pages and counters in the survey module outlive a single call, so its test
 * compares counts with a reading taken beforehand.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { cellDistrict, districtCell, ringSpan, sectorSize, sectorStart } from './cells.ts'
import { parseCoinsCover } from './coins-cover.ts'
import { compactPage } from './compact-page.ts'
import { biomePicture, type District, DistrictShape, districtColor } from './district.ts'
import { DistrictStore } from './district-store.ts'
import { focusLandMap } from './focus.ts'
import { compactSurveyPage, surveyPage, surveyStats } from './survey.ts'

/**
 * Reads the fields through the real shape, so a test district gets the same defaults and
 * conversions as one from the reader. The height is 5 unless the fields give another.
 */
const district = (fields: object): District => {
  const read = readAs(DistrictShape, { height: 5, ...fields })
  if (!read) throw new Error('That is no district.')
  return read
}

/**
 * Holds the undo function of the latest network stub. It does nothing until a test installs one.
 */
let putBack = () => {}
afterEach(() => putBack())

// Rings run around 0: ring 1 holds 1 to 8 and ring 2 holds 9 to 24, so 9 is the first cell at x =
// 2. A negative height counts as 0, and 9.7 as 9.
test.each([
  [0, 0, 0],
  [1, 1, 0],
  [3, 0, 1],
  [8, 1, -1],
  [9, 2, -1],
  [16, -2, 2],
  [24, 2, -2],
  [170, 7, -5],
  [100_000, -158, 14],
  [1_000_000, -500, 500],
  [-3, 0, 0],
  [9.7, 2, -1],
])('district %d lies at %d, %d', (height, x, y) => {
  expect(districtCell(height)).toMatchObject({ x, y })
})

test('every cell has its own district', () => {
  for (let height = 0; height < 5_000; height++) {
    const { x, y, ring } = districtCell(height)
    expect(cellDistrict(x, y)).toBe(height)
    // The span is half open: `from` belongs to the ring and `end` to the next one.
    const { from, end } = ringSpan(ring, ring)
    expect(height >= from && height < end).toBe(true)
  }
})

test('small districts share a square, also west of Genesis', () => {
  expect([4, 1.5, 0.3].map(sectorSize)).toEqual([1, 3, 14])
  // Starts round down, not towards zero: with squares of 3, cell -1 belongs to the square at -3.
  // Rounding towards zero would put it at 0, together with cells 1 and 2.
  expect([sectorStart(-1, 3), sectorStart(5, 3)]).toEqual([-3, 3])
})

// Colours match the biome's exact spelling, so "Taiga" gets the fallback colour, while its picture
// is still found. An alpine district gets a picture of its own, a lowland one the plain biome's.
test.each([
  [{ biome: 'taiga', elevation: 'alpine', landmarks: [{ kind: 'void' }] }, '#4a4438', 'alpine-taiga'],
  [{ biome: 'taiga', elevation: 'lowland' }, '#4a7a5a', 'taiga'],
  [{ biome: 'deep ocean', underwater: true }, '#1e3a5a', 'seabed'],
  [{ biome: 'Taiga' }, '#6a6a5a', 'taiga'],
  [{}, '#6a6a5a', null],
])('the district %o is drawn in %s, with the picture %s', (fields, color, picture) => {
  expect([districtColor(district(fields)), biomePicture(district(fields))]).toEqual([color, picture])
})

test('a short record of a district never replaces a complete one, but is used if there is no other', () => {
  const store = new DistrictStore()
  store.put([district({ describe: 'Pines to the sea.', biome: 'taiga', parcels: 3 })])
  // Height 5 collides with the complete record above; height 9,000 has no other record.
  const short = [5, 9_000].map((height) => district({ height, biome: 'bog', terrain: 'marsh', parcels: 7, lite: true }))
  store.add(compactPage([...short, district({ height: 6, landmarks: [{ kind: 'void' }], settlementTier: 99 })], 9_001))
  expect(store.get(5)).toMatchObject({ biome: 'taiga', describe: 'Pines to the sea.' })
  expect(store.get(9_000)).toMatchObject({ biome: 'bog', terrain: 'marsh', parcels: 7, lite: true })
  // A tier of 99 comes back as 7, the highest that survives packing into a compact page.
  expect(store.get(6)).toMatchObject({ settlementTier: 7, landmarks: [{ kind: 'void' }] })
  expect([store.get(7), store.highest]).toEqual([null, 9_000])
})

test('full pages of the survey are kept, and a short page that fails counts as missing', async () => {
  // The heights run from 999 down to 0, so the first district is 0 only if the page was sorted.
  const districts = Array.from({ length: 1_000 }, (_, at) => ({ height: 999 - at }))
  let asked = 0
  putBack = answerRequests(async (url) => {
    asked++
    return url.includes('lite') ? new Response('', { status: 500 }) : Response.json({ surveyedUpTo: 1_500, districts })
  })
  const before = surveyStats()
  const page = await surveyPage('https://r', 0)
  await surveyPage('https://r', 0)
  // One request for two calls: the second page came from memory.
  expect([page.districts[0]?.height, page.surveyedUpTo, asked]).toEqual([0, 1_500, 1])
  expect(surveyStats()).toEqual({ cached: before.cached + 1_000, fetched: before.fetched + 1_000 })
  expect(await compactSurveyPage('https://r', 0)).toBeNull()
  // Takes the first stub away before the next one goes in, so that stubs don't stack.
  putBack()
  putBack = answerRequests(async () => Response.json({ error: 'The survey rests.' }, { status: 503 }))
  // Starts at 1,000 because the page at 0 is kept and would be returned without a request.
  await expect(surveyPage('https://r', 1_000)).rejects.toThrow('The survey rests.')
})

test('another app can open the map at a district', () => {
  const heard = vi.fn()
  const stop = listen('quenrix:open-app', heard)
  focusLandMap(-1)
  focusLandMap(812.7)
  // Stops listening before the check, so a failed expectation leaves no listener behind.
  stop()
  expect(heard.mock.calls).toEqual([[{ id: 'map', at: '812' }]])
})

// The price is scaled to what is covered: 5 plots for 5,000 are 1,000 each, so 3 cost 3,000. The
// result is null if the coins cover all the plots asked for, or if the words hold no such numbers.
test.each([
  ['Your coins cover 3 plots; 5 plots cost 5,000 sats.', 5, { ids: ['0', '1', '2'], sats: 3_000 }],
  ['Your coins cover 3 plots; 5 plots cost 5,000 sats.', 3, null],
  ['Your coins cover 1 plot; 1 plot cost 700 sats.', 2, { ids: ['0'], sats: 700 }],
  ['The reader is busy.', 5, null],
])('the number of plots that the coins cover is read from "%s" (%i plots asked for)', (words, many, covered) => {
  const ids = Array.from({ length: many }, (_, at) => String(at))
  expect(parseCoinsCover(words, ids)).toEqual(covered)
})
