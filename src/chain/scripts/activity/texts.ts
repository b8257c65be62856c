// Small texts for activity lines, made from values that strangers wrote.
import { groupDigits } from '#common/texts/numbers.ts'

/** A text in one line of at most `max` characters; null if it is empty or not a text. */
export function clipText(text: unknown, max = 90): string | null {
  if (typeof text !== 'string') return null
  const line = text.replace(/\s+/g, ' ').trim()
  return (line.length > max ? `${line.slice(0, max - 1)}…` : line) || null
}

export function quotedClip(text: unknown): string | null {
  const clip = clipText(text, 60)
  return clip && `"${clip}"`
}

/** A number, or the number in a text; null for everything else. */
function numberIn(value: unknown): number | null {
  const isGiven = typeof value === 'number' || (typeof value === 'string' && value.trim() !== '')
  const number = isGiven ? Number(value) : Number.NaN
  return Number.isFinite(number) ? number : null
}

/** 25000 → "25,000 sats"; null if it is not a number. */
export function satsText(value: unknown): string | null {
  const sats = numberIn(value)
  return sats === null ? null : `${groupDigits(sats)} sats`
}

/** A number or a text, as text; null for an empty text and for anything else. */
export const scalarText = (value: unknown): string | null =>
  typeof value === 'number' || (typeof value === 'string' && value !== '') ? String(value) : null

/** The first eight and the last six characters of an address. */
export const shortAddress = (address: string): string => `${address.slice(0, 8)}…${address.slice(-6)}`

/** Joins the texts that are not null; null if there are none. */
export const joinTexts = (texts: readonly (string | null)[], between = ' '): string | null =>
  texts.filter((text) => text !== null).join(between) || null
