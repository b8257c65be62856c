// Numbers as short texts. Digits are always written the en-US way.

const grouped = new Intl.NumberFormat('en-US')
const whole = new Intl.NumberFormat('en-US', { maximumFractionDigits: 0 })

/** 1234567 → "1,234,567"; a fraction keeps at most three digits. */
export const groupDigits = (n: number): string => grouped.format(n)

/** 1234.4 → "1,234". */
export const groupWhole = (n: number): string => whole.format(n)

/** "1 parcel", "2,180 parcels". */
export const counted = (count: number, noun: string): string => `${groupDigits(count)} ${noun}${count === 1 ? '' : 's'}`

export const cutZeros = (text: string): string => (text.includes('.') ? text.replace(/\.?0+$/, '') : text)

/** 12 → "₁₂". */
const subscriptDigits = (n: number): string =>
  String(n).replace(/\d/g, (digit) => String.fromCharCode(0x2080 + Number(digit)))

/**
 * A price of any size in few characters: 1234.4 → "1,234", 0.5 → "0.5", 0.0000123 → "0.0₄123" (four zeros, then 123).
 */
export function formatSmallNumber(n: number, digits = 3): string {
  if (!Number.isFinite(n) || n <= 0) return '0'
  if (n >= 1000) return groupWhole(n)
  if (n >= 1) return n.toFixed(n < 100 ? 2 : 1)
  if (n >= 0.001) return cutZeros(n.toPrecision(digits))
  const [mantissa = '', exponent] = n.toExponential(digits - 1).split('e-')
  return `0.0${subscriptDigits(Number(exponent) - 1)}${cutZeros(mantissa).replace('.', '')}`
}

const UNITS = [
  { size: 1e9, sign: 'B', decimals: 2 },
  { size: 1e6, sign: 'M', decimals: 1 },
  { size: 1e3, sign: 'K', decimals: 1 },
]

/** 2000 → "2K", 1234567 → "1.2M", 12.345 → "12.35". */
export function formatCompact(n: number): string {
  const unit = UNITS.find(({ size }) => Math.abs(n) >= size)
  if (!unit) return String(Number(n.toFixed(2)))
  return `${(n / unit.size).toFixed(n % unit.size === 0 ? 0 : unit.decimals)}${unit.sign}`
}

/** A change given as a fraction: 0.0123 → "+1.23%", −0.25 → "-25.0%". */
export function formatChangePct(fraction: number | null | undefined): string {
  if (!isNumber(fraction)) return '—'
  return `${fraction > 0 ? '+' : ''}${(fraction * 100).toFixed(Math.abs(fraction) < 0.1 ? 2 : 1)}%`
}

/** A change given in percent: 1.2 → "▲ 1.20%". */
export const changeText = (percent: number, space = ' ', decimals = 2): string =>
  `${percent >= 0 ? '▲' : '▼'}${space}${Math.abs(percent).toFixed(decimals)}%`

/** The style class that colours a change. */
export function changeClass(fraction: number | null | undefined): 'mf-up' | 'mf-dn' | 'mf-flat' {
  if (!isNumber(fraction) || fraction === 0) return 'mf-flat'
  return fraction > 0 ? 'mf-up' : 'mf-dn'
}

const isNumber = (value: number | null | undefined): value is number => Number.isFinite(value)

/** 7 → "07". */
export const twoDigits = (n: number): string => String(n).padStart(2, '0')
