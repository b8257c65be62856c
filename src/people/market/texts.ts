// Texts for the market: amounts of money, and quotes of what strangers wrote.

import { SATS_PER_BSV } from '#common/texts/money.ts'
import { cutZeros, groupWhole } from '#common/texts/numbers.ts'
import { quoted } from '#common/texts/quoted.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { type AmountUnit, SATS, USD } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS } from '#common/texts/typed-money.ts'

export type Currency = 'USD' | 'BSV'
export type BsvUnit = 'sats' | 'bsv'

/** The unit for typing prices, offers and bids. Only pass `bsvUnit` if the user can choose between BSV and satoshis. */
export const priceUnit = (currency: Currency, bsvUnit?: BsvUnit): AmountUnit =>
  currency === 'USD' ? USD : bsvUnit ? MONEY_UNITS[bsvUnit] : SATS

/** Prices of at least this many satoshis are shown in BSV. */
const TOLD_IN_BSV = 1_000_000
const inBsv = (sats: number): string => (sats / SATS_PER_BSV).toFixed(4)

/** Formats an amount in dollars: 1250 cents → "$12.50". */
export const usdText = (cents: number): string => `$${(cents / 100).toFixed(2)}`

export const satsText = (sats: number): string => `${groupWhole(Math.round(sats))} sats`

/** Formats an amount in BSV or satoshis: 2500000 → "0.025 BSV", 12345 → "12,345 sats". */
export const bsvText = (sats: number): string => (sats >= TOLD_IN_BSV ? `${cutZeros(inBsv(sats))} BSV` : satsText(sats))

/** The text on a price tag. Amounts in BSV always have four decimal places: "0.0250 BSV". */
export const priceText = ({ price, currency }: { price: number; currency: Currency }): string => {
  if (currency === 'USD') return usdText(price)
  return price >= TOLD_IN_BSV ? `${inBsv(price)} BSV` : satsText(price)
}

/** The price tag of a listing. For an auction, it shows `reserve`. Callers may put the highest bid there. */
export const tagText = ({
  price,
  currency,
  auction,
}: {
  price: number
  currency: Currency
  auction?: { reserve: number }
}): string => priceText({ price: auction?.reserve ?? price, currency })

/** The text for an amount in a sentence. The amount is in the currency's smallest unit: cents or satoshis. */
export const moneyText = (amount: number, currency: Currency): string =>
  currency === 'USD' ? usdText(amount) : bsvText(amount)

/** The text for an offer or a bid. It shows the exact amount, so it never rounds satoshis to BSV. */
export const amountText = (amount: number, currency: Currency): string =>
  currency === 'USD' ? usdText(amount) : satsText(amount)

const SHORT_ENOUGH = 12

/** "1Kx9pQ…7fRa"; "someone" if there is no address. */
export const shortPerson = (address: string | null | undefined): string => {
  if (!address) return 'someone'
  return address.length > SHORT_ENOUGH ? shortMiddle(address, 6, 4) : address
}

/** Puts a stranger's text on one line, and removes characters that could change how our own question reads. */
export const oneLine = (text: string, longest = 120): string => quoted(text, longest + 1).slice(1, -1)

/** Quotes a stranger's text for a paragraph below a question. Empty if there is no text. */
export const quotedBelow = (text: string, longest = 200): string =>
  text.trim() ? `\n\n${quoted(text, longest + 1)}` : ''
