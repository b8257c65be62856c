// Money as founders type it: dollars or satoshis.
import { type AmountUnit, readAmount, SATS, USD } from '#common/texts/typed-amount.ts'

export type Unit = 'usd' | 'sats'

export interface Typed {
  readonly text: string
  readonly unit: Unit
}

export const UNITS: Readonly<Record<Unit, AmountUnit>> = {
  usd: USD,
  sats: { ...SATS, instead: 'Choose dollars, or type all digits.' },
}

/** The whole number of a text; null where it is none. */
export function wholeOf(text: string, unit: Unit): number | null {
  const read = readAmount(text, UNITS[unit])
  return read && 'amount' in read && read.amount <= Number.MAX_SAFE_INTEGER ? Number(read.amount) : null
}

/** What was typed, in both; 0 where it can't be read, or while no rate is known. */
export function amountOf({ text, unit }: Typed, satsPerUsd: number | undefined): { sats: number; cents: number } {
  const amount = wholeOf(text, unit) ?? 0
  if (unit === 'usd') return { cents: amount, sats: Math.round((amount / 100) * (satsPerUsd ?? 0)) }
  return { sats: amount, cents: satsPerUsd ? Math.round((amount / satsPerUsd) * 100) : 0 }
}
