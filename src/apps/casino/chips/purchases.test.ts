import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { chipsOf } from './chips.ts'
import { creditFree, creditPurchase, notePurchase, openPurchases, settlePurchases } from './purchases.ts'

const ME = '1Player'
const HOUR = 3_600_000
const payment = { who: ME, dollars: 100, txid: 'ab'.repeat(32) }
const nobodyHasIt = async () => null
const nobodyAnswers = () => Promise.reject(new Error('Failed to fetch'))

beforeEach(() => localStorage.clear())

test.each([
  ['waits for the explorers to see it', HOUR, nobodyHasIt, 1],
  ['is given up when no explorer has it after three days', 72 * HOUR, nobodyHasIt, 0],
  ['is not given up while no explorer answers', 72 * HOUR, nobodyAnswers, 1],
])('a payment for chips %s', async (_, ago, find, left) => {
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - ago })
  notePurchase(payment)
  vi.useRealTimers()
  expect(await settlePurchases(ME, find)).toEqual([])
  expect(openPurchases(ME)).toHaveLength(left)
})

test('noting a purchase fails when the device has no room left', () => {
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  expect(() => notePurchase(payment)).toThrow('no room left')
  expect(openPurchases(ME)).toEqual([])
})

test('an order and a payment bring their chips only once, even after many others', () => {
  for (let time = 0; time < 2; time++) creditFree(ME, 100, 'an order')
  expect(chipsOf(ME)).toBe(1000)
  const payments = Array.from({ length: 220 }, (_, at) => ({ ...payment, txid: at.toString(16).padStart(64, '0') }))
  for (const one of payments) creditPurchase(one)
  expect(payments.slice(-50).some((one) => creditPurchase(one))).toBe(false)
  expect(chipsOf(ME)).toBe(221_000)
})
