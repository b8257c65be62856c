import { expect, test } from 'vitest'
import { amountOf, amountText, BSV, readAmount, SATS, tokens, USD } from './typed-amount.ts'

const LANT = tokens('LANT', 3)
const NO_PARTS = 'There are no parts of sats. Type all digits, without a point.'
const NOT_READ = 'Type the amount in digits, such as 1234.50.'

test.each([
  ['150000', SATS, '150,000 sats'],
  ['150,000', SATS, '150,000 sats'],
  ['1,234,567', SATS, '1,234,567 sats'],
  ['1.234.567', SATS, '1,234,567 sats'],
  ['150 000', SATS, '150,000 sats'],
  ['150.000', SATS, NO_PARTS],
  ['0.5', SATS, NO_PARTS],
  ['0,5', SATS, NO_PARTS],
  ['0,05', BSV, '0.05 BSV'],
  ['0.00000001', BSV, '0.00000001 BSV'],
  ['0.000000001', BSV, 'At most 8 decimals, please.'],
  ['0.100000000000', BSV, '0.1 BSV'],
  ['1,000', BSV, '1,000 BSV'],
  ['0,500', BSV, '0.5 BSV'],
  ['.5', BSV, '0.5 BSV'],
  ['5.', BSV, '5 BSV'],
  ['58,00', USD, '$58.00'],
  ['$1,234.50', USD, '$1,234.50'],
  ['1.234,50', USD, '$1,234.50'],
  ["1'234.5", USD, '$1,234.50'],
  ['1,234.505', USD, 'At most 2 decimals, please.'],
  ['12.5', LANT, '12.5 LANT'],
  ['1,2,3', USD, NOT_READ],
  ['1.2.3', USD, NOT_READ],
  ['12,34,567', USD, NOT_READ],
  ['five', USD, NOT_READ],
  ['-5', USD, NOT_READ],
  ['1e3', BSV, NOT_READ],
  ['0x10', SATS, NOT_READ],
  ['.', BSV, NOT_READ],
])('%s as %j', (typed, unit, understood) => {
  const read = readAmount(typed, unit)
  expect(read && ('why' in read ? read.why : amountText(read.amount, unit))).toBe(understood)
})

test('a form goes on with a whole number, or says what is missing', () => {
  expect(amountOf('58,00', USD)).toBe(5800)
  expect(() => amountOf('', USD, { missing: 'Name its price.' })).toThrow('Name its price.')
  expect(() => amountOf('0', SATS)).toThrow('Say how much.')
  expect(() => amountOf('99999999999999', BSV)).toThrow('That is more than there is.')
})
