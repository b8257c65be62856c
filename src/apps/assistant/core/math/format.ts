// Writes results. An exact value with up to 40 decimals is written in full. Any other value begins with "about", and is
// followed by the exact fraction if that is known and short.
import type { Rational } from './rational.ts'
import type { MathValue } from './values.ts'

const DECIMALS_MAX = 40
const FRACTION_BELOW = 10n ** 12n
const DIGITS = 15

/** How many decimals the value has, or null when they don't end or are too many. */
function decimalsOf({ d }: Rational): number | null {
  let rest = d
  const most = [2n, 5n].map((factor) => {
    let count = 0
    while (count <= DECIMALS_MAX && rest % factor === 0n) {
      rest /= factor
      count++
    }
    return count
  })
  const decimals = Math.max(...most)
  return rest === 1n && decimals <= DECIMALS_MAX ? decimals : null
}

function exactDecimal({ n, d }: Rational, decimals: number): string {
  const scaled = ((n < 0n ? -n : n) * 10n ** BigInt(decimals)) / d
  const unit = 10n ** BigInt(decimals)
  const fraction = decimals > 0 ? String(scaled % unit).padStart(decimals, '0') : ''
  return `${n < 0n ? '-' : ''}${(scaled / unit).toLocaleString('en-US')}${fraction && `.${fraction}`}`
}

function formatApprox(value: number): string {
  if (!Number.isFinite(value)) return String(value)
  const size = Math.abs(value)
  if (size >= 1e21 || (size > 0 && size < 1e-6)) {
    const [mantissa = '', exponent] = value.toExponential(DIGITS - 1).split('e')
    return `${mantissa.replace(/\.?0+$/, '')}e${exponent}`
  }
  const [whole = '', fraction] = String(Number(value.toPrecision(DIGITS))).split('.')
  return whole.replace(/\B(?=(?:\d{3})+$)/g, ',') + (fraction ? `.${fraction}` : '')
}

export function formatAnswer({ q, f }: MathValue): string {
  const about = `about ${formatApprox(f)}`
  if (!q) return about
  const decimals = decimalsOf(q)
  if (decimals !== null) return exactDecimal(q, decimals)
  const isShort = q.n < FRACTION_BELOW && q.n > -FRACTION_BELOW && q.d < FRACTION_BELOW
  return isShort ? `${about} (exactly ${q.n}/${q.d})` : about
}
