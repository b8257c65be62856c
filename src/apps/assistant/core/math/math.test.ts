/*
 * Types lines into the calculator and compares its complete answers, so one case covers cutting
 * into tokens, evaluating, converting units and formatting. One table lists lines with the text
 * they must give, another lists lines with the error they must cause. The remaining tests compare
 * a long power with BigInt's own result and check the table of units for repeated or unreadable
 * words.
 */
import { describe, expect, test } from 'vitest'
import { UNIT_TABLE } from './unit-table.ts'
import { workOut } from './work-out.ts'

/**
 * Some answers show how values are held. 2/7 ends in 285 because its float is cut, not rounded,
 * after 15 decimals. round(-2.5) is exact and goes away from zero to -3, but with 0*pi in it the
 * value is a float, and Math.round takes -2.5 to -2. 36 km/h falls just short of 10 because the
 * unit's size is a decimal that ends.
 */
const answers: [typed: string, answer: string][] = [
  ['what is 0.1 + 0.2?', '0.1 + 0.2 = 0.3'],
  ['Calculate 6 * 7 = ?', '6 * 7 = 42'],
  ['1/3', '1/3 = about 0.333333333333333 (exactly 1/3)'],
  ['2/7', '2/7 = about 0.285714285714285 (exactly 2/7)'],
  ['12,345 + 1', '12,345 + 1 = 12,346'],
  ['-2^2', '-2^2 = -4'],
  ['2^-1', '2^-1 = 0.5'],
  ['2^3^2', '2^3^2 = 512'],
  ['20% of 50', '20% of 50 = 10'],
  ['5 % 3', '5 % 3 = 0.15'],
  ['2 pi', '2 pi = about 6.28318530717959'],
  ['3! 2', '3! 2 = 12'],
  ['sin(30 deg)', 'sin(30 deg) = about 0.5'],
  ['7 mod -3', '7 mod -3 = -2'],
  ['-7 mod 3', '-7 mod 3 = 2'],
  ['7 × 6 ÷ 2 − 1', '7 × 6 ÷ 2 − 1 = 20'],
  ['sqrt(16/9)', 'sqrt(16/9) = about 1.33333333333333 (exactly 4/3)'],
  ['sqrt(2)', 'sqrt(2) = about 1.4142135623731'],
  ['cbrt(-27)', 'cbrt(-27) = -3'],
  ['round(-2.5)', 'round(-2.5) = -3'],
  ['round(0*pi - 2.5)', 'round(0*pi - 2.5) = about -2'],
  ['round(2/3, 2)', 'round(2/3, 2) = 0.67'],
  ['floor(-1/2) + ceil(-1/2)', 'floor(-1/2) + ceil(-1/2) = -1'],
  ['log(8, 2)', 'log(8, 2) = about 3'],
  // In functions of several values, every comma separates two values. But if some commas have a space after them, only
  // those do.
  ['max(100,200)', 'max(100,200) = 200'],
  ['min(5,100)', 'min(5,100) = 5'],
  ['max(1,500, 2,300)', 'max(1,500, 2,300) = 2,300'],
  ['max((1,500), 2)', 'max((1,500), 2) = 1,500'],
  ['sqrt(1,000,000) + 1,000', 'sqrt(1,000,000) + 1,000 = 2,000'],
  // Very small numbers keep their digits, and very large ones have an exact root.
  ['2^-60', '2^-60 = about 8.67361737988404e-19'],
  ['ln(1e-20)', 'ln(1e-20) = about -46.0517018598809'],
  ['max(1e-20, 2e-20)', 'max(1e-20, 2e-20) = 0.00000000000000000002'],
  ['1 nm in light years', '1 nm = about 1.05700083402462e-25 light years'],
  ['sqrt(10^400) / 10^198', 'sqrt(10^400) / 10^198 = 100'],
  // Units.
  ['5 km in miles', '5 km = about 3.10685596118667 (exactly 78125/25146) mi'],
  ['36 km/h in m/s', '36 km/h = 9.99999999999999999972 m/s'],
  ['100 F in C', '100 F = about 37.7777777777778 (exactly 340/9) °C'],
  ['-40°C as fahrenheit', '-40°C = -40 °F'],
  ['(1 + 1) kilos to g', '(1 + 1) kilos = 2,000 g'],
  ['$840 in bsv', '$840 = 33.6 BSV (at $25.00 a BSV)'],
  ['1 BSV to dollars', '1 BSV = 25 USD (at $25.00 a BSV)'],
]
// The price is 4,000,000 satoshis a dollar, so a BSV of 100,000,000 satoshis costs $25.00, and
// $840 is 33.6 BSV.
test.each(answers)('works out "%s"', (typed, answer) => expect(workOut(typed, 4_000_000)).toBe(answer))

/**
 * Several cases sit just past a limit: 251 times "1+" is 502 characters where 500 are allowed.
 * 10^401 is still exact, but its root isn't whole and its float is infinite. 1000! has 2,568
 * digits and is allowed, while its square has more than 5,000.
 */
const refusals: [typed: string, why: string][] = [
  [' = ?', 'There was nothing to work out.'],
  ['1+'.repeat(251), 'That is too long to work out.'],
  ['2 +', 'Something is missing at the end.'],
  ['2 3)', '")" is out of place.'],
  ['(2', 'Expected ")".'],
  ['2 & 3', '"&" is not something math reads.'],
  ['2 constructor', '"constructor" is not something math knows.'],
  ['sqrt 4', '"sqrt" is not something math knows.'],
  ['sqrt(-4)', 'That has no real answer.'],
  ['1001!', 'That factorial is too big to write out.'],
  ['2.5!', 'A factorial needs a whole number, 0 or more.'],
  ['pi mod 0', 'That divides by zero.'],
  ['5 mod 0', 'That divides by zero.'],
  ['0^-1', 'That divides by zero.'],
  ['1e401', 'That number is too big to work with.'],
  ['2^10000', 'That number is too big to work with.'],
  ['sqrt(10^401)', 'That number is too big to work with.'],
  ['1000! * 1000!', 'That number is too big to write out.'],
  ['5 kg in m', 'Those are not the same kind of thing (mass and length).'],
  ['10 usd in sats', "Dollars need the day's price of BSV, and it could not be read."],
]
// The null price matters only to the line about dollars. With a string, toThrow accepts any
// message that contains it.
test.each(refusals)('refuses to work out "%s"', (typed, why) => expect(() => workOut(typed, null)).toThrow(why))

test('2^1000 is written out in full', () => {
  // Removing all but digits also drops the grouping commas, but leaves the "21000" of the repeated
  // question in front, which is cut off before comparing.
  expect(workOut('2^1000', null).replace(/\D/g, '').slice('21000'.length)).toBe(String(2n ** 1000n))
})

describe('the table of units', () => {
  const aliases = UNIT_TABLE.flatMap(([, , , names]) => names.split('|'))

  test('no word means two units', () => {
    // The set is as long as the list only if no word repeats. A repeated word would go unnoticed
    // elsewhere, since the Map built from this table keeps the last entry. Both counts change when
    // units or words are added.
    expect([UNIT_TABLE.length, aliases.length, new Set(aliases).size]).toEqual([82, 294, 294])
  })

  test('every word for a unit is understood after an amount', () => {
    // Converting a unit to itself must give back exactly 2. A size that wasn't a plain decimal
    // would give "about 2" and be listed here too.
    const wrong = UNIT_TABLE.flatMap(([, , name, names]) =>
      names.split('|').filter((alias) => !workOut(`2 ${alias} in ${alias}`, null).endsWith(`= 2 ${name}`)),
    )
    expect(wrong).toEqual([])
  })
})
