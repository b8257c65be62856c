// The city game with a made-up network. ?at=city|visit|found opens a plot, and ?at=nation|founding|theirs|clan shows
// nations and clans: add &state=empty to founding, and &clan=none to clan. ?state=empty|failed|slow shows the app in
// that state. With ?led=30, an automatic mayor has led the city for 30 years, and time runs fast.
import { unixNow } from '#common/clock.ts'
import { AppStage } from '../../../test/app-stage.tsx'
import { IDENTITY } from '../../../test/samples.ts'
import VivEvizu from './city.tsx'
import { grownTown } from './map/town.testing.ts'
import { JUNIPER, REALM_ANSWERS } from './realm/answers.testing.ts'
import type { DeviceCityCopy } from './saves/device/copy.ts'
import { keepDeviceCity } from './saves/device/device-cities.ts'
import { playUntil } from './sim/mayor.testing.ts'
import { TICKS_PER_YEAR } from './sim/rules/calendar.ts'
import { newSampleCity } from './sim/samples.testing.ts'
import { encodeSnapshot } from './sim/saved/snapshot.ts'
import type { CityState } from './sim/state.ts'

/**
 * Districts 700000 and 170 both get this answer, so the kept city and the plot still to be founded
 * have the same ground.
 */
const DISTRICT = { hash: '00000000000000000a1b2c3d', terrain: 'Plain', biome: 'Grassland', parcels: 4_000 }

/**
 * The name, people and year of plot 700000.12 repeat the summary that keepTown stores, so the
 * nation and the city's card agree. The `city` way below also names 14,380 and must change with
 * it.
 */
const REALM = {
  addr: IDENTITY.address,
  number: 203,
  name: 'Lena',
  picture: null,
  nation: JUNIPER,
  realm: {
    deeds: 3,
    seats: [812],
    people: 17_642,
    cities: [{ parcel: '700000.12', name: 'Juniper Crossing', pop: 14_380, year: 1957 }],
  },
  head: {
    title: 'governor',
    popularity: 71,
    power: 214,
    treasury: 61_940,
    troops: 84,
    next: { title: 'president', cities: 6, people: 50_000 },
    raids: { won: 3, lost: 1, held: 5, fell: 0 },
  },
}

/**
 * Without ?led, get() returns null and Number(null) is 0. Text that is no number gives NaN. Both
 * count as false, so the grown sample town is used and time runs slowly.
 */
const led = Number(new URLSearchParams(location.search).get('led'))

function town(): CityState {
  if (!led) return Object.assign(grownTown(2).city, { skip: 77 })
  const city = newSampleCity()
  // Plays the city in place up to a tick: ?led=30 stops at 30 * TICKS_PER_YEAR. This runs before
  // anything is stored, so a large number delays the copy.
  playUntil(city, led * TICKS_PER_YEAR)
  return city
}

/** Stores a grown city on the device, with changes that are not on chain yet. */
async function keepTown(): Promise<void> {
  const city = town()
  // Only the funds come from the city itself.
  const sum = { name: 'Juniper Crossing', pop: 14_380, year: 1957, month: 2, era: 2, funds: city.funds } as const
  const facts = {
    v: 1,
    rules: city.rules,
    seen: [],
    base: null,
    speed: led ? 'fast' : 'slow',
    at: Date.now(),
    sum,
  } as const
  // Twelve commands wait in the log while `base` is null, which fits the empty list of saves that
  // the network gives for this plot.
  const log = Array.from({ length: 12 }, () => ({ t: 0, k: 'name', name: 'Juniper Crossing' }) as const)
  const copy: DeviceCityCopy = { ...facts, snap: encodeSnapshot(city), log }
  await keepDeviceCity('700000.12', copy)
}

const save = { txid: 'a'.repeat(64), ts: unixNow(), payload: { from: 0, to: 0, log: [], hash: '' } }
/**
 * The payload is spread again because naming it replaces the whole object; without that, `from`,
 * `to`, `log` and `hash` would be lost. The year 1914 falls in era 1, which runs from 1910 to
 * 1949.
 */
const onChain = { ...save, payload: { ...save.payload, name: 'Hazel Junction', pop: 3_262, year: 1914 } }

// Nothing waits for this, so the home screen may be drawn before the copy is stored.
void keepTown()

/**
 * The three deeds show three kinds of card: 700000.12 is kept on the device, 812.5 has only a save
 * on chain, and 170.4 has neither. Plot 170.1 has another holder, for visits. The spread comes
 * first, so the answers written here win over those in REALM_ANSWERS.
 */
export const City = () => (
  <AppStage
    answers={{
      ...REALM_ANSWERS,
      [`/api/velmora/founded/${IDENTITY.address}`]: {
        deeds: [{ parcel: '700000.12' }, { parcel: '812.5' }, { parcel: '170.4' }],
      },
      [`/api/vivevizu/nation/${IDENTITY.address}`]: REALM,
      '/api/velmora/district/700000': DISTRICT,
      '/api/velmora/district/170': DISTRICT,
      '/api/velmora/city/700000.12': { holder: IDENTITY.address, saves: [] },
      '/api/velmora/city/812.5': { holder: IDENTITY.address, saves: [onChain] },
      '/api/velmora/city/170.4': { holder: IDENTITY.address, saves: [] },
      '/api/velmora/city/170.1': { holder: '1Tomas', saves: [onChain] },
    }}
    empty={{
      [`/api/velmora/founded/${IDENTITY.address}`]: { deeds: [] },
      [`/api/vivevizu/nation/${IDENTITY.address}`]: { realm: { deeds: 0, seats: [], cities: [], people: 0 } },
    }}
    ways={{
      city: ['14,380'],
      visit: ['170.1'],
      found: ['170.4'],
      nation: ['Change'],
      founding: ['Found your nation'],
      theirs: ['Tamar Bay'],
      clan: ['Start a clan'],
    }}
    facade={{ wallet: { signRecord: (record) => ({ ...record, pub: '', sig: '' }) } }}
    app={() => <VivEvizu />}
  />
)
