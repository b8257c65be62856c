// Chips are counted in units, which are tenths of a dollar. Games calculate in dollars.
import { groupDigits } from '#common/texts/numbers.ts'

export const CHIP_UNITS_PER_DOLLAR = 10

export const toChipUnits = (dollars: number): number => Math.round(dollars * CHIP_UNITS_PER_DOLLAR)

/** Rounds winnings down to what chips can pay: 5.83 → 5.8. */
export const floorToTenth = (dollars: number): number => Math.floor(dollars * 10 + 1e-9) / 10

export const roundTenth = (dollars: number): number => Math.round(dollars * 10) / 10

/** 12,345 units → "$1,234.50". */
export function formatChipUnits(units: number): string {
  const whole = Math.floor(Math.max(0, units))
  const tenth = whole % CHIP_UNITS_PER_DOLLAR
  return `$${groupDigits(Math.floor(whole / CHIP_UNITS_PER_DOLLAR))}${tenth ? `.${tenth}0` : ''}`
}

/** 1234.5 → "$1,234.50", 1000 → "$1,000". */
export const formatDollars = (dollars: number): string => formatChipUnits(toChipUnits(dollars))

/** 900001 → "900,001"; empty if there is no number. */
export const formatCount = (n: number | null | undefined): string => (n == null ? '' : groupDigits(n))
