// Reads amounts as people type them. The result is a whole number of the smallest unit, or the reason why the text
// can't be read.
import { Failure } from '../errors.ts'

export interface AmountUnit {
  /** The word after the number, as in "5 BSV". */
  readonly name: string
  /** The character before the number, as in "$5". A unit with a sign is written without its name. */
  readonly sign?: string
  readonly decimals: number
  /** For a unit without decimals: the advice for a user who typed some. */
  readonly instead?: string
}

export const SATS: AmountUnit = { name: 'sats', decimals: 0, instead: 'Type the number without a point.' }
export const BSV: AmountUnit = { name: 'BSV', decimals: 8 }
/** An amount in dollars is a number of cents. */
export const USD: AmountUnit = { name: 'dollars', sign: '$', decimals: 2 }
export const tokens = (name: string, decimals: number): AmountUnit => ({ name, decimals })
/** A percentage is stored in hundredths of a percent: 12.5 % is 1250. */
export const PERCENT: AmountUnit = { name: '%', decimals: 2 }

type TypedAmount = { readonly amount: bigint } | { readonly why: string }

const NOT_READ = 'Type the amount in digits, such as 1234.50.'

/** "٣" → "3". Unicode has the ten digits of each script in their order. */
function digitOf(sign: string): string {
  const code = sign.codePointAt(0) ?? 0
  let digit = 0
  while (/\p{Nd}/u.test(String.fromCodePoint(code - digit - 1))) digit++
  return String(digit % 10)
}

/** Replaces Arabic digits and marks, and other scripts' digits: the number pads of some phones have nothing else. */
export const inOurDigits = (text: string): string =>
  text
    .replace(/\p{Nd}/gu, digitOf)
    .replaceAll('٫', '.')
    .replaceAll('٬', ',')

/**
 * Returns a typed number without separators, and with a point before the decimals: "1,234.50", "1.234,50" and
 * "1'234.50" all become "1234.50". Returns null if the text is not a number.
 */
function plainDigits(text: string): string | null {
  // Remove a gap only where it separates thousands: "1 5" may have been meant as 1.5.
  const bare = text.trim().replace(/(\d)[\s'’](?=\d{3}(?!\d))/g, '$1')
  if (!/^\d*([.,]\d+)*[.,]?$/.test(bare) || !/\d/.test(bare)) return null
  const last = Math.max(bare.lastIndexOf('.'), bare.lastIndexOf(','))
  if (last < 0) return bare
  const mark = bare.charAt(last)
  const isThousands =
    // Several marks of one kind separate thousands. So does a single comma in "1,000", but not in "0,500".
    bare.indexOf(mark) !== last || (mark === ',' && /^[1-9]\d{0,2},\d{3}$/.test(bare))
  const whole = isThousands ? bare : bare.slice(0, last)
  const parts = whole.split(/[.,]/)
  const isGrouped =
    parts.length === 1 || (/^\d{1,3}$/.test(parts[0] ?? '') && parts.slice(1).every((part) => part.length === 3))
  if (!isGrouped || (whole.includes('.') && whole.includes(','))) return null
  return `${parts.join('') || '0'}.${isThousands ? '' : bare.slice(last + 1)}`
}

/**
 * In English, "1,125" is more than a thousand, and "1.500" little more than one. In most of Europe, it is the other way
 * round. Returns a question about such a text if it means something else in this phone's language, else null. With a
 * point, it only asks if the last digit is a zero, because the app itself fills in amounts such as "1.125".
 */
function unclearMark(text: string): string | null {
  const [, whole, mark, rest] = /^([1-9]\d{0,2})(,|\.(?=\d\d0$))(\d{3})$/.exec(text.trim()) ?? []
  if (!mark) return null
  // "12,345.5" in English, "12.345,5" in German.
  const isUnclear = (12345.5).toLocaleString().at(mark === ',' ? -2 : 2) === mark
  return isUnclear ? `Is that ${whole}${rest} or ${whole}${mark}${rest}0? Type it that way.` : null
}

/** The typed amount, or why it can't be read; null for an empty text. */
export function readAmount(typed: string, { name, sign, decimals, instead }: AmountUnit): TypedAmount | null {
  const text = inOurDigits(typed)
  if (text.trim() === '') return null
  if (text.includes('$') && !sign) return { why: `This is an amount in ${name}, not in dollars.` }
  const unclear = decimals > 2 && unclearMark(text)
  if (unclear) return { why: unclear }
  const plain = plainDigits(text.replace('$', ''))
  if (plain === null) return { why: NOT_READ }
  const [whole = '0', fraction = ''] = plain.split('.')
  if (decimals === 0 && fraction !== '') return { why: `Whole ${name} only. ${instead ?? 'Type a whole number.'}` }
  const meant = fraction.replace(/0+$/, '')
  // Refuse "$1.500": in many countries, it means one thousand five hundred.
  const isUnclear = fraction.length === 3 && decimals < 3
  if (meant.length > decimals || isUnclear)
    return { why: `At most ${decimals} decimal${decimals === 1 ? '' : 's'}, please.` }
  return { amount: BigInt(whole + meant.padEnd(decimals, '0')) }
}

/** What is wrong with a typed amount; null if it can be read, or if nothing was typed. */
export function whyNot(text: string, unit: AmountUnit): string | null {
  const read = readAmount(text, unit)
  return read && 'why' in read ? read.why : null
}

/** Returns the amount that was typed so far; 0 if the text is not an amount yet. */
export function amountIn(text: string, unit: AmountUnit): bigint {
  const read = readAmount(text, unit)
  return read && 'amount' in read ? read.amount : 0n
}

/**
 * Returns the typed amount in the smallest unit. If it is missing, too small or can't be read, throws an error with a
 * message for the user. Call this when the user submits a form.
 */
export function unitsOf(text: string, unit: AmountUnit, { least = 1n, missing = 'Say how much.' } = {}): bigint {
  const read = readAmount(text, unit)
  if (!read) throw new Failure('invalid', missing)
  if ('why' in read) throw new Failure('invalid', read.why)
  if (read.amount < least) throw new Failure('invalid', missing)
  return read.amount
}

/** Like `unitsOf`, but as a number, which is large enough for all money except some tokens. */
export function amountOf(...typed: Parameters<typeof unitsOf>): number {
  const amount = unitsOf(...typed)
  if (amount > BigInt(Number.MAX_SAFE_INTEGER)) throw new Failure('invalid', 'That is more than there is.')
  return Number(amount)
}

/** Rounds cents to whole dollars: 1250 → 13. Even a single cent becomes one dollar, and never 0. */
export const wholeDollars = (cents: number): number => (cents > 0 ? Math.max(1, Math.round(cents / 100)) : 0)

const partsOf = (amount: bigint, decimals: number): [whole: string, fraction: string] => {
  const digits = amount.toString().padStart(decimals + 1, '0')
  const point = digits.length - decimals
  return [digits.slice(0, point), digits.slice(point).replace(/0+$/, '')]
}

/**
 * Returns an amount with its unit, such as "150,000 sats" or "$1,234.50". It shows the user how their input was
 * understood.
 */
export function amountText(amount: bigint, { name, sign, decimals }: AmountUnit): string {
  const [whole, fraction] = partsOf(amount, decimals)
  const shown = sign ? fraction.padEnd(2, '0') : fraction
  const number = `${whole.replace(/\B(?=(\d{3})+$)/g, ',')}${shown && `.${shown}`}`
  return sign ? `${sign}${number}` : `${number} ${name}`
}

/** Returns an amount as plain digits, for input fields and services: 150000000n of BSV → "1.5". */
export function plainAmount(amount: bigint, { decimals }: Pick<AmountUnit, 'decimals'>): string {
  const [whole, fraction] = partsOf(amount, decimals)
  return fraction ? `${whole}.${fraction}` : whole
}

/**
 * If a typed amount could be misread, returns a note on how it was understood, such as "This is 2,500 BSV." Returns
 * null for plain digits, and for a text that can't be read.
 */
export function readingNote(text: string, unit: AmountUnit): string | null {
  const read = /^\s*\d*\.?\d*\s*$/.test(text) ? null : readAmount(text, unit)
  return read && 'amount' in read ? `This is ${amountText(read.amount, unit)}.` : null
}
