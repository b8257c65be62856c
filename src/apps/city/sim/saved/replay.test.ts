/*
 * Pins the outcome of the simulation and the rules for replaying saves. First a city is left alone
 * and its hash compared at four ticks, then one built from a fixed log. The other tests feed
 * replaySaves good and wrong saves, and check how many it accepts, which city it returns and what
 * reason it gives.
 */
import { expect, test } from 'vitest'
import { newSampleCity, sampleOrigin, samplePlot } from '../samples.testing.ts'
import { tickCity } from '../tick.ts'
import { LOG_TICK_LIMIT } from './action-log.ts'
import { replaySaves } from './replay.ts'
import { cityStateHash } from './state-hash.ts'

// Every city that anybody has saved depends on these hashes, so they must never change.
test('a city that is left alone always comes out the same', () => {
  const city = newSampleCity()
  const hashes: string[] = []
  // The same city goes on through all four ticks, so a change in an early week also shows in the
  // later hashes.
  for (const tick of [1, 4, 5, 48]) {
    while (city.tick < tick) tickCity(city)
    hashes.push(cityStateHash(city))
  }
  expect(hashes).toEqual(['c9de2fed', '74538f70', 'f2512292', '6a8d4dcd'])
})

/**
 * The entries all have tick 0, so the whole town is built before the first week passes.
 */
const LOG = [
  [0, 'V', 2],
  [0, 'n', 'Testburg'],
  [0, 'p', 100_000, '1'.padStart(64, '0')],
  [0, 'b', 'coal', 17, 3],
  [0, 'w', 18, 6, 18, 49],
  [0, 'r', 6, 38, 33, 38],
  [0, 'r', 6, 44, 33, 44],
  [0, 'r', 4, 28, 29, 28],
  [0, 'b', 'pump', 33, 39],
  [0, 'b', 'pump', 33, 43],
  [0, 'b', 'pump', 29, 27],
  [0, 'b', 'police', 31, 39],
  [0, 'b', 'fire', 31, 41],
  [0, 'b', 'school', 29, 39],
  [0, 'b', 'clinic', 29, 41],
  [0, 'b', 'bigpark', 20, 40],
  [0, 'b', 'bigpark', 20, 29],
  [0, 'b', 'police', 16, 29],
  [0, 'z', 28, 45, 32, 48, 10],
  [0, 'z', 6, 39, 30, 43, 3],
  [0, 'z', 12, 35, 27, 37, 5],
  [0, 'z', 12, 45, 27, 48, 8],
  [0, 'z', 6, 29, 28, 32, 2],
  [0, 'z', 6, 25, 28, 27, 3],
]
/**
 * The trip through JSON gives the replay plain parsed data, as a save has when it comes from
 * outside.
 */
const replay = (...saves: unknown[]) => replaySaves(samplePlot, sampleOrigin, JSON.parse(JSON.stringify(saves)))

/**
 * Each row starts again from the bare plot. At 0 the actions are carried out but no week has
 * passed.
 */
const built = [
  [0, 'b674c99d'],
  [1, '27b36040'],
  [16, '07f0c84d'],
  [20, '02223f6b'],
] as const
test.each(built)('a built city always comes out the same after %i weeks', (to, hash) => {
  expect(replay({ from: 0, to, log: LOG, hash })).toMatchObject({ ok: 1, sim: { tick: to } })
})

const first = { from: 0, to: 16, log: LOG, hash: '07f0c84d' }
/**
 * Starts at 16, where `first` ends, with no new actions. Its hash is the one that the single save
 * to 20 has above, so splitting a history into two saves must not change the city.
 */
const second = { from: 16, to: 20, log: [], hash: '02223f6b' }

test('saves are replayed one after another, up to the first wrong one', () => {
  expect(replay()).toMatchObject({ ok: 0, sim: { tick: 0 } })
  expect(replay(first, second)).toMatchObject({ ok: 2, sim: { tick: 20, name: 'Testburg' } })
  // The altered save plays on to tick 20 before its hash is compared, so the city must be put back
  // to how it was after `first`. The third save would be good after `first`, but is not tried.
  const { ok, sim, why } = replay(first, { ...second, hash: '00000000' }, second)
  expect([ok, cityStateHash(sim), why]).toEqual([1, first.hash, 'save 2: the city does not come out to its hash'])
})

// Each row changes some fields of `first`, which is good by itself, so the changed field is what
// makes the save fail.
test.each([
  [{ from: 1 }, 'it starts at tick 1, not 0'],
  [{ to: -1 }, 'its ticks are wrong'],
  [{ to: LOG_TICK_LIMIT + 1 }, 'its ticks are wrong'],
  [{ to: 'x' }, 'its ticks are wrong'],
  [{ log: [[17, 'V', 2]] }, 'its actions are outside its ticks'],
  [
    {
      log: [
        [0, 'l', 10_000],
        [3, 'n', 'Newtown'],
      ],
    },
    'an action at tick 3 was refused: No change.',
  ],
  [{ log: [null] }, 'a log entry is not an array'],
  [{ log: [{ t: 0, k: 'charter' }] }, 'a log entry is not an array'],
])('a save with %j: %s', (fields, why) => {
  // No trace of a failed save may remain. In the row with the refused name, the loan at tick 0 had
  // already gone through and weeks had passed, yet the city comes back at tick 0 with an empty
  // log.
  expect(replay({ ...first, ...fields })).toMatchObject({ ok: 0, why: `save 1: ${why}`, sim: { tick: 0, log: [] } })
})

test('a missing save counts as a wrong one', () => {
  // replaySave gives a missing save ticks that are not numbers, so the ordinary check of ticks
  // refuses it.
  expect(replay(null).why).toBe('save 1: its ticks are wrong')
})
