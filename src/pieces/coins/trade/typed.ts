// Amounts as the trade panel's fields hold them.
import { bsvDecimalText, parseMoneyText, plainMoneyText, SATS_PER_BSV } from '#common/texts/money.ts'
import { formatTokenAmount, wholeUnits } from '#common/texts/token-amount.ts'

export type MoneyUnit = 'USD' | 'BSV'

/** Dollars as soon as their rate is known. */
export const unitOf = (rate: number): MoneyUnit => (rate > 0 ? 'USD' : 'BSV')

/** A money field's text, with the unit it was typed in: 12 dollars must never become 12 BSV. */
export interface TypedMoney {
  text: string
  unit: MoneyUnit
}

/** What the field shows: nothing of what was typed in another unit. */
export const textIn = (typed: TypedMoney | null, unit: MoneyUnit): string => (typed?.unit === unit ? typed.text : '')

/** Satoshis of a typed amount; BSV digit by digit. */
export function satsOf(text: string, rate: number): number {
  const sats = rate > 0 ? Math.round(parseMoneyText(text) * rate) : Number(wholeUnits(plainMoneyText(text), 8))
  return Math.min(sats, Number.MAX_SAFE_INTEGER)
}

/** Smallest units of typed coins, digit by digit; what is finer is cut. */
export const unitsOf = (text: string, decimals: number): bigint => wholeUnits(plainMoneyText(text), decimals)

/** A part of what is held, as the field takes it. */
export const partText = (held: bigint, percent: number, decimals: number): string =>
  formatTokenAmount((held * BigInt(percent)) / 100n, decimals).replaceAll(',', '')

/** Satoshis asked for all coins at a price for one, at least 1. */
export function listingSats(coins: bigint, decimals: number, priceText: string, rate: number): number {
  const each = parseMoneyText(priceText) * (rate > 0 ? rate : SATS_PER_BSV)
  return each > 0 ? Math.max(1, Math.round((Number(coins) / 10 ** decimals) * each)) : 0
}

/** The price of the moment as a price field shows it, to three digits. */
export function priceHint(price: number | null | undefined, rate: number): string {
  if (!price) return ''
  const amount = Number((rate > 0 ? price / rate : price / SATS_PER_BSV).toPrecision(3))
  return rate > 0 ? String(amount) : bsvDecimalText(amount * SATS_PER_BSV)
}
