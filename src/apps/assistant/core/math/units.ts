// Finds the unit that a word means, and converts amounts from one unit to another.

import { invalid } from '#common/errors.ts'
import { rational } from './rational.ts'
import { parseDecimal } from './tokens.ts'
import { UNIT_TABLE } from './unit-table.ts'
import { add, divide, exact, inexact, type MathValue, multiply, subtract } from './values.ts'

/**
 * Sizes within one kind share a base, so any two units of that kind convert through it.
 * Temperatures don't use their size.
 */
interface Unit {
  kind: string
  /** "1000" for km, because a metre has size 1. "" for dollars while the price of BSV is not known. */
  size: string
  name: string
}

const unitsOf = (names: readonly string[], unit: Unit) => names.map((name) => [name, unit] as const)

const UNITS = new Map(
  UNIT_TABLE.flatMap(([kind, size, name, aliases]) => unitsOf(aliases.split('|'), { kind, size, name })),
)
/**
 * The size only has to be filled in, since an empty one is refused; the conversion goes by the
 * name.
 */
const scale = (letter: string): Unit => ({ kind: 'temperature', size: '1', name: `°${letter}` })
const TEMPERATURES = new Map([
  ...unitsOf(['c', '°c', 'celsius', 'degc', 'centigrade'], scale('C')),
  ...unitsOf(['f', '°f', 'fahrenheit', 'degf'], scale('F')),
  ...unitsOf(['k', 'kelvin', 'kelvins'], scale('K')),
])
const DOLLARS: ReadonlySet<string> = new Set(['usd', 'dollar', 'dollars', '$'])

/**
 * Longest first, so a word is not cut short by a unit it ends with: for "-40°C", "°c" is tried
 * before "c".
 */
const BY_LENGTH = [...UNITS.keys(), ...TEMPERATURES.keys(), ...DOLLARS].sort((a, b) => b.length - a.length)

/** `satsPerUsd` is null when the day's price is not known. */
export function unitOf(word: string, satsPerUsd: number | null): Unit | null {
  const known = word.trim().replace(/\s+/g, ' ').toLowerCase()
  // Dollars are sized in satoshis. A price of 0 counts as not known, like null.
  if (DOLLARS.has(known)) return { kind: 'money', size: satsPerUsd ? String(satsPerUsd) : '', name: 'USD' }
  return TEMPERATURES.get(known) ?? UNITS.get(known) ?? null
}

/** "5 km" → 5 and "km"; "$840" → 840 and "$". */
export function splitAmountUnit(text: string): { expression: string; unit: string } | null {
  const amount = text.trim()
  if (/^\$\s*[\d.(]/.test(amount)) return { expression: amount.slice(1).trim(), unit: '$' }
  const lower = amount.toLowerCase()
  for (const unit of BY_LENGTH) {
    const before = lower.endsWith(unit) ? amount.slice(0, -unit.length) : ''
    // The character before the unit must end an amount. For "5 km", the unit "m" would leave "5
    // k", which is not accepted. A unit with nothing before it isn't either.
    if (before.trim() && /[\s\d).°]$/.test(before)) return { expression: before.trim().replace(/°$/, ''), unit }
  }
  return null
}

/**
 * A size written with only digits and points stays exact. One with an exponent, as String gives
 * for very large or small prices, becomes a float.
 */
const sizeOf = ({ size }: Unit): MathValue =>
  /^[\d.]+$/.test(size) ? exact(parseDecimal(size)) : inexact(Number(size))

const ZERO_CELSIUS = exact(parseDecimal('273.15'))
const THIRTY_TWO = exact(rational(32n))
const FAHRENHEIT = exact(rational(5n, 9n))

/**
 * Kelvin has no entry here or below, so such values pass through unchanged.
 */
const TO_KELVIN: Readonly<Record<string, (value: MathValue) => MathValue>> = {
  '°C': (value) => add(value, ZERO_CELSIUS),
  '°F': (value) => add(multiply(subtract(value, THIRTY_TWO), FAHRENHEIT), ZERO_CELSIUS),
}
const FROM_KELVIN: typeof TO_KELVIN = {
  '°C': (value) => subtract(value, ZERO_CELSIUS),
  '°F': (value) => add(divide(subtract(value, ZERO_CELSIUS), FAHRENHEIT), THIRTY_TWO),
}

/**
 * The kinds are compared before the sizes, so dollars to metres is called a mismatch even without
 * a price. Other units multiply by one size and divide by the other: 5 km is 5 * 1000 / 1609.344
 * miles.
 */
export function convert(value: MathValue, from: Unit, to: Unit): MathValue {
  if (from.kind !== to.kind) throw invalid(`Those are not the same kind of thing (${from.kind} and ${to.kind}).`)
  if (!from.size || !to.size) throw invalid("Dollars need the day's price of BSV, and it could not be read.")
  if (from.kind !== 'temperature') return divide(multiply(value, sizeOf(from)), sizeOf(to))
  // -40 °C becomes 233.15 K. For Fahrenheit, 273.15 is taken off again, -40 divided by 5/9 is -72,
  // and adding 32 gives -40.
  const kelvins = TO_KELVIN[from.name]?.(value) ?? value
  return FROM_KELVIN[to.name]?.(kelvins) ?? kelvins
}
