// Taxes, funding, loans and bought funds.
import { type ByEra, START_YEAR } from './calendar.ts'

/** The funded departments, in the order in which they are always listed. */
export const DEPARTMENTS = ['police', 'fire', 'health', 'education', 'parks', 'roads'] as const
export type Department = (typeof DEPARTMENTS)[number]

export const STARTING_FUNDS = 0
/** Percent, like `MAX_TAX` and `MAX_FUNDING`. */
export const DEFAULT_TAX = 9
export const MAX_TAX = 20
export const MAX_FUNDING = 120

export const LOAN_AMOUNTS: readonly number[] = [10_000, 25_000, 50_000]
export const MAX_LOANS = 3
export const LOAN_MONTHS = 120
const LOAN_RATES: ByEra<4 | 5 | 6 | 7> = [6, 5, 7, 4]
/** The monthly payment for each interest rate, in hundredths of a percent of the loan. */
const LOAN_PAYMENTS = { 4: 101, 5: 106, 6: 111, 7: 116 } as const

/** The terms of a loan taken in this era: interest in percent a year, and whole dollars to pay each month. */
export function loanTerms(amount: number, era: 0 | 1 | 2 | 3): { rate: number; pay: number } {
  const rate = LOAN_RATES[era]
  return { rate, pay: Math.floor((amount * LOAN_PAYMENTS[rate] + 9_999) / 10_000) }
}

/** The least and most dollars of one purchase of funds. */
export const BUY_MIN = 1_000
export const BUY_MAX = 1_000_000
/** Dollars that a city under the new charter may buy in the year after its founding. */
export const FIRST_YEAR_ALLOWANCE = 100_000
/** Dollars that a city under the new charter may buy in any later year, even if its taxes brought in less. */
export const MIN_ALLOWANCE = 10_000

/** Prices of a calendar year in percent of 1880: 2000 → 196. */
export const costIndex = (year: number): number => 100 + Math.floor(((Math.max(year, START_YEAR) - START_YEAR) * 4) / 5)

/** Dollars a month that a building costs in a calendar year at full funding. */
export const upkeepFor = (entry: { upkeep: number }, year: number): number =>
  Math.floor((entry.upkeep * costIndex(year)) / 100)
