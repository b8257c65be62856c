// The month's money: taxes and other income, upkeep, ordinances and loans.
import { cityDate } from '../city.ts'
import { cellOf } from '../grid.ts'
import { newCityMoney } from '../new-city.ts'
import { CIVIC_BY_KIND, type CivicGroup } from '../rules/civic.ts'
import { costIndex, upkeepFor } from '../rules/money.ts'
import { ORDINANCE_BY_ID } from '../rules/ordinances.ts'
import { TROOP_KINDS, troopUpkeep } from '../rules/troops.ts'
import { LAND_TAX_BASE, ROAD_UPKEEP, TAX_YIELD, TOURISM, WIRE_UPKEEP } from '../rules/tuning.ts'
import { classKey } from '../rules/zones.ts'
import type { CityMoney, CityState, SpendLine } from '../state.ts'

/** The line of the budget for upkeep that no department pays. Groups that are not listed here use "other". */
const LINES: Readonly<Partial<Record<CivicGroup, SpendLine>>> = {
  power: 'power',
  water: 'water',
  garbage: 'garbage',
  military: 'army',
}

/** How the value of the land changes the taxes that one occupant pays: 60 to 140 percent. */
const landTaxFactor = (land: number): number => LAND_TAX_BASE.floor + Math.floor((land * LAND_TAX_BASE.span) / 255)

/**
 * Adds up occupants times land factor for each class, and rounds down only once per class, so
 * small buildings don't each lose a fraction. For example, 100 occupants at a factor of 100 are
 * worth 10,000; with a tax of 9 and a yield of 10, that makes 9 dollars.
 */
function bookTaxes({ buildings, maps, tax }: CityState, { income }: CityMoney): void {
  const worth = { r: 0, c: 0, i: 0 }
  for (const building of buildings)
    if (building.z && building.state === 'ok')
      worth[classKey(building.z)] += building.occ * landTaxFactor(maps.land[cellOf(building)] ?? 0)
  const [r, c, i] = tax
  income.r = Math.floor((worth.r * r * TAX_YIELD.r) / 100_000)
  income.c = Math.floor((worth.c * c * TAX_YIELD.c) / 100_000)
  income.i = Math.floor((worth.i * i * TAX_YIELD.i) / 100_000)
}

function bookOrdinances({ ordinances, stats }: CityState, { income, spend }: CityMoney): void {
  for (const id of ordinances) {
    // An ordinance that the table doesn't know costs nothing.
    const { base = 0, perK = 0 } = ORDINANCE_BY_ID.get(id) ?? {}
    // Rounds toward zero, so that costs and earnings both lose their fraction. With no base, a
    // `perK` of -3 and 500 people, -1.5 becomes -1, and the city earns 1; rounding down would make
    // it 2.
    const cost = base + Math.trunc((perK * stats.pop) / 1_000)
    if (cost < 0) income.ords -= cost
    else spend.ords += cost
  }
}

const count = (cells: Uint8Array, except?: Uint8Array): number => {
  let sum = 0
  for (let cell = 0; cell < cells.length; cell++) if (cells[cell] && !except?.[cell]) sum++
  return sum
}

function bookUpkeep(state: CityState, { spend }: CityMoney): void {
  const { buildings, funding, road, given, wire, army, era } = state
  const { year } = cityDate(state)
  for (const { z, kind, state: stands } of buildings) {
    // Only public buildings that stand cost upkeep. Those in zones, in ruins or of an unknown kind
    // are skipped.
    const entry = z === 0 && stands === 'ok' ? CIVIC_BY_KIND.get(kind) : undefined
    if (!entry) continue
    const full = upkeepFor(entry, year)
    // A department pays only its funded share: 250 at 90 percent is 225. Without a department, the
    // full cost goes to the line of the building's group.
    spend[entry.dept ?? LINES[entry.group] ?? 'other'] += entry.dept
      ? Math.floor((full * funding[entry.dept]) / 100)
      : full
  }
  const prices = costIndex(year)
  // The divisor is 100 times that of the power lines, because the funding percentage is one more
  // factor here.
  spend.roads = Math.floor((count(road, given) * ROAD_UPKEEP * funding.roads * prices) / 1_000_000)
  // Adds to the line instead of setting it, since the loop above may already have booked power
  // plants there.
  spend.power += Math.floor((count(wire) * WIRE_UPKEEP * prices) / 10_000)
  for (const kind of TROOP_KINDS) spend.army += army[kind] * troopUpkeep(kind, era)
}

function payLoans(state: CityState, { spend }: CityMoney): void {
  for (const loan of state.loans) {
    spend.loans += loan.pay
    // The payment is booked before the count goes down, so a loan with one payment left is still
    // paid this month and then dropped from the list.
    loan.left--
  }
  state.loans = state.loans.filter(({ left }) => left > 0)
}

const sum = (lines: Readonly<Record<string, number>>) => Object.values(lines).reduce((all, one) => all + one, 0)

function addTo<Line extends string>(year: Record<Line, number>, month: Readonly<Record<Line, number>>): void {
  // Years that were saved before a line was introduced don't have that line.
  for (const line in month) year[line] = (year[line] ?? 0) + month[line]
}

/**
 * All lines must be booked before `net` is taken, and `payLoans` also shortens the loans, so this
 * may run only once a month. Nothing here stops the funds from falling below zero.
 */
export function budgetPass(state: CityState): void {
  const { stats, era } = state
  const month = newCityMoney()
  bookTaxes(state, month)
  bookOrdinances(state, month)
  bookUpkeep(state, month)
  payLoans(state, month)
  month.income.tourism = Math.floor(((stats.visitors ?? 0) * TOURISM.spend[era]) / 100)
  month.net = sum(month.income) - sum(month.spend)
  state.funds += month.net
  stats.month = month
  addTo(stats.year.income, month.income)
  addTo(stats.year.spend, month.spend)
  stats.year.net += month.net
}
