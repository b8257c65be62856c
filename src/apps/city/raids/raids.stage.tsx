// Money, land and raids of a city: ?show=CityMoney&at=city|funds|rename|land|army|confirm, and ?show=Battle&steps=300,
// with &practice, &many, &file=failed|late.
import { useEffect, useState } from 'react'
import { Failure } from '#common/errors.ts'
import { AppFrame } from '#ui/frame/app-frame.tsx'
import { AppStage } from '../../../../test/app-stage.tsx'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import VivEvizu from '../city.tsx'
import { grownTown } from '../map/town.testing.ts'
import { keepDeviceCity } from '../saves/device/device-cities.ts'
import { encodeSnapshot } from '../sim/saved/snapshot.ts'
import { BattleScreen } from './battle/battle-screen.tsx'
import type { OpenBattle } from './set-out.ts'

const wanted = new URLSearchParams(location.search)
const ARMY = { militia: 20, archer: 12, brute: 6 }

/**
 * Stores a grown town as the device's copy of parcel 700000.12, the same parcel that the answers
 * in `CityMoney` list as the user's deed. If the two differ, the stored town no longer belongs to
 * that deed.
 */
async function keepTown(): Promise<void> {
  const { city } = grownTown(2)
  // Takes the first intact 3 by 3 building and makes it a base in place, so the town needs no
  // building time. If there is none, the change goes to an empty object and the town stays without
  // this base.
  const [base] = city.buildings.filter(({ w, h, state }) => w === 3 && h === 3 && state === 'ok')
  Object.assign(base ?? {}, { kind: 'base' })
  Object.assign(city, { army: ARMY, funds: wanted.get('at') === 'army' ? 48_200 : 860 })
  city.drill.push({ kind: 'militia', n: 5, done: city.tick + 3 })
  const sum = { name: 'Juniper Crossing', pop: 14_380, year: 1957, month: 2, era: 2, funds: city.funds } as const
  // `sum` repeats facts about the city beside the snapshot. Its funds are read from the city, so
  // this has to come after the funds are set above.
  const facts = { v: 1, rules: city.rules, seen: [], base: null, speed: 'pause', at: Date.now(), sum, log: [] } as const
  await keepDeviceCity('700000.12', { ...facts, snap: encodeSnapshot(city) })
}

const DISTRICT = { hash: '00000000000000000a1b2c3d', terrain: 'Plain', biome: 'Grassland', parcels: 4_000 }
const nation = (name: string, mode: string, field: string, ...colors: string[]) => ({
  name,
  motto: null,
  capital: null,
  color: null,
  mode,
  flag: { field, colors, emblem: 'moon', emblemColor: '#ffffff' },
})
const UNION = nation('Juniper Union', 'geo', 'hoist', '#1f4e9c', '#ffffff', '#1e7b3c')
const TAMAR = nation('Free State of Tamar Bay', 'geo', 'border', '#0f7c7c', '#f2c230')
const COPPER = nation('Copper League', 'geo', 'diagonal', '#e8702a', '#14213d')

/**
 * Spread first in each entry of `NEAR`, so that the fields after it win. "Tamar Bay" gets a nation
 * that way, while the city of "Juno" keeps null.
 */
const somebody = { mine: false, holder: '1Kq7fPx3Td', number: null, name: null, clan: null, nation: null }
const NEAR = [
  { ...somebody, parcel: '782.0', city: { name: 'Tamar Bay', pop: 22_904 }, dx: 0, dy: -1, nation: TAMAR },
  { ...somebody, parcel: '870.0', city: { name: 'Copper Wells', pop: 9_120 }, dx: -2, dy: 2, nation: COPPER },
  { ...somebody, parcel: '784.0', city: { name: '', pop: 3_480 }, dx: 1, dy: -1, number: 1204, name: 'Juno' },
]
const BOARD = [
  { addr: '1Tamar', nation: TAMAR, won: 31, lost: 9, took: 412_800 },
  { addr: IDENTITY.address, nation: UNION, won: 3, lost: 1, took: 18_240 },
]

/**
 * Rows of the land around: a number is how many plots are free, "h" is held, "y" the user's, "p" partly the user's, "?"
 * unread.
 */
const LAND = ['h h 2 4 ?', 'h h 5 7 6', 'h h y p 12', 'h h h 3 9', 'h h h h ?'].map((row) => row.split(' '))
/**
 * Turns the letters into districts, with the user's in the middle at `dx` 0 and `dy` 0. The "7" in
 * the second row is at x 3 and y 1, so its height is 752 + 29 + 3 = 784, with seven free plots and
 * none founded. An "h" is not a number, so it has no free plots and four founded ones.
 */
const AROUND = LAND.flatMap((row, y) =>
  row.map((cell, x) => {
    const height = 752 + 29 * y + x
    const free = Number(cell) || 0
    const mine = cell === 'y' ? 3 : cell === 'p' ? 1 : 0
    // "y" has three founded plots, the same three that `mine` counts, so the whole district is the
    // user's. "p" has four, of which one is the user's.
    const founded = free ? 0 : 4 - Number(cell === 'y')
    return {
      dx: x - 2,
      dy: y - 2,
      height,
      read: cell !== '?',
      parcels: founded + free,
      founded,
      mine,
      free: Array.from({ length: free }, (_, at) => `${height}.${at}`),
      yours: Array.from({ length: mine }, (_, at) => `${height}.${at + 3}`),
      seat: { mine: mine > 0, holder: '1Kq7fPaaaaaaaaax3Td' },
      biome: 'prairie',
      underwater: y > 2 && x > 2,
      vykes: false,
    }
  }),
)

// Starts when the module loads and is not awaited, whichever of the two stages is shown.
void keepTown()

/**
 * The population from `sum` as text. The ways below also repeat the city's name from `sum` and a
 * height from `AROUND`, so change them together.
 */
const city = ['14,380']
const menu = (panel: string) => [...city, 'City', panel]

export const CityMoney = () => (
  <AppStage
    answers={{
      [`/api/velmora/founded/${IDENTITY.address}`]: { deeds: [{ parcel: '700000.12' }] },
      [`/api/vivevizu/nation/${IDENTITY.address}`]: {
        addr: IDENTITY.address,
        number: 203,
        name: 'Lena',
        picture: null,
        nation: UNION,
        head: null,
        realm: { deeds: 3, seats: [], cities: [], people: 14_380 },
      },
      '/api/velmora/district/700000': DISTRICT,
      '/api/velmora/city/700000.12': { holder: IDENTITY.address, saves: [] },
      '/api/velmora/around/700000': { districts: AROUND, unread: false },
      '/api/velmora/parcel/754.0': { free: false, priceSats: 400_000, priceUsd: 0.1 },
      '/api/vivevizu/near/700000.12': { cities: NEAR, you: { clan: null } },
      '/api/vivevizu/board': { board: BOARD, checking: 0 },
      '/api/vivevizu/nations': {
        nations: [
          { addr: '1Tamar', nation: TAMAR, seats: [781, 782, 810], lands: [], deeds: 9, cities: 1, people: 22_904 },
          { addr: '1Copper', nation: COPPER, seats: [840, 841, 870], lands: [], deeds: 9, cities: 1, people: 9_120 },
        ],
      },
    }}
    ways={{
      city,
      funds: [...city, 'add funds'],
      rename: [...city, 'Juniper Crossing'],
      land: [...menu('Land'), 'District 784'],
      army: menu('Army'),
      confirm: [...menu('Army'), 'Raid'],
    }}
    app={() => <VivEvizu />}
  />
)

/** A battle in a town, after some steps. */
export function Battle() {
  const [ready, setReady] = useState(false)
  // Grown in the initializer, so that a new render keeps the same town.
  const [{ city: sim, plot }] = useState(() => grownTown(2))
  // The battle screen is rendered only once `ready` is true, so the fake facade and the test flag
  // are in place before it mounts.
  useEffect(() => {
    fakeFacade({})
    Object.assign(window, { __vivevizuTest: true })
    setReady(true)
  }, [])
  // Does nothing on the first pass, while `ready` is false. On the next one the battle screen has
  // mounted, and React runs a child's effects before its parent's. Without `steps` in the address,
  // the battle is moved on by 250 steps.
  useEffect(() => {
    const steps = Number(wanted.get('steps') ?? 250)
    const { __raid: raid } = window as { __raid?: { run(steps: number): void } }
    if (ready) raid?.run(steps)
  }, [ready])
  Object.assign(sim, { funds: 94_120, army: { militia: 10, archer: 9, brute: 0 } })
  // The ticket's times are in seconds: 700 between issue and expiry, which matches the 700,000 ms
  // of `until` below.
  const ticket = { id: '0'.repeat(32), edge: 's', seed: 'stage', army: ARMY, issued: 0, expires: 700 } as const
  // Plays the network's answer when the battle is filed: `late` and `failed` reject with different
  // codes, and anything else succeeds with a made-up transaction id.
  const file = async () => {
    const how = wanted.get('file')
    if (how === 'late') throw new Failure('taken', 'The ticket has run out.')
    if (how === 'failed') throw new Failure('busy', 'The network is being mended.')
    return { txid: 'a'.repeat(64) }
  }
  const many = { militia: 60, archer: 40, brute: 20 }
  // Practice has the same shape as in `setOut`: no ticket, and an end that never comes. `many`
  // sends 120 troops instead of 38.
  const battle: OpenBattle = {
    target: { name: 'Tamar Bay', sim, plot },
    army: wanted.has('many') ? many : ARMY,
    era: 2,
    edge: 's',
    seed: 'stage',
    ticket: wanted.has('practice') ? null : ticket,
    until: wanted.has('practice') ? Number.POSITIVE_INFINITY : Date.now() + 700_000,
  }
  return (
    <main style={{ display: 'flex', height: '100dvh' }}>
      <AppFrame>
        <div style={{ position: 'relative', flex: 1 }}>
          {ready && (
            <BattleScreen
              battle={battle}
              phone={innerWidth < 900}
              onBegin={() => {}}
              onFile={file}
              onClose={() => {}}
            />
          )}
        </div>
      </AppFrame>
    </main>
  )
}
