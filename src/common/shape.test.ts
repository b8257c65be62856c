import { expect, test } from 'vitest'
import { allOf, as, bookOf, count, either, listOf, number, oneOf, or, orNull, readAs, record, text } from './shape.ts'

const Message = record({ id: number, body: text, name: orNull(text) })

test.each([
  [
    'a row that is none is left out',
    listOf(Message),
    [null, 7, { id: 1, body: 'hi', more: 1 }],
    [{ id: 1, body: 'hi', name: null }],
  ],
  ['no list is an empty one', listOf(Message), { a: 1 }, []],
  ['one odd output spoils the payment', allOf(count), [1, -1], null],
  ['a missing field that must be there', Message, { id: 1 }, null],
  ['an inherited field is missing', record({ toString: orNull(either(text, number)) }), {}, { toString: null }],
  ['no number is NaN', number, Number.NaN, null],
  ['a kind that nobody knows', or(oneOf('open', 'closed'), 'closed'), 'ajar', 'closed'],
  ['read on', as(text, (digits) => BigInt(digits)), '12', 12n],
  ['a book', bookOf(count), { a: 1, b: 'x' }, new Map([['a', 1]])],
])('%s', (_, shape, value, expected) => {
  expect(readAs<unknown>(shape, value)).toEqual(expected)
})
