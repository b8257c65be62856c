import { expect, test } from 'vitest'
import { isPathPattern } from './path-pattern.ts'

test.each(['m', "m/0'/{i}", "m/{c}/{i}'", "m/44'/236'/5'/{c}/{i}", "m/2147483647'/{i}"])('%s is a path', (text) =>
  expect(isPathPattern(text)).toBe(true),
)
test.each(['', 'm/44h/0', "44'/0'", 'm//1', 'm/', 'm/{n}', 'm/{i}/{i}', 'm/2147483648/{i}'])(
  '%j is not a path',
  (text) => expect(isPathPattern(text)).toBe(false),
)
