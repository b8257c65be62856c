import { expect, test } from 'vitest'
import { allOf, as, bookOf, count, either, listOf, number, oneOf, or, orNull, readAs, record, text } from './shape.ts'

const Message = record({ id: number, body: text, name: orNull(text) })

test.each([
  [
    'an invalid row is left out of a list',
    listOf(Message),
    [null, 7, { id: 1, body: 'hi', more: 1 }],
    [{ id: 1, body: 'hi', name: null }],
  ],
  ['something that is not a list is read as an empty one', listOf(Message), { a: 1 }, []],
  ['one invalid entry makes a strict list invalid', allOf(count), [1, -1], null],
  ['a record without a required field is invalid', Message, { id: 1 }, null],
  ['an inherited field counts as missing', record({ toString: orNull(either(text, number)) }), {}, { toString: null }],
  ['NaN is not a number', number, Number.NaN, null],
  ['an unknown kind becomes the default', or(oneOf('open', 'closed'), 'closed'), 'ajar', 'closed'],
  ['a text can be turned into something else', as(text, (digits) => BigInt(digits)), '12', 12n],
  ['a book leaves out invalid entries', bookOf(count), { a: 1, b: 'x' }, new Map([['a', 1]])],
])('%s', (_, shape, value, expected) => {
  expect(readAs<unknown>(shape, value)).toEqual(expected)
})
