// Money that is typed in dollars, BSV or satoshis, and paid in satoshis. A rate is satoshis for one dollar.
import { type AmountUnit, amountIn, BSV, plainAmount, SATS, USD } from './typed-amount.ts'

export type MoneyUnit = 'usd' | 'bsv' | 'sats'

export const MONEY_UNITS: Readonly<Record<MoneyUnit, AmountUnit>> = {
  usd: USD,
  bsv: BSV,
  sats: { ...SATS, instead: 'Choose BSV, or type the number without a point.' },
}

const CENTS = 100

/**
 * Returns a typed amount in satoshis. Returns 0 if the text is not an amount yet, or if it is in dollars and the rate
 * is unknown.
 */
export function satsOf(text: string, unit: MoneyUnit, rate: number): number {
  const amount = Number(amountIn(text, MONEY_UNITS[unit]))
  return Math.min(unit === 'usd' ? Math.round((amount / CENTS) * rate) : amount, Number.MAX_SAFE_INTEGER)
}

/**
 * Converts a typed amount when the user switches the field to another unit. The text stays as it is if it is not an
 * amount yet, or if the rate is needed but unknown.
 */
export function typedIn(text: string, [from, to]: readonly [MoneyUnit, MoneyUnit], rate: number): string {
  const satoshis = satsOf(text, from, rate)
  if (satoshis === 0 || (to === 'usd' && !rate)) return text
  return to === 'usd' ? (satoshis / rate).toFixed(2) : plainAmount(BigInt(satoshis), MONEY_UNITS[to])
}
