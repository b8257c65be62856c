// Amounts as people type them, read the same way in every field. The result is a whole number of the smallest unit, or
// the reason why the text can't be read.
import { Failure } from '../errors.ts'

export interface AmountUnit {
  /** After the number: "BSV". */
  readonly name: string
  /** Before the number, instead of the name: "$". */
  readonly sign?: string
  readonly decimals: number
  /** What to do instead of typing decimals, if the unit has none. */
  readonly instead?: string
}

export const SATS: AmountUnit = { name: 'sats', decimals: 0, instead: 'Type the number without a point.' }
export const BSV: AmountUnit = { name: 'BSV', decimals: 8 }
/** Read as cents. */
export const USD: AmountUnit = { name: 'dollars', sign: '$', decimals: 2 }
export const tokens = (name: string, decimals: number): AmountUnit => ({ name, decimals })
/** Read as hundredths of a percent. */
export const PERCENT: AmountUnit = { name: '%', decimals: 2 }

type TypedAmount = { readonly amount: bigint } | { readonly why: string }

const NOT_READ = 'Type the amount in digits, such as 1234.50.'

/** "1,234.50", "1.234,50", "1'234" → digits with a point before the decimals; null if it is not a number. */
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

/** The typed amount, or why it can't be read; null for an empty text. */
export function readAmount(text: string, { name, sign, decimals, instead }: AmountUnit): TypedAmount | null {
  if (text.trim() === '') return null
  if (text.includes('$') && !sign) return { why: `This is an amount in ${name}, not in dollars.` }
  const plain = plainDigits(text.replace('$', ''))
  if (plain === null) return { why: NOT_READ }
  const [whole = '0', fraction = ''] = plain.split('.')
  if (decimals === 0 && fraction !== '') return { why: `Whole ${name} only. ${instead ?? 'Type a whole number.'}` }
  const meant = fraction.replace(/0+$/, '')
  // To half the world, "1.500" dollars are one thousand five hundred.
  const isUnclear = fraction.length === 3 && decimals < 3
  if (meant.length > decimals || isUnclear)
    return { why: `At most ${decimals} decimal${decimals === 1 ? '' : 's'}, please.` }
  return { amount: BigInt(whole + meant.padEnd(decimals, '0')) }
}

/** What is wrong with a typed amount; null if it can be read, or if there is none. */
export function whyNot(text: string, unit: AmountUnit): string | null {
  const read = readAmount(text, unit)
  return read && 'why' in read ? read.why : null
}

/** The amount typed so far, for everything around its field; 0 as long as it is not an amount. */
export function amountIn(text: string, unit: AmountUnit): bigint {
  const read = readAmount(text, unit)
  return read && 'amount' in read ? read.amount : 0n
}

/**
 * The typed amount in the smallest unit, for a form to go on with. If there is none, throws the sentence that the user
 * needs.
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

/** Cents as whole dollars, for records that hold no cents: 1250 → 13. What costs something never becomes free. */
export const wholeDollars = (cents: number): number => (cents > 0 ? Math.max(1, Math.round(cents / 100)) : 0)

const partsOf = (amount: bigint, decimals: number): [whole: string, fraction: string] => {
  const digits = amount.toString().padStart(decimals + 1, '0')
  const point = digits.length - decimals
  return [digits.slice(0, point), digits.slice(point).replace(/0+$/, '')]
}

/** The amount as it was understood: "150,000 sats", "$1,234.50", "0.5 BSV". */
export function amountText(amount: bigint, { name, sign, decimals }: AmountUnit): string {
  const [whole, fraction] = partsOf(amount, decimals)
  const shown = sign ? fraction.padEnd(2, '0') : fraction
  const number = `${whole.replace(/\B(?=(\d{3})+$)/g, ',')}${shown && `.${shown}`}`
  return sign ? `${sign}${number}` : `${number} ${name}`
}

/** An amount as fields and services take it: 150000000n of BSV → "1.5". */
export function plainAmount(amount: bigint, { decimals }: Pick<AmountUnit, 'decimals'>): string {
  const [whole, fraction] = partsOf(amount, decimals)
  return fraction ? `${whole}.${fraction}` : whole
}

/** "This is 2,500 BSV.", for amounts that could be read in another way; null for plain digits. */
export function readingNote(text: string, unit: AmountUnit): string | null {
  const read = /^\s*\d*\.?\d*\s*$/.test(text) ? null : readAmount(text, unit)
  return read && 'amount' in read ? `This is ${amountText(read.amount, unit)}.` : null
}
