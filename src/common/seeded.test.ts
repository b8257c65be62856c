/*
 * Pins the exact numbers that the hashes and generators give, because whatever is drawn from them
 * would look different after a change.
 */
import { expect, test } from 'vitest'
import {
  hash128,
  hashCodePoints,
  hashUnit,
  hashUtf8,
  hashUtf16,
  mixed,
  mulberry32,
  sfc32,
  xorshift32,
} from './seeded.ts'

test('the same text gives the same numbers on every device', () => {
  expect(hashUtf16('abc/u')).toBe(0x63e20e9b)
  expect(mixed(0x63e20e9b)).toBe(0xd35f68a5)
  expect(hashUnit('abc', 'u')).toBe(0xd35f68a5 / 2 ** 32)
  expect(hashUtf16('avatar-1/guest')).toBe(3085828957)
})

test('a text beyond ASCII has another hash in each form', () => {
  const forms = [hashUtf16, hashUtf8, hashCodePoints]
  expect(new Set(forms.map((hash) => hash('plain'))).size).toBe(1)
  // The same text is 6 bytes in UTF-8, 3 units in UTF-16 and 2 code points, so each form hashes
  // another list.
  expect(new Set(forms.map((hash) => hash('é🦊'))).size).toBe(3)
})

test('the random generators never change their numbers', () => {
  const one = mulberry32(1)
  // The seed 0 is replaced by 1. The shifts turn that into 8193 and then 270369, the first draw
  // below.
  const two = xorshift32(0)
  expect([one(), one()].map((draw) => Math.round(draw * 1e9))).toEqual([627073941, 2735721])
  expect([two(), two()].map((draw) => Math.round(draw * 2 ** 32))).toEqual([270369, 67634689])
})

test('a text always gives the same 128-bit hash, and the same draws from it', () => {
  const [a, b, c, d] = hash128('abc')
  expect([a, b, c, d]).toEqual([1181011423, 3391175241, 387334094, 2605959256])
  const next = sfc32([a, b, c, d + 1])
  expect([next(), next(), next()]).toEqual([2883178625, 895496556, 1032187908])
})
