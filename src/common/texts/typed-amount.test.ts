import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { amountIn, amountOf, amountText, BSV, readingNote, SATS, tokens, USD, whyNot } from './typed-amount.ts'

/** How the phone's language writes 12345.5. */
const phoneWrites = (text: string) => vi.spyOn(Number.prototype, 'toLocaleString').mockReturnValue(text)
beforeEach(() => void phoneWrites('12,345.5'))
afterEach(() => void vi.restoreAllMocks())

const LANT = tokens('LANT', 3)
const NO_PARTS = 'Whole sats only. Type the number without a point.'
const TWO = 'At most 2 decimals, please.'
const THREE = 'At most 3 decimals, please.'
const notDollars = (unit: string) => `This is an amount in ${unit}, not in dollars.`
const NOT_READ = 'Type the amount in digits, such as 1234.50.'

/**
 * What each kind of field makes of a typed text: fields for satoshis, BSV, dollars, and a coin with three decimals. The
 * result is an amount, or the message that the user sees.
 */
const UNITS = [SATS, BSV, USD, LANT] as const
const TABLE: readonly (readonly [typed: string, sats: string, bsv: string, dollars: string, coins: string])[] = [
  ['150000', '150,000 sats', '150,000 BSV', '$150,000.00', '150,000 LANT'],
  ['150,000', '150,000 sats', '150,000 BSV', '$150,000.00', '150,000 LANT'],
  ['150 000', '150,000 sats', '150,000 BSV', '$150,000.00', '150,000 LANT'],
  ['150.000', NO_PARTS, '150 BSV', TWO, '150 LANT'],
  ['1.234.567', '1,234,567 sats', '1,234,567 BSV', '$1,234,567.00', '1,234,567 LANT'],
  ['1,000', '1,000 sats', '1,000 BSV', '$1,000.00', '1,000 LANT'],
  ['0,500', NO_PARTS, '0.5 BSV', TWO, '0.5 LANT'],
  ['0,05', NO_PARTS, '0.05 BSV', '$0.05', '0.05 LANT'],
  ['0.5', NO_PARTS, '0.5 BSV', '$0.50', '0.5 LANT'],
  ['.5', NO_PARTS, '0.5 BSV', '$0.50', '0.5 LANT'],
  ['5.', '5 sats', '5 BSV', '$5.00', '5 LANT'],
  ['58,00', NO_PARTS, '58 BSV', '$58.00', '58 LANT'],
  ['1,234.50', NO_PARTS, '1,234.5 BSV', '$1,234.50', '1,234.5 LANT'],
  ['$ 1,234.50', notDollars('sats'), notDollars('BSV'), '$1,234.50', notDollars('LANT')],
  ['1.234,50', NO_PARTS, '1,234.5 BSV', '$1,234.50', '1,234.5 LANT'],
  ["1'234.5", NO_PARTS, '1,234.5 BSV', '$1,234.50', '1,234.5 LANT'],
  ['٠٫٢٥', NO_PARTS, '0.25 BSV', '$0.25', '0.25 LANT'],
  ['۱٬۹۰۰', '1,900 sats', '1,900 BSV', '$1,900.00', '1,900 LANT'],
  ['१५', '15 sats', '15 BSV', '$15.00', '15 LANT'],
  ['0.00000001', NO_PARTS, '0.00000001 BSV', TWO, THREE],
  ['0.000000001', NO_PARTS, 'At most 8 decimals, please.', TWO, THREE],
  ['0.100000000000', NO_PARTS, '0.1 BSV', '$0.10', '0.1 LANT'],
  ...['1,2,3', '1.2.3', '12,34,567', 'five', '1 5', '-5', '1e3', '0x10', '.'].map(
    (typed) => [typed, NOT_READ, NOT_READ, NOT_READ, NOT_READ] as const,
  ),
]
test.each(TABLE)('"%s" is %s, %s, %s or %s', (typed, ...understood) => {
  const said = UNITS.map((unit) => whyNot(typed, unit) ?? amountText(amountIn(typed, unit), unit))
  expect(said).toEqual(understood)
})

test.each([
  ['a German phone', '12.345,5', ['asked', 'asked', 'asked']],
  ['a French phone', '12\u202f345,5', ['asked', '1.5 BSV', '150 BSV']],
  ['an English phone', '12,345.5', ['1,125 BSV', '1.5 BSV', '150 BSV']],
  ['an Egyptian phone', '١٢٬٣٤٥٫٥', ['1,125 BSV', '1.5 BSV', '150 BSV']],
])('%s asks about the marks that mean something else in its language', (_, written, understood) => {
  phoneWrites(written)
  const read = (typed: string) => whyNot(typed, BSV) ?? amountText(amountIn(typed, BSV), BSV)
  expect(['1,125', '1.500', '150.000'].map((typed) => read(typed).replace(/^Is that .*/, 'asked'))).toEqual(understood)
  // These mean the same on every phone.
  expect(['1,1250', '1125', '0,125', '1.125'].map(read)).toEqual(['1.125 BSV', '1,125 BSV', '0.125 BSV', '1.125 BSV'])
  expect(amountIn('1,125', SATS)).toBe(1_125n)
})

test('a question about an amount offers two texts that are both understood', () => {
  phoneWrites('12.345,5')
  const questions = ['1,125', '1.500'].map((typed) => whyNot(typed, BSV))
  expect(questions).toEqual(['Is that 1125 or 1,1250? Type it that way.', 'Is that 1500 or 1.5000? Type it that way.'])
  expect(['1500', '1.5000'].map((typed) => amountIn(typed, BSV))).toEqual([150_000_000_000n, 150_000_000n])
})

test('an amount that can be read in two ways gets a note that says what it means', () => {
  const notes = ['2,5', '1 000', '2.5', '', 'five'].map((typed) => readingNote(typed, BSV))
  expect(notes).toEqual(['This is 2.5 BSV.', 'This is 1,000 BSV.', null, null, null])
})

test('a form gets a whole number, or an error that says what is wrong', () => {
  expect(amountOf('58,00', USD)).toBe(5800)
  expect(() => amountOf('', USD, { missing: 'Name its price.' })).toThrow('Name its price.')
  expect(() => amountOf('0', SATS)).toThrow('Say how much.')
  expect(() => amountOf('99999999999999', BSV)).toThrow('That is more than there is.')
})
