// Converts between amounts and the texts in the fields of the trade panel.
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { type AmountUnit, amountIn, plainAmount, tokens } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS } from '#common/texts/typed-money.ts'
import type { CoinMarketPage } from './market-page.ts'

type TypedUnit = 'usd' | 'bsv'

/** Returns the unit in which the user types money: dollars if the rate is known, otherwise BSV. */
export const unitOf = (rate: number): TypedUnit => (rate > 0 ? 'usd' : 'bsv')

/** A money field's text, with the unit it was typed in: 12 dollars must never become 12 BSV. */
export interface TypedMoney {
  text: string
  unit: TypedUnit
}

/** What the field shows; empty if the text was typed in another unit. */
export const textIn = (typed: TypedMoney | null, unit: TypedUnit): string => (typed?.unit === unit ? typed.text : '')

export const coinUnit = ({ coin }: Pick<CoinMarketPage, 'coin'>): AmountUnit =>
  tokens(`$${coin.symbol}`, coin.decimals ?? 0)

/** Returns a part of the user's coins, given in percent, as a text for the field. */
export const partText = (held: bigint, percent: number, unit: AmountUnit): string =>
  plainAmount((held * BigInt(percent)) / 100n, unit)

/** Prices need many decimals, because one coin may be worth far less than a satoshi. */
const PRICE_DECIMALS = 14
const PRICE_PARTS = 10 ** PRICE_DECIMALS
export const priceUnit = (rate: number): AmountUnit => ({ ...MONEY_UNITS[unitOf(rate)], decimals: PRICE_DECIMALS })

/**
 * Returns how many satoshis to ask for all the coins together: at least 1, or 0 if there is no price. `priceText` is
 * the price that the user typed for one coin.
 */
export function listingSats(coins: bigint, { decimals }: AmountUnit, priceText: string, rate: number): number {
  const each = (Number(amountIn(priceText, priceUnit(rate))) / PRICE_PARTS) * (rate > 0 ? rate : SATS_PER_BSV)
  return each > 0 ? Math.max(1, Math.round((Number(coins) / 10 ** decimals) * each)) : 0
}

/** The current price as a hint for the price field, to three digits. */
export function priceHint(price: number | null | undefined, rate: number): string {
  if (!price) return ''
  const amount = Number((price / (rate > 0 ? rate : SATS_PER_BSV)).toPrecision(3))
  return plainAmount(BigInt(Math.round(amount * PRICE_PARTS)), priceUnit(rate))
}
