// The names of the budget's lines, in the order in which they are shown.

import type { Department } from '../../../sim/rules/money.ts'
import type { Ordinance } from '../../../sim/rules/ordinances.ts'
import type { ClassKey } from '../../../sim/rules/zones.ts'
import type { CityMoney, SpendLine } from '../../../sim/state.ts'

/**
 * Taken from `CityMoney` itself, so an income line added there makes `INCOME_NAMES` fail to
 * compile until it has a name.
 */
type IncomeLine = keyof CityMoney['income']

export const TAX_ROWS = [
  ['r', 'Residential'],
  ['c', 'Commercial'],
  ['i', 'Industrial'],
] as const satisfies readonly (readonly [ClassKey, string])[]

/**
 * The order of the keys matters: `linesOf` walks them, so moving an entry moves its line in the
 * ledger.
 */
const INCOME_NAMES: Readonly<Record<IncomeLine, string>> = {
  r: 'Residential tax',
  c: 'Commercial tax',
  i: 'Industrial tax',
  ords: 'Ordinances',
  tourism: 'Visitors',
}

/**
 * `departmentName` reads this table too, so renaming a department here changes both its ledger
 * line and its name elsewhere.
 */
const SPEND_NAMES: Readonly<Record<SpendLine, string>> = {
  police: 'Police',
  fire: 'Fire',
  health: 'Health',
  education: 'Education',
  parks: 'Parks',
  roads: 'Roads',
  power: 'Power',
  water: 'Water',
  garbage: 'Garbage',
  army: 'Army',
  other: 'Other',
  loans: 'Loan payments',
  ords: 'Ordinances',
}

export const departmentName = (dept: Department): string => SPEND_NAMES[dept]

export const DEPARTMENT_ICONS: Readonly<Record<Department, string>> = {
  police: 'police',
  fire: 'fire',
  health: 'clinic',
  education: 'school',
  parks: 'park',
  roads: 'road',
}

type Line = readonly [name: string, dollars: number]

/**
 * Walks the keys of `names`, not of `amounts`, because the names hold the order of display. Zero
 * amounts are dropped after pairing: with `r` 900, `c` 0 and `tourism` 50, only Residential tax
 * and Visitors remain, in that order.
 */
const linesOf = <Key extends string>(names: Readonly<Record<Key, string>>, amounts: Readonly<Record<Key, number>>) =>
  (Object.keys(names) as Key[]).map((key): Line => [names[key], amounts[key]]).filter(([, dollars]) => dollars !== 0)

const sumOf = (lines: readonly Line[]) => lines.reduce((sum, [, dollars]) => sum + dollars, 0)

interface Ledger {
  income: readonly Line[]
  /** Amounts below 0. */
  spending: readonly Line[]
  net: number
}

/** The budget's lines, without those that are 0. */
export function ledgerOf({ income, spend }: CityMoney): Ledger {
  const earned = linesOf(INCOME_NAMES, income)
  // The sign is turned after `linesOf` has dropped the zeros, so no line can end up as -0.
  const spending = linesOf(SPEND_NAMES, spend).map(([name, dollars]): Line => [name, -dollars])
  // Spending is already negative, so the two sums are added: 900 + 50 earned and -200 spent give a
  // net of 750.
  return { income: earned, spending, net: sumOf(earned) + sumOf(spending) }
}

/** What an ordinance costs in dollars a month; below 0 it brings money in. */
export const ordinanceCost = ({ base, perK }: Ordinance, people: number): number =>
  base + Math.trunc((perK * people) / 1_000)
