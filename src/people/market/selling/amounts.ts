// Amounts as sellers and bidders type them.
import { plainMoneyText, SATS_PER_BSV } from '#common/texts/money.ts'
import type { Currency } from '../texts.ts'

export type Unit = 'usd' | 'sats' | 'bsv'

const IN_UNIT = { usd: 100, sats: 1, bsv: SATS_PER_BSV } as const

export const unitOf = (currency: Currency, bsvUnit: 'sats' | 'bsv' = 'sats'): Unit =>
  currency === 'USD' ? 'usd' : bsvUnit

/** Cents or satoshis of a typed amount: "12,5" dollars → 1250. Null for none and for what cannot be read; a typed 0 is 0. */
export function amountIn(typed: string, unit: Unit): number | null {
  const plain = plainMoneyText(typed)
  if (plain === '0' && typed.replace(/[\s$]/g, '') !== '0') return null
  // Nobody means a part of a satoshi: it is 150.000 for 150,000, or an amount in BSV.
  if (unit === 'sats' && /\.\d/.test(plain)) return null
  const amount = Math.round(Number(plain) * IN_UNIT[unit])
  return Number.isSafeInteger(amount) ? amount : null
}

/** What a field for an amount takes. */
export const onlyAmount = (typed: string): string => typed.replace(/[^\d.,]/g, '')
