import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { Card, cardLine, cardRecord, cardTitle, EMPTY_CARD, gradeText, isCardListing } from './cards.ts'

const MARA = { ...EMPTY_CARD, name: ' Mara', set: 'Spring', year: '1999', number: '4', grade: '10 ', cert: '812' }

test('the title of a card has its year, set, name, number and grade', () => {
  const graded = { ...MARA, graded: true }
  expect(cardTitle(graded)).toBe('1999 Spring Mara #4 PSA 10')
  expect(cardTitle(MARA)).toBe('1999 Spring Mara #4')
  expect([graded, MARA, { ...MARA, condition: '' }, undefined].map(gradeText)).toEqual([
    'PSA 10',
    'Near Mint',
    'raw',
    '',
  ])
  expect(cardLine(graded)).toBe('1999 Spring #4 · cert 812')
})

test('the record of a card has its grade or its condition, and is read as it was written', () => {
  const raw = { graded: false, grader: null, grade: null, cert: null, condition: 'Near Mint', year: 1999, name: 'Mara' }
  expect(cardRecord(MARA)).toMatchObject(raw)
  expect(cardRecord({ ...MARA, graded: true, year: '' })).toMatchObject({ grade: '10', condition: null, year: null })
  expect(readAs(Card, cardRecord(MARA))).toMatchObject({
    graded: false,
    grader: '',
    condition: 'Near Mint',
    year: '1999',
  })
  expect(readAs(Card, { name: { toString: 'x' }, grade: 9.5, graded: 1 })).toMatchObject({ name: '', grade: '9.5' })
})

test('a listing is only shown as a card if it has pictures of both sides', () => {
  const category = 'trading cards'
  expect([['a'], ['a', 'b']].map((imgs) => isCardListing({ category, imgs }))).toEqual([false, true])
  expect(isCardListing({ category: 'art', imgs: ['a', 'b'] })).toBe(false)
})
