// What a typed amount means, what it is worth and what sending it costs.
import { formatBsv, formatUsd, parseAmountSats, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'

export type AmountUnit = 'bsv' | 'sats'

export const UNIT_NAMES: Readonly<Record<AmountUnit, string>> = { bsv: 'BSV', sats: 'sats' }

/** Bytes of a payment with one coin in and two out. */
const SIMPLE_PAYMENT_BYTES = 226

/** The fee of a simple payment in satoshis, for a rate by 1,000 bytes. */
export const simpleFee = (feePerKb: number): number => Math.max(1, Math.ceil((feePerKb * SIMPLE_PAYMENT_BYTES) / 1000))

export const amountText = (satoshis: number, unit: AmountUnit): string =>
  unit === 'bsv' ? `${formatBsv(satoshis)} BSV` : `${groupDigits(satoshis)} sats`

/**
 * The amount for the button. Commas are dropped when it is read, which is not what everybody means by them: a text with one
 * is shown as it was understood ("2,5" → "25 BSV"), any other as it was typed.
 */
export const buttonAmount = (text: string, unit: AmountUnit): string =>
  text.includes(',') ? amountText(parseAmountSats(text, unit), unit) : `${text.trim() || '0'} ${UNIT_NAMES[unit]}`

/** What the comma did, when there is one: the sender must see it before the money goes. */
export const commaNote = (text: string, unit: AmountUnit): string | null =>
  text.includes(',')
    ? `Commas only part thousands: this is ${amountText(parseAmountSats(text, unit), unit)}. Write decimals with a point.`
    : null

export const worthText = (satoshis: number, usdPerBsv: number): string =>
  formatUsd((satoshis / SATS_PER_BSV) * usdPerBsv)
