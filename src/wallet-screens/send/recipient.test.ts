import { expect, test } from 'vitest'
import { isNameHere, isNumber, receiverName, recipientOf, recipientText, typedReceiver } from './recipient.ts'

test.each([
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk', 'address'],
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lm', 'mistyped'],
  ['18VyyzuJsFXobWk7pg6rfX6JFRfqLTn40k', 'unknown'],
  ['$ann_1', 'person'],
  ['#12', 'person'],
  ['#١٢', 'person'],
  ['ann@wallet.invalid', 'person'],
  ['ann@shop.vyk', 'person'],
  [`02${'ab'.repeat(32)}`, 'person'],
  ['abcdefghijklmnopqrstu', 'unknown'],
  ['$ann.b@example.com', 'paymail'],
  ['ann.b@wallet.invalid', 'unknown'],
  ['mipcBbFg9gMiCh81Kj8tqqdgoZub1ZJRfn', 'test-address'],
  ['  ', 'nobody'],
])('%s is %s', (text, kind) => expect(recipientOf(text)).toBe(kind))

test.each([
  ['18Vy yzuJ sFXo bWk7 pg6r fX6J FRfq LTn4 Lk', '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk'],
  ['bitcoin:18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk?sv&amount=0.3', '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk'],
  ['bitcoin:18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk?amount=0.3&sv', '18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk'],
  ['bitcoin:18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk', 'bitcoin:18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk'],
  ['18Vy yzuJ sFXo bWk7 pg6r fX6J FRfq LTn4 Lm', '18Vy yzuJ sFXo bWk7 pg6r fX6J FRfq LTn4 Lm'],
  ['ann of ', 'ann of '],
])('%s is taken as %s', (text, taken) => expect(typedReceiver(text)).toBe(taken))

test.each(['#1207', '1207', '#١٢٠٧'])('the app can say that nobody is known as %s', (text) =>
  expect([isNameHere(text), isNumber(text)]).toEqual([true, true]),
)

test('a payment code for BTC is named as one for another coin', () =>
  expect(recipientText('unknown', 'bitcoin:18VyyzuJsFXobWk7pg6rfX6JFRfqLTn4Lk?amount=0.3')).toMatch(
    /BTC, another coin/,
  ))

test.each([
  ['#1207', 'Mira', 'Mira, #12 #1207'],
  ['1207', '#12', '#12 #1207'],
  ['$mira', 'Mira', '$mira'],
  ['1207', 'מירה', 'מירה\u200e, #12 #1207'],
])('a receiver typed as %s, whose name is %s, is shown as %s', (to, name, told) =>
  expect(receiverName(to, { address: '', name, numbers: '#12 #1207', pic: null })).toBe(told),
)
