// How the amount of a payment is written, what it is worth, and what sending it costs.
import { isSameMoney } from '#common/paying/moved-price.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { amountIn, amountText, readingNote } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS, type MoneyUnit } from '#common/texts/typed-money.ts'
import type { UnsurePayment } from '#common/types/wallet.ts'

export const UNIT_NAMES: readonly (readonly [MoneyUnit, string])[] = [
  ['bsv', 'in BSV'],
  ['sats', 'in sats'],
  ['usd', 'in $'],
]

/** Bytes of a payment with one coin in and two out. */
const SIMPLE_PAYMENT_BYTES = 226

/** The fee of a simple payment in satoshis, at a rate per 1,000 bytes. */
export const simpleFee = (feePerKb: number): number => Math.max(1, Math.ceil((feePerKb * SIMPLE_PAYMENT_BYTES) / 1000))

export const worthText = (satoshis: number, usdPerBsv: number): string =>
  formatUsd((satoshis / SATS_PER_BSV) * usdPerBsv)

/**
 * Returns the satoshis to send. If the user typed dollars, and a payment of nearly that amount to the same address may
 * have gone out, they mean that payment: then returns its exact amount. The same dollars are a different amount at the
 * next price.
 */
export function asBefore(
  satoshis: number,
  unit: MoneyUnit,
  address: string,
  unsure: readonly UnsurePayment[] = [],
): number {
  const isMeant = ({ sent, to }: UnsurePayment) => to === address && isSameMoney(sent, satoshis)
  return (unit === 'usd' && unsure.find(isMeant)?.sent) || satoshis
}

/** "0.5 BSV ($12.50)"; without a price "0.5 BSV". */
export const moneyText = (satoshis: number, usdPerBsv: number | undefined): string =>
  `${formatBsv(satoshis)} BSV${usdPerBsv ? ` (${worthText(satoshis, usdPerBsv)})` : ''}`

/** The part of the balance that the paying wallets don't hold, in satoshis: it is in other wallets, or only watched. */
export interface Elsewhere {
  others: number
  watched: number
}

/**
 * Says where the rest is, to users who have seen a larger balance than they can spend. `why` ends the first sentence.
 */
export function restText({ others, watched }: Elsewhere, why = ''): string | null {
  const lines = [
    others > 0 && `Another ${formatBsv(others)} BSV is in your other wallets${why}.`,
    watched > 0 && `${formatBsv(watched)} BSV is only watched here.`,
  ]
  return lines.filter(Boolean).join(' ') || null
}

/**
 * The amount for the button: as it was typed, or as the app understood it if the text can be read in more than one way.
 * Dollars are written in BSV, too.
 */
export function buttonAmount(text: string, unit: MoneyUnit, satoshis: number, usdPerBsv: number | undefined): string {
  if (unit === 'usd') return moneyText(satoshis, usdPerBsv)
  const { name } = MONEY_UNITS[unit]
  return readingNote(text, MONEY_UNITS[unit])
    ? amountText(amountIn(text, MONEY_UNITS[unit]), MONEY_UNITS[unit])
    : `${satoshis > 0 ? text.trim().replace(/^\./, '0.') : '0'} ${name}`
}

/** "under 1 cent", "2 cents", "$1.20"; in BSV without a price. */
export function feeText(satoshis: number, usdPerBsv: number | undefined): string {
  if (!usdPerBsv) return `${formatBsv(satoshis)} BSV`
  const cents = (satoshis / SATS_PER_BSV) * usdPerBsv * 100
  if (cents < 1) return 'under 1 cent'
  return cents < 100 ? `${Math.ceil(cents)} ${Math.ceil(cents) === 1 ? 'cent' : 'cents'}` : formatUsd(cents / 100)
}
