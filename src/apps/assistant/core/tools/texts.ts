// Words that the tools' results share. They are written for the assistant, and the user reads them, too.

import { bsvDecimalText } from '#common/texts/money.ts'
import { groupDigits, groupWhole } from '#common/texts/numbers.ts'
import type { NumberHolder } from '#common/types/people.ts'
import { numbersAt } from '#people/numbers.ts'

/** The date of a unix time, "" for none. */
export const isoDay = (seconds: number | undefined): string => {
  const date = new Date((seconds ?? 0) * 1000)
  return seconds && seconds > 0 && !Number.isNaN(date.getTime()) ? date.toISOString().slice(0, 10) : ''
}

/** 1500000 → "1,500,000 sats (0.015 BSV)". */
export const satsText = (sats: number): string => `${groupWhole(Math.round(sats))} sats (${bsvDecimalText(sats)} BSV)`

export const plural = (count: number, one: string, more = `${one}s`): string =>
  `${groupDigits(count)} ${count === 1 ? one : more}`

const LISTED = 5

/** [7, 42] → "#7, #42". After five numbers, it only says how many more there are. */
export const numberList = (numbers: readonly number[]): string =>
  numbers
    .slice(0, LISTED)
    .map((n) => `#${n}`)
    .join(', ') + (numbers.length > LISTED ? ` and ${numbers.length - LISTED} more` : '')

/** The numbers at any of the addresses, in rising order. */
export const numbersAtAny = (holders: readonly NumberHolder[] | null, addresses: readonly string[]): number[] =>
  [...new Set(addresses.flatMap((address) => numbersAt(holders, address)))].sort((a, b) => a - b)
