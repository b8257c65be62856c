// Money as founders type it: dollars or satoshis.
import { parseMoneyText } from '#common/texts/money.ts'

/** Sats as typed, with or without marks between the thousands; null when it is no whole number. */
export function wholeSats(text: string): number | null {
  const plain = text.trim()
  return /^(\d+|\d{1,3}([ ,.’']\d{3})+)$/.test(plain) ? Number(plain.replace(/\D/g, '')) : null
}

export type Unit = 'usd' | 'sats'

export interface Typed {
  readonly text: string
  readonly unit: Unit
}

/** What was typed, in both; 0 where it can't be read, or while no rate is known. */
export function amountOf({ text, unit }: Typed, satsPerUsd: number | undefined): { sats: number; cents: number } {
  if (unit === 'usd') {
    const dollars = parseMoneyText(text)
    return { cents: Math.round(dollars * 100), sats: Math.round(dollars * (satsPerUsd ?? 0)) }
  }
  const sats = wholeSats(text) ?? 0
  return { sats, cents: satsPerUsd ? Math.round((sats / satsPerUsd) * 100) : 0 }
}
