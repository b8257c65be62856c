// Exact values: fractions of big integers in lowest terms, with a positive denominator.
import { invalid } from '#common/errors.ts'

export interface Rational {
  readonly n: bigint
  readonly d: bigint
}

/** The most digits that a sum or product may have, numerator and denominator together. */
const DIGIT_LIMIT = 5000
const FLOAT_DIGITS = 15
/** For values below this, 15 decimal places would hold too few digits. */
const SMALL = { n: 1n, d: 10n ** 6n }

export const size = (n: bigint): bigint => (n < 0n ? -n : n)
export const digits = (n: bigint): number => size(n).toString().length

function commonDivisor(a: bigint, b: bigint): bigint {
  let x = size(a)
  let y = size(b)
  while (y > 0n) [x, y] = [y, x % y]
  return x
}

export function rational(n: bigint, d = 1n): Rational {
  if (d === 0n) throw invalid('That divides by zero.')
  const by = commonDivisor(n, d) * (d < 0n ? -1n : 1n)
  return { n: n / by, d: d / by }
}

/** Returns the same value; fails if it is too long to write out. */
function held(value: Rational): Rational {
  if (digits(value.n) + digits(value.d) > DIGIT_LIMIT) throw invalid('That number is too big to write out.')
  return value
}

export const sum = (a: Rational, b: Rational): Rational => held(rational(a.n * b.d + b.n * a.d, a.d * b.d))
export const difference = (a: Rational, b: Rational): Rational => held(rational(a.n * b.d - b.n * a.d, a.d * b.d))
export const product = (a: Rational, b: Rational): Rational => held(rational(a.n * b.n, a.d * b.d))
export const quotient = (a: Rational, b: Rational): Rational => held(rational(a.n * b.d, a.d * b.n))

/** Below 0 if a is less than b, 0 if they are equal, above 0 if a is more. */
export const compare = (a: Rational, b: Rational): number =>
  Number(a.n * b.d - b.n * a.d > 0n) - Number(a.n * b.d < b.n * a.d)

/** What is left when a is divided by b, with the sign of b. */
export function remainder(a: Rational, b: Rational): Rational {
  if (b.n === 0n) throw invalid('That divides by zero.')
  const over = a.n * b.d
  const by = b.n * a.d
  const rest = over % by
  return rational(rest !== 0n && rest < 0n !== by < 0n ? rest + by : rest, a.d * b.d)
}

/** The value as a float, with 15 decimal places or, if it is very small, at least 15 digits. */
export function floatOf({ n, d }: Rational): number {
  if (n !== 0n && compare({ n: size(n), d }, SMALL) < 0) {
    const places = digits(d) - digits(n) + FLOAT_DIGITS + 1
    return Number(`${(n * 10n ** BigInt(places)) / d}e-${places}`)
  }
  return Number(n / d) + Number(((n % d) * 10n ** BigInt(FLOAT_DIGITS)) / d) / 10 ** FLOAT_DIGITS
}

/** The k-th root of a number that is not negative; null if the root is not whole. */
function wholeRoot(of: bigint, k: bigint): bigint | null {
  if (of < 2n) return of
  // Newton's method: begin above the root, and each step comes closer. It ends at the root, rounded down.
  let root = 1n << (BigInt(of.toString(2).length) / k + 1n)
  for (;;) {
    const next = ((k - 1n) * root + of / root ** (k - 1n)) / k
    if (next >= root) break
    root = next
  }
  return root ** k === of ? root : null
}

/** The exact k-th root, or null. */
export function exactRoot({ n, d }: Rational, k: 2n | 3n): Rational | null {
  const over = wholeRoot(size(n), k)
  const under = wholeRoot(d, k)
  return over === null || under === null ? null : { n: n < 0n ? -over : over, d: under }
}
