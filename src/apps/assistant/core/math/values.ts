// What the calculator works with: exact values as long as possible, then floats.

import { invalid } from '#common/errors.ts'
import {
  compare,
  difference,
  digits,
  exactRoot,
  floatOf,
  product,
  quotient,
  type Rational,
  rational,
  remainder,
  size,
  sum,
} from './rational.ts'

/**
 * The float is present even beside an exact value, so an operation can go on in floats as soon as
 * one side has no fraction.
 */
export interface MathValue {
  /** The exact value; null if only the float `f` is known. */
  readonly q: Rational | null
  /**
   * Can be infinite while `q` is still exact, as for 10^400.
   */
  readonly f: number
}

const WHOLE_POWER_MAX = 100_000n
const POWER_DIGITS_MAX = 5000n
const FACTORIAL_MAX = 1000n
const PLACES_MAX = 30

export const exact = (q: Rational): MathValue => ({ q, f: floatOf(q) })
export const inexact = (f: number): MathValue => ({ q: null, f })

const noAnswer = () => invalid('That has no real answer.')
const tooBig = () => invalid('That number is too big to work with.')
const byZero = () => invalid('That divides by zero.')

type Two = (a: MathValue, b: MathValue) => MathValue

/**
 * Makes one operation from an exact and a float version. The exact one runs only if both sides are
 * exact; a single float makes the result a float.
 */
const either =
  (exactly: (a: Rational, b: Rational) => Rational, roughly: (a: number, b: number) => number): Two =>
  (a, b) =>
    a.q && b.q ? exact(exactly(a.q, b.q)) : inexact(roughly(a.f, b.f))

/**
 * The fraction decides if there is one: 1e-400 has the float 0 but is not zero, so dividing by it
 * is allowed.
 */
const isZero = ({ q, f }: MathValue): boolean => (q ? q.n === 0n : f === 0)
const unlessByZero =
  (work: Two): Two =>
  (a, b) => {
    // Checked before the work because floats don't fail here: 1 / 0 would be Infinity.
    if (isZero(b)) throw byZero()
    return work(a, b)
  }

export const add = either(sum, (a, b) => a + b)
export const subtract = either(difference, (a, b) => a - b)
export const multiply = either(product, (a, b) => a * b)
export const divide = unlessByZero(either(quotient, (a, b) => a / b))
/** 7 mod -3 is -2. */
export const modulo = unlessByZero(either(remainder, (a, b) => a - b * Math.floor(a / b)))

const HUNDRED = exact(rational(100n))
export const percent = (a: MathValue): MathValue => divide(a, HUNDRED)
export const negate = (a: MathValue): MathValue => subtract(exact(rational(0n)), a)
export const inDegrees = (a: MathValue): MathValue => inexact((a.f * Math.PI) / 180)

export function factorial({ q }: MathValue): MathValue {
  // A value without a fraction fails this test too, so a float is refused even if it looks whole.
  if (q?.d !== 1n || q.n < 0n) throw invalid('A factorial needs a whole number, 0 or more.')
  if (q.n > FACTORIAL_MAX) throw invalid('That factorial is too big to write out.')
  let result = 1n
  // Begins at 2, so 0! and 1! stay 1.
  for (let n = 2n; n <= q.n; n++) result *= n
  return exact(rational(result))
}

/** The exact power; null if it would be too long, or if the exponent is not a whole number. */
function exactPower(base: Rational, { n, d }: Rational): Rational | null {
  const times = size(n)
  const longest = BigInt(Math.max(digits(base.n), digits(base.d)))
  // A power has at most the digits of its base times the exponent, so this refuses long results
  // before the costly work: 2^1000 counts as 1000 digits, 2^10000 as 10000.
  if (d !== 1n || times > WHOLE_POWER_MAX || longest * times > POWER_DIGITS_MAX) return null
  const raised = [base.n ** times, base.d ** times] as const
  // A negative exponent swaps the two parts: 2^-1 is 1/2. For 0^-1 the new denominator is 0, which
  // rational() refuses.
  return n < 0n ? rational(raised[1], raised[0]) : rational(...raised)
}

export function powerOf(base: MathValue, exponent: MathValue): MathValue {
  // Without an exact power the floats decide: (-8)^(1/3) gives NaN and has no real answer, and
  // 2^10000 gives Infinity and is too big.
  const power = base.q && exponent.q && exactPower(base.q, exponent.q)
  if (power) return exact(power)
  const result = base.f ** exponent.f
  if (Number.isNaN(result)) throw noAnswer()
  if (!Number.isFinite(result)) throw tooBig()
  return inexact(result)
}

type Rounding = 'round' | 'floor' | 'ceil'

function roundExactly({ n, d }: Rational, places: number, mode: Rounding): Rational {
  // Places are rounded to a whole number and kept from 0 to 30; NaN counts as 0.
  const scale = 10n ** BigInt(Math.min(PLACES_MAX, Math.max(0, Math.round(places) || 0)))
  // BigInt division cuts toward zero and the rest keeps the sign of n, so each mode only has to
  // decide on one more step. For -5/2 the whole is -2 and the rest -1; twice 1 reaches 2, so
  // "round" steps away from zero to -3. For 2/3 with 2 places, 200/3 is 66 with rest 2, which
  // gives 67/100.
  const whole = (n * scale) / d
  const rest = (n * scale) % d
  const away = rest < 0n ? -1n : 1n
  const step = {
    floor: rest < 0n ? -1n : 0n,
    ceil: rest > 0n ? 1n : 0n,
    round: size(rest) * 2n >= d ? away : 0n,
  }[mode]
  return rational(whole + step, scale)
}

const roundTo = ({ q, f }: MathValue, places: number, mode: Rounding): MathValue =>
  q ? exact(roundExactly(q, places, mode)) : inexact(Math[mode](f * 10 ** places) / 10 ** places)

function root(x: MathValue, k: 2n | 3n): MathValue {
  // Only the square root refuses negative values; cbrt(-27) is -3.
  if (k === 2n && (x.q ? x.q.n < 0n : x.f < 0)) throw noAnswer()
  // Exact only if numerator and denominator both have whole roots, as 16/9 gives 4/3. Otherwise
  // the float is used, which may be infinite for a long exact value.
  const whole = x.q && exactRoot(x.q, k)
  if (whole) return exact(whole)
  const result = k === 2n ? Math.sqrt(x.f) : Math.cbrt(x.f)
  if (!Number.isFinite(result)) throw tooBig()
  return inexact(result)
}

type MathFunction = (x: MathValue, ...more: MathValue[]) => MathValue

const onFloats =
  (work: (x: number) => number): MathFunction =>
  ({ f }) =>
    real(work(f))

/**
 * Turns NaN and the infinities into an error, so ln(0) and asin(2) are refused instead of shown.
 */
function real(result: number): MathValue {
  if (!Number.isFinite(result)) throw noAnswer()
  return inexact(result)
}

/**
 * Comparing fractions keeps apart exact values whose floats are equal, such as 10^400 and 10^401,
 * which are both infinite as floats.
 */
const order = (a: MathValue, b: MathValue): number => (a.q && b.q ? compare(a.q, b.q) : a.f - b.f)

/**
 * Names are looked up in lower case, so a key with a capital letter would never be found.
 */
export const MATH_FUNCTIONS: Readonly<Record<string, MathFunction>> = {
  sqrt: (x) => root(x, 2n),
  cbrt: (x) => root(x, 3n),
  abs: ({ q, f }) => (q ? exact({ n: size(q.n), d: q.d }) : inexact(Math.abs(f))),
  round: (x, places) => roundTo(x, places?.f ?? 0, 'round'),
  floor: (x) => roundTo(x, 0, 'floor'),
  ceil: (x) => roundTo(x, 0, 'ceil'),
  // One value means base 10. With a base, two float logarithms are divided, so log(8, 2) is "about
  // 3".
  log: (x, base) => real(base ? Math.log(x.f) / Math.log(base.f) : Math.log10(x.f)),
  ln: onFloats(Math.log),
  log2: onFloats(Math.log2),
  log10: onFloats(Math.log10),
  exp: onFloats(Math.exp),
  sin: onFloats(Math.sin),
  cos: onFloats(Math.cos),
  tan: onFloats(Math.tan),
  asin: onFloats(Math.asin),
  acos: onFloats(Math.acos),
  atan: onFloats(Math.atan),
  // The reader passes at least one value, so reduce needs no starting value. Of equal values the
  // first is kept, here and in max.
  min: (...all) => all.reduce((least, one) => (order(one, least) < 0 ? one : least)),
  max: (...all) => all.reduce((most, one) => (order(one, most) > 0 ? one : most)),
}

export const MATH_CONSTANTS: Readonly<Record<string, number>> = {
  pi: Math.PI,
  π: Math.PI,
  e: Math.E,
  tau: 2 * Math.PI,
}
