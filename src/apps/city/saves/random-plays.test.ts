/*
 * Plays cities at random while their saves run into trouble, and checks that the chain ends up
 * with everything that was done. Each play draws its choices from its own seed, saves through a
 * shared reader, restarts the app now and then, and at last replays the saves on chain. The result
 * must match both the city in memory and a separate list of the accepted actions.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { mulberry32 } from '#common/seeded.ts'
import { person } from '../../../../test/person.ts'
import type { CityAction, LoggedAction } from '../sim/actions/action.ts'
import { applyAction } from '../sim/actions/apply.ts'
import { replaySaves } from '../sim/saved/replay.ts'
import { cityStateHash } from '../sim/saved/state-hash.ts'
import { tickCity } from '../sim/tick.ts'
import { readCitySaves } from './chain/read-saves.ts'
import { type CityInPlay, hasUnsavedChanges, keepCity, takeOutOfPlay } from './city-in-play.ts'
import { evictDeviceCity } from './device/room.ts'
import { openCity } from './open-city.ts'
import { type NearReader, openReader, settlePlots, type Trouble } from './reader.testing.ts'
import { saveCity } from './save-city.ts'

/** How many cities to play. Each takes about 60 ms. */
const PLAYS = Number(process.env.PLAYS) || 100
const PLOTS = 40
const TROUBLES: readonly (Trouble | null)[] = [null, 'refused', 'dropped', 'lost', 'late', 'killed']

const ann = person('ann')
let reader: NearReader

// Copies that are not compressed are read and written the same way, only faster.
beforeAll(() => vi.stubGlobal('CompressionStream', undefined))
afterAll(() => reader.close())

async function open(parcel: string): Promise<CityInPlay> {
  const opened = await openCity(parcel, { me: ann.address, mine: true, signal: new AbortController().signal })
  if (opened.visiting) throw new Error('It is their own city.')
  expect(opened.lost).toBeNull()
  return opened.city
}

/** Plays a city while all kinds of things go wrong. Its saves must hold everything that was done. */
async function play(parcel: string, seed: number): Promise<void> {
  // All choices come from this one sequence, so a failing seed makes the same choices again.
  // Adding or removing a draw changes those that follow.
  const draw = mulberry32(seed)
  const pick = <Item>(items: readonly Item[]): Item => items[Math.floor(draw() * items.length)] as Item
  const some = (most: number) => Math.floor(draw() * (most + 1))
  const done: LoggedAction[] = []
  // Parcels repeat with each new reader: seed 40 gets `0.0` again and must not find the copy that
  // seed 0 left on the device.
  await evictDeviceCity(parcel)
  let city = await open(parcel)
  city.isNew = false

  const act = () => {
    const place = { x0: some(63), y0: some(63), x1: some(63), y1: some(63) }
    const action = pick<CityAction>([
      { k: 'zone', ...place, z: some(9) },
      { k: 'road', ...place, x1: place.x0 },
      { k: 'tax', r: some(20), c: some(20), i: some(20) },
      { k: 'loan', amount: 10_000 },
      { k: 'name', name: `Town ${some(99)}` },
    ])
    if (applyAction(city.sim, action).ok) done.push({ t: city.sim.tick, ...action })
  }

  for (let round = 0; round < 4; round++) {
    for (let n = some(4); n > 0; n--) act()
    for (let n = some(5); n > 0; n--) tickCity(city.sim)
    const trouble = pick(TROUBLES)
    // This also replaces a trouble left over from a round that had nothing to save.
    const hit = reader.trouble('opreturn', trouble)
    const saving = saveCity(city)
    // The player may do something while the save runs.
    if (draw() < 0.5) act()
    // A killed save never settles, so this waits only until the reader has dealt with it. If there
    // was nothing to save, `hit` never resolves and `saving` ends the wait.
    await (trouble === 'killed' ? Promise.race([saving, hit]) : saving)
    if (trouble !== 'killed' && draw() < 0.6) continue
    // The app ends, and begins again from what the device keeps.
    await keepCity(city)
    takeOutOfPlay(city)
    city = await open(parcel)
  }
  reader.trouble('opreturn', null)
  // `saveCity` reports a failure in its result instead of throwing, so the loop looks at what is
  // still unsaved.
  for (let tries = 0; tries < 3 && hasUnsavedChanges(city); tries++) await saveCity(city)
  takeOutOfPlay(city)

  const { saves } = await readCitySaves(parcel)
  const { ok, why, sim } = replaySaves(city.plot, city.origin, saves)
  // `toEqual` passes over undefined fields, so leaving out `why` here means that it must be
  // undefined.
  expect({ seed, ok, why, hash: cityStateHash(sim) }).toEqual({ seed, ok: saves.length, hash: cityStateHash(city.sim) })
  expect(sim.log).toEqual(done)
}

test('whatever goes wrong while a city is saved, the chain has all of it in the end', async () => {
  for (let seed = 0; seed < PLAYS; seed++) {
    // With 100 plays, new readers open at seeds 0, 40 and 80.
    if (seed % PLOTS === 0) {
      reader?.close()
      reader = openReader(PLOTS)
      await settlePlots(
        reader,
        ann,
        Array.from({ length: PLOTS }, (_, at) => `${at}.0`),
      )
    }
    await play(`${seed % PLOTS}.0`, seed)
  }
})
