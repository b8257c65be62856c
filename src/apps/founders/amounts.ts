// Money as the founders type it: dollars or satoshis.
import { type AmountUnit, readAmount, SATS, USD } from '#common/texts/typed-amount.ts'

export type Unit = 'usd' | 'sats'

export interface Typed {
  readonly text: string
  readonly unit: Unit
}

export const UNITS: Readonly<Record<Unit, AmountUnit>> = {
  usd: USD,
  sats: { ...SATS, instead: 'Choose dollars, or type the number without a point.' },
}

/** Reads a typed amount as cents or satoshis; null if the text is not an amount. */
export function wholeOf(text: string, unit: Unit): number | null {
  const read = readAmount(text, UNITS[unit])
  return read && 'amount' in read && read.amount <= Number.MAX_SAFE_INTEGER ? Number(read.amount) : null
}

/** What was typed, in both units; 0 if it can't be read, or if it needs a rate that is not known yet. */
export function amountOf({ text, unit }: Typed, satsPerUsd: number | undefined): { sats: number; cents: number } {
  const amount = wholeOf(text, unit) ?? 0
  if (unit === 'usd') return { cents: amount, sats: Math.round((amount / 100) * (satsPerUsd ?? 0)) }
  return { sats: amount, cents: satsPerUsd ? Math.round((amount / satsPerUsd) * 100) : 0 }
}
