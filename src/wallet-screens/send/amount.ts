// Texts about the amount and the fee of a payment.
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

/** The size of a payment with one input and two outputs, in bytes. */
const SIMPLE_PAYMENT_BYTES = 226

/** The usual fee of a payment in satoshis. `feePerKb` is the fee for 1,000 bytes. */
export const simpleFee = (feePerKb: number): number => Math.max(1, Math.ceil((feePerKb * SIMPLE_PAYMENT_BYTES) / 1000))

export const worthText = (satoshis: number, usdPerBsv: number): string =>
  formatUsd((satoshis / SATS_PER_BSV) * usdPerBsv)

/**
 * Returns how many satoshis to send. If the user typed dollars, and nearly the same payment may already have gone out,
 * returns that payment's amount. The wallet then recognises it, and does not pay twice.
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

/** An amount with its worth: "0.5 BSV ($12.50)". Without a price, only "0.5 BSV". */
export const moneyText = (satoshis: number, usdPerBsv: number | undefined): string =>
  `${formatBsv(satoshis)} BSV${usdPerBsv ? ` (${worthText(satoshis, usdPerBsv)})` : ''}`

/**
 * Money that the user sees but can't pay with here, in satoshis: `others` is in wallets that don't pay now, `watched`
 * in wallets without keys.
 */
export interface Elsewhere {
  others: number
  watched: number
}

/**
 * Explains why the user can spend less than the balance they have seen. `why` is added to the sentence about other
 * wallets.
 */
export function restText({ others, watched }: Elsewhere, why = ''): string | null {
  const lines = [
    others > 0 && `Another ${formatBsv(others)} BSV is in your other wallets${why}.`,
    watched > 0 && `${formatBsv(watched)} BSV is only watched here.`,
  ]
  return lines.filter(Boolean).join(' ') || null
}

/**
 * The amount on the send button: as typed, or as the app understands it if the text can be read in more than one way.
 * Dollars are shown in BSV, too.
 */
export function buttonAmount(text: string, unit: MoneyUnit, satoshis: number, usdPerBsv: number | undefined): string {
  if (unit === 'usd') return moneyText(satoshis, usdPerBsv)
  const { name } = MONEY_UNITS[unit]
  return readingNote(text, MONEY_UNITS[unit])
    ? amountText(amountIn(text, MONEY_UNITS[unit]), MONEY_UNITS[unit])
    : `${satoshis > 0 ? text.trim().replace(/^\./, '0.') : '0'} ${name}`
}

/** A fee in words: "under 1 cent", "2 cents", "$1.20". Without a price, in BSV. */
export function feeText(satoshis: number, usdPerBsv: number | undefined): string {
  if (!usdPerBsv) return `${formatBsv(satoshis)} BSV`
  const cents = (satoshis / SATS_PER_BSV) * usdPerBsv * 100
  if (cents < 1) return 'under 1 cent'
  const whole = Math.ceil(cents)
  return whole < 100 ? `${whole} ${whole === 1 ? 'cent' : 'cents'}` : formatUsd(cents / 100)
}
