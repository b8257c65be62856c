import { expect, test } from 'vitest'
import { feeOf, pieceSizeOf, piecesOf } from './numbers.ts'

const cases: [read: (text: string) => number, text: string, number: number][] = [
  [feeOf, '', 100],
  [feeOf, '99', 100],
  [feeOf, '155', 155],
  [feeOf, '6000', 5_000],
  [piecesOf, '9', 8],
  [piecesOf, '2.6', 3],
  [piecesOf, 'none', 0],
  [pieceSizeOf, '0.05', 5_000_000],
  [pieceSizeOf, '-1', 0],
  [pieceSizeOf, '', 0],
]
test.each(cases)('%o of %j is %i', (read, text, number) => expect(read(text)).toBe(number))
