// Amounts as the partner wrote them, digit for digit: a coin with 18 decimals does not fit a JavaScript number.
import { Failure } from '#common/errors.ts'
import { parseJson, pick } from '#common/json.ts'

const NUMBER = String.raw`-?\d+(?:\.\d+)?(?:[eE][+-]?\d+)?`
const WHOLE_NUMBER = new RegExp(`^${NUMBER}$`)
/** More places than any coin has; a larger exponent would fill the memory with zeros. */
const MOST_PLACES = 400

/** "1.2345e3" → "1234.5", "00012" → "12", 1e-7 → "0.0000001". */
export function exactDecimal(value: unknown): string {
  const text = String(value).trim()
  const [mantissa = '', exponent = '0'] = text.toLowerCase().split('e')
  const [whole = '', fraction = ''] = mantissa.replace('-', '').split('.')
  const point = whole.length + Number(exponent)
  if (!WHOLE_NUMBER.test(text) || Math.abs(point) > MOST_PLACES) throw new Failure('invalid', 'That is not a number.')
  const digits = '0'.repeat(Math.max(0, 1 - point)) + (whole + fraction).padEnd(point, '0')
  const at = Math.max(point, 1)
  const before = digits.slice(0, at).replace(/^0+(?=\d)/, '')
  const after = digits.slice(at).replace(/0+$/, '')
  return `${text.startsWith('-') ? '-' : ''}${before}${after && `.${after}`}`
}

/** The exact text of a top-level number in a JSON answer, or null. */
export function jsonDecimal(raw: string, key: string): string | null {
  const value = pick(parseJson(raw), key)
  if (typeof value === 'string') return WHOLE_NUMBER.test(value.trim()) ? exactDecimal(value) : null
  if (typeof value !== 'number' || !Number.isFinite(value)) return null
  const name = JSON.stringify(key).replace(/[\\^$.*+?()[\]{}|]/g, '\\$&')
  const written = raw.matchAll(new RegExp(`${name}\\s*:\\s*(${NUMBER})`, 'g'))
  for (const [, number] of written) if (Number(number) === value) return exactDecimal(number)
  return null
}

/** How many places an exact decimal has after its point. */
export const placesOf = (decimal: string): number => decimal.split('.')[1]?.length ?? 0
