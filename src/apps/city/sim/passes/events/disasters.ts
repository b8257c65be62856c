// Once in many years, a disaster strikes a city under the new charter. The season and the land decide which disasters
// are possible.
import { addEvent, monthOfYear } from '../../city.ts'
import type { Generator } from '../../random.ts'
import { TERRAIN_TREES, TERRAIN_WATER } from '../../rules/map.ts'
import { DISASTER_ODDS } from '../../rules/tuning.ts'
import type { CityState, CityWeather } from '../../state.ts'
import { floodDisaster } from './flood.ts'
import { quakeDisaster } from './quake.ts'
import { tornadoDisaster } from './tornado.ts'
import { wildfireDisaster } from './wildfire.ts'

const WEATHER_TICKS = 8

function startWeather(state: CityState, kind: CityWeather['kind']): void {
  state.weather = { kind, until: state.tick + WEATHER_TICKS }
  const helped = state.ordinances.includes(kind === 'snow' ? 'snow' : 'cooling')
  const roads = helped ? '; the snow brigade keeps most roads open' : ' and buries the roads'
  const cooling = helped ? ', and the cooling centers fill up' : ''
  const news =
    kind === 'snow'
      ? `Blizzard! Ice brings down power lines${roads}.`
      : `Heat wave! The city drinks its pumps dry, tempers run short${cooling}.`
  addEvent(state, 'disaster', news)
}

interface Disaster {
  weight: number
  /** The months in which the disaster can strike, 0 for January; every month if left out. */
  months?: readonly number[]
  /** The city must have at least this many cells of this terrain. */
  needs?: readonly [terrain: number, cells: number]
  /** Returns roughly how many buildings were lost. Those that were only emptied count half. */
  strike(state: CityState, draw: Generator): number
}

const weather = (kind: CityWeather['kind']) => (state: CityState) => {
  startWeather(state, kind)
  return 0
}

const DISASTERS: readonly Disaster[] = [
  { weight: 3, months: [2, 3, 4, 5], needs: [TERRAIN_WATER, 40], strike: floodDisaster },
  { weight: 2, months: [3, 4, 5, 6, 7], strike: tornadoDisaster },
  { weight: 1, strike: quakeDisaster },
  { weight: 3, months: [11, 0, 1], strike: weather('snow') },
  { weight: 2, months: [5, 6, 7], strike: weather('heat') },
  { weight: 3, months: [6, 7, 8, 9], needs: [TERRAIN_TREES, 100], strike: wildfireDisaster },
]

const canStrike = (state: CityState) => {
  const month = monthOfYear(state)
  return ({ months, needs }: Disaster) =>
    (!months || months.includes(month)) &&
    (!needs || state.terrain.filter((code) => code === needs[0]).length >= needs[1])
}

export function disasterPass(state: CityState, draw: Generator): void {
  const { stats } = state
  if (state.weather && state.weather.until <= state.tick) state.weather = null
  if (stats.pop < DISASTER_ODDS.from || draw() % DISASTER_ODDS.months) return
  const possible = DISASTERS.filter(canStrike(state))
  let at = draw() % possible.reduce((sum, { weight }) => sum + weight, 0)
  const struck = possible.find(({ weight }) => {
    at -= weight
    return at < 0
  })
  const damage = struck?.strike(state, draw) ?? 0
  stats.disasters = (stats.disasters ?? 0) + 1
  state.mood ??= { bore: 0, unrest: 0, shock: 0 }
  state.mood.shock = Math.min(40, state.mood.shock + 10 + Math.min(20, damage >> 1))
}
