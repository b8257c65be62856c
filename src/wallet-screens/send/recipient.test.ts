import { expect, test } from 'vitest'
import { recipientOf } from './recipient.ts'

test.each([
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk', 'address'],
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lm', 'mistyped'],
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn40k', 'unknown'],
  ['$ann_1', 'person'],
  ['#12', 'person'],
  ['ann@wallet.invalid', 'person'],
  ['ann@shop.vyk', 'person'],
  [`02${'ab'.repeat(32)}`, 'person'],
  ['abcdefghijklmnopqrstu', 'unknown'],
  ['$ann.b@example.com', 'paymail'],
  ['ann.b@wallet.invalid', 'unknown'],
  ['mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn', 'test-address'],
  ['  ', 'nobody'],
])('%s is %s', (text, kind) => expect(recipientOf(text)).toBe(kind))
