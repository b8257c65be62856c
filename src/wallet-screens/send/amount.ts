// What a typed amount means, what it is worth and what sending it costs.
import { formatBsv, formatUsd, parseAmountSats, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'

export type AmountUnit = 'bsv' | 'sats' | 'usd'

export const UNIT_NAMES: readonly (readonly [AmountUnit, string])[] = [
  ['bsv', 'in BSV'],
  ['sats', 'in sats'],
  ['usd', 'in $'],
]

/** Bytes of a payment with one coin in and two out. */
const SIMPLE_PAYMENT_BYTES = 226

/** The fee of a simple payment in satoshis, for a rate by 1,000 bytes. */
export const simpleFee = (feePerKb: number): number => Math.max(1, Math.ceil((feePerKb * SIMPLE_PAYMENT_BYTES) / 1000))

/** The satoshis of a typed amount; 0 when it cannot be read, or dollars without a price. */
export function satsOf(text: string, unit: AmountUnit, usdPerBsv: number | undefined): number {
  if (unit !== 'usd') return parseAmountSats(text, unit)
  if (!usdPerBsv) return 0
  // As exact as BSV is, so that "12.5" dollars are never rounded before they are shared out.
  return Math.round(parseAmountSats(text, 'bsv') / usdPerBsv)
}

export const worthText = (satoshis: number, usdPerBsv: number): string =>
  formatUsd((satoshis / SATS_PER_BSV) * usdPerBsv)

/** "0.5 BSV ($12.50)"; without a price "0.5 BSV". */
export const moneyText = (satoshis: number, usdPerBsv: number | undefined): string =>
  `${formatBsv(satoshis)} BSV${usdPerBsv ? ` (${worthText(satoshis, usdPerBsv)})` : ''}`

/** What of the balance the paying wallets don't hold, in satoshis: it is in others, or only watched. */
export interface Elsewhere {
  others: number
  watched: number
}

/** Where the rest of the balance is, for whoever has seen it larger than what can be spent; `why` ends the first sentence. */
export function restText({ others, watched }: Elsewhere, why = ''): string | null {
  const lines = [
    others > 0 && `Another ${formatBsv(others)} BSV is in your other wallets${why}.`,
    watched > 0 && `${formatBsv(watched)} BSV is only watched here.`,
  ]
  return lines.filter(Boolean).join(' ') || null
}

const amountText = (satoshis: number, unit: AmountUnit): string =>
  unit === 'sats' ? `${groupDigits(satoshis)} sats` : `${formatBsv(satoshis)} BSV`

/**
 * The amount for the button. A comma means different things to different people: a text with one is shown as it was understood
 * ("2,5" → "2.5 BSV"), any other as it was typed.
 */
export function buttonAmount(text: string, unit: AmountUnit, usdPerBsv: number | undefined): string {
  const satoshis = satsOf(text, unit, usdPerBsv)
  if (unit === 'usd') return moneyText(satoshis, usdPerBsv)
  return text.includes(',') ? amountText(satoshis, unit) : `${text.trim() || '0'} ${unit === 'bsv' ? 'BSV' : 'sats'}`
}

/** How the comma was understood, when there is one: the sender must see it before the money goes. */
export function commaNote(text: string, unit: AmountUnit): string | null {
  if (!text.includes(',')) return null
  const read =
    unit === 'usd'
      ? formatUsd(parseAmountSats(text, 'bsv') / SATS_PER_BSV)
      : amountText(parseAmountSats(text, unit), unit)
  return `This is ${read}.`
}

/** "under 1 cent", "2 cents", "$1.20"; in BSV without a price. */
export function feeText(satoshis: number, usdPerBsv: number | undefined): string {
  if (!usdPerBsv) return `${formatBsv(satoshis)} BSV`
  const cents = (satoshis / SATS_PER_BSV) * usdPerBsv * 100
  if (cents < 1) return 'under 1 cent'
  return cents < 100 ? `${Math.ceil(cents)} ${Math.ceil(cents) === 1 ? 'cent' : 'cents'}` : formatUsd(cents / 100)
}
