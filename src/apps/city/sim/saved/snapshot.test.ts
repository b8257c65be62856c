/*
 * Checks that a city can be written as text and read back without a change that matters, also from
 * older or damaged text. One city is prepared once and its text is shared by the tests, which
 * alter single fields of it. The last test tries the base64 reader alone.
 */
import { expect, test } from 'vitest'
import { applyAction } from '../actions/apply.ts'
import { newSampleCity, samplePlot } from '../samples.testing.ts'
import { tickCity } from '../tick.ts'
import { encodeSnapshot, parseSnapshot, readBase64 } from './snapshot.ts'
import { cityStateHash } from './state-hash.ts'

const city = newSampleCity()
applyAction(city, { k: 'charter' })
applyAction(city, { k: 'loan', amount: 10_000 })
for (let week = 0; week < 9; week++) tickCity(city)
const text = encodeSnapshot(city)
/** The snapshot with some fields changed, or left out. */
const changed = (fields: object) => JSON.stringify({ ...JSON.parse(text), ...fields })

test('a city that is read from its snapshot is the same, and goes on the same way', () => {
  const copy = parseSnapshot(samplePlot, text)
  // The three replaced fields are not in the text: parsing sets them anew, so they can't be
  // compared with the city's own.
  expect(copy).toEqual({ ...city, dirty: copy.dirty, version: 1, mapsVersion: 1 })
  // Playing both on by a week also shows up differences that a plain comparison might not, such as
  // state that the next tick reads.
  for (const one of [city, copy]) tickCity(one)
  expect(cityStateHash(copy)).toBe(cityStateHash(city))
})

test('an old snapshot is completed with what it lacks', () => {
  // JSON drops fields that are undefined, so those are truly absent from the text. `drill` stays
  // in it as null, which must be turned into an empty list as well.
  const old = changed({ given: undefined, army: undefined, mood: undefined, stats: { pop: 7 }, drill: null })
  const copy = parseSnapshot(samplePlot, old)
  expect(copy.given).toEqual(city.given)
  expect(copy).toMatchObject({ army: { brute: 0 }, mood: { bore: 0 }, stats: { pop: 7, avg: { land: 0 } }, drill: [] })
  // Without a plot there is nothing to tell which roads came with it, so no cell is marked.
  expect(parseSnapshot(null, old).given.some((one) => one)).toBe(false)
})

// 'AAAA' is good base64 but holds only three bytes, too few for a map. 'AAAAA' fails earlier,
// because its length is not a multiple of four.
test.each([
  [{ rules: 'vivevizu-3' }, 'not a vivevizu-1 city'],
  [{ parcel: '1.2' }, 'that city is on another plot'],
  [{ zone: { $u8: 'AAAA' } }, "the snapshot's zone is wrong"],
  [{ bld: [] }, "the snapshot's buildings map is wrong"],
  [{ maps: {} }, "the snapshot's land map is wrong"],
  [{ road: { $u8: 'AAAAA' } }, 'a snapshot array is not base64'],
])('a snapshot with %j: %s', (fields, message) => {
  expect(() => parseSnapshot(samplePlot, changed(fields))).toThrow(message)
})

test('the padding of base64 text is not read as bytes', () => {
  expect([...readBase64('AAA=')]).toEqual([0, 0])
  // The digits stand for 63, 62, 60 and a padding 0, together the bytes 255, 239 and 0. The
  // padding says to drop the last one.
  expect([...readBase64('/+8=')]).toEqual([255, 239])
})
