// A mayor for tests and sample cities: leads a city through its eras with the actions that a player has, the same way
// every time.
import type { CityAction } from './actions/action.ts'
import { applyAction, checkAction } from './actions/apply.ts'
import { fundsAllowance } from './actions/treasury.ts'
import { isNewCharter } from './city.ts'
import { CITY_ERAS, TICKS_PER_MONTH, TICKS_PER_YEAR } from './rules/calendar.ts'
import { CIVIC_BUILDINGS, CIVIC_BY_KIND, REWARD_KINDS } from './rules/civic.ts'
import { CITY_H, CITY_W } from './rules/map.ts'
import { BUY_MAX, BUY_MIN, type Department } from './rules/money.ts'
import { ORDINANCES } from './rules/ordinances.ts'
import { TROOP_KINDS } from './rules/troops.ts'
import type { CityState } from './state.ts'
import { tickCity } from './tick.ts'

const STREETS = [2, 9, 16, 23, 30, 37, 44, 51, 58] as const
const AVENUES = [1, 20, 43, 62] as const
const HOMES = [2, 19] as const
const TOWERS = [21, 29] as const
const SHOPS = [44, 50] as const
const WORKS = [51, 61] as const
/** Nothing is zoned here: public buildings stand between these columns. */
const MIDDLE = [30, 42] as const

const QUARTER = [
  [4, 'bigpark'],
  [9, null],
  [13, 'bigpark'],
  [16, 'clinic'],
  [22, 'bigpark'],
  [26, null],
  [46, 'bigpark'],
] as const

const FIRST_CHARTER_YEARS = 30
/** In a bad year, taxes are high, and the city pays for neither police, parks nor roads. */
const isBadYear = (year: number) => year % 70 >= 66

const hexId = (n: number, digits: number) => n.toString(16).padStart(digits, '0')

/**
 * Builds something at the first free place between two columns, searching from the row `from`. Returns whether it was
 * built.
 */
function place(city: CityState, kind: string, [left, right]: readonly [number, number], from = 0): boolean {
  const [w] = CIVIC_BY_KIND.get(kind)?.size ?? [1]
  for (let row = 0; row < CITY_H; row++)
    for (let x = left; x + w - 1 <= right; x++) {
      const action: CityAction = { k: 'build', kind, x, y: (from + row) % CITY_H }
      const { ok, cost } = checkAction(city, action)
      if (ok) return applyAction(city, action).ok
      if (cost) return false
    }
  return false
}

/** Builds a straight road or power line as far as the ground allows, in several pieces if something is in the way. */
function run(city: CityState, k: 'road' | 'wire', x0: number, y0: number, x1: number, y1: number): void {
  if (applyAction(city, { k, x0, y0, x1, y1 }).ok || (x0 === x1 && y0 === y1)) return
  const x = Math.floor((x0 + x1) / 2)
  const y = Math.floor((y0 + y1) / 2)
  run(city, k, x0, y0, x, y)
  if (x0 === x1) run(city, k, x0, y + 1, x1, y1)
  else run(city, k, x + 1, y0, x1, y1)
}

/** Builds streets with power lines over them, and public buildings and zones between the streets. */
function layOut(city: CityState): void {
  for (const k of ['road', 'wire'] as const) {
    for (const y of STREETS) run(city, k, 1, y, CITY_W - 2, y)
    for (const x of AVENUES) run(city, k, x, STREETS[0], x, STREETS[8])
  }
  // Place the public buildings before anything is zoned: the zones then leave out their tiles.
  for (const [at, y] of STREETS.entries())
    for (const [x, kind] of QUARTER) {
      const chosen = kind ?? ['clinic', 'school', 'police', 'fire'][at % 4] ?? 'park'
      applyAction(city, { k: 'build', kind: chosen, x, y: y + 2 })
    }
  const zones = [
    [HOMES, 3],
    [TOWERS, 3],
    [SHOPS, 6],
    [WORKS, 9],
  ] as const
  for (const [[x0, x1], z] of zones)
    for (const y of STREETS) applyAction(city, { k: 'zone', x0, y0: y + 1, x1, y1: Math.min(62, y + 6), z })
  applyAction(city, { k: 'zone', x0: 44, y0: 59, x1: 61, y1: 62, z: 10 })
}

/** What reaches the city from outside. */
interface Outside {
  /** Pays for this many dollars; returns the txid. */
  pay(dollars: number, tick: number): string
  /** Whether the city raids others and is raided. */
  raids: boolean
}
const INVENTED: Outside = { pay: (_, tick) => hexId(tick + 1, 64), raids: true }

function findMoney(city: CityState, { pay }: Outside): void {
  if (city.funds < 5_000 || city.tick % (13 * TICKS_PER_YEAR) === 1) applyAction(city, { k: 'loan', amount: 50_000 })
  if (city.funds > 200_000) return
  const most = isNewCharter(city) ? fundsAllowance(city) : BUY_MAX
  const amount = Math.min(BUY_MAX, most)
  if (amount >= BUY_MIN) applyAction(city, { k: 'buy', amount, txid: pay(amount, city.tick) })
}

const PLANTS = ['coal', 'oil', 'gas', 'nuclear'] as const

function keepRunning(city: CityState): void {
  const { stats, era } = city
  if (stats.dark > 0 || stats.power[0] * 10 >= stats.power[1] * 8) place(city, PLANTS[era], WORKS)
  if (stats.dry > 0 || stats.water[0] * 10 >= stats.water[1] * 8) {
    const street = STREETS[city.nextId % STREETS.length] ?? 2
    place(city, 'pump', MIDDLE, street + 1)
  }
  if (stats.backlog > 200 && era >= 1) place(city, 'incinerator', WORKS)
  const offered = [...REWARD_KINDS.map((kind) => `reward:${kind}`), `landmark:${CITY_ERAS[era].landmark}`]
  for (const mark of offered.filter((one) => city.marks.includes(one))) {
    const kind = mark.replace(/.*:/, '')
    if (!city.built.includes(kind)) place(city, kind, MIDDLE)
  }
}

/** Adds public buildings as the city grows. Two of the same kind go to different parts of town. */
function serve(city: CityState, year: number): void {
  const count = (kind: string) => city.buildings.filter((one) => one.kind === kind).length
  for (const kind of ['police', 'fire', 'clinic', 'school', 'bigpark'])
    if (count(kind) < Math.min(8, 1 + city.stats.pop / 800)) place(city, kind, MIDDLE, (STREETS[count(kind)] ?? 0) + 1)
  const offered = CIVIC_BUILDINGS.filter(
    ({ group }) => group === 'leisure' || group === 'culture' || group === 'education',
  )
  const next = offered[year % offered.length]
  if (next && count(next.kind) === 0) place(city, next.kind, MIDDLE, STREETS[year % 8])
}

function govern(city: CityState, year: number): void {
  const bad = isBadYear(year)
  const rate = bad ? 20 : 3 + (year % 4)
  applyAction(city, { k: 'tax', r: rate, c: rate, i: rate })
  for (const dept of ['police', 'parks', 'roads'] satisfies Department[])
    applyAction(city, { k: 'fund', dept, pct: bad ? 0 : 90 + (year % 31) })
  const ordinance = ORDINANCES[year % ORDINANCES.length]
  if (ordinance) applyAction(city, { k: 'ord', id: ordinance.id, on: year % 40 < 20 })
}

function keepArmy(city: CityState, year: number, { raids }: Outside): void {
  if (year % 20 === 10) place(city, 'base', MIDDLE)
  const unit = TROOP_KINDS[year % 3] ?? 'militia'
  applyAction(city, { k: 'train', unit, n: 1 + (year % 9) })
  if (year % 7 === 0) applyAction(city, { k: 'disband', unit, n: 1 })
  if (year % 11 || !raids) return
  const raid = { raid: hexId(year, 32), amount: year * 100, lost: { militia: 1, archer: 0, brute: 2 } }
  applyAction(city, { k: year % 2 ? 'loot' : 'raided', ...raid })
}

/** What the mayor does before a week begins. */
function actAsMayor(city: CityState, outside: Outside): void {
  if (city.tick === 0) {
    applyAction(city, { k: 'name', name: 'Testburg' })
    findMoney(city, outside)
    layOut(city)
  }
  if (city.tick % TICKS_PER_MONTH !== 1) return
  findMoney(city, outside)
  keepRunning(city)
  if (city.tick % TICKS_PER_YEAR !== 1) return
  const year = Math.floor(city.tick / TICKS_PER_YEAR)
  if (year === FIRST_CHARTER_YEARS) applyAction(city, { k: 'charter' })
  serve(city, year)
  govern(city, year)
  keepArmy(city, year, outside)
  if (year % 25 === 24) applyAction(city, { k: 'doze', x0: 2, y0: 3, x1: 7, y1: 8 })
}

export function playUntil(city: CityState, tick: number, outside: Outside = INVENTED): void {
  while (city.tick < tick) {
    actAsMayor(city, outside)
    tickCity(city)
  }
}
