/*
 * Checks how orders look to a seller before the network has caught up: `afterSteps` lays steps
 * just taken over the order's status, and `isOversold` finds orders beyond the stock.
 */
import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { Listing } from '#people/market/listing.ts'
import { afterSteps, isOversold, stepsFor } from './offered.ts'

test('an order shows its last step until the network has more to say, and does not offer that step again', () => {
  const order = { txid: 'a', listing: null, title: 'Mug', total: 5, ts: 0, escrow: true, buyer: 'b', seller: 's' }
  const paid = { ...order, status: 'paid-escrow' }
  // Remembers the order as it was when the step was taken. The step counts only for the same txid,
  // and gives way once the network reports another status, such as "complete".
  const taken = [{ order: paid, step: 'fulfil' as const }]
  const shipped = afterSteps(paid, taken)
  expect([shipped.status, stepsFor(shipped, 'seller')]).toEqual(['shipped', ['dispute']])
  expect(afterSteps({ ...paid, txid: 'another' }, taken).status).toBe('paid-escrow')
  expect(afterSteps({ ...paid, status: 'complete' }, taken).status).toBe('complete')
})

test('of two people who buy the last one in the same second, the seller is told about one', () => {
  const listing = 'a'.repeat(64)
  const order = { listing, title: 'Mug', status: 'paid', total: 5, ts: 7, escrow: true, buyer: 'b', seller: 's' }
  // Both have the same time, and "2" is listed first, yet with one in stock "2" is the oversold
  // one.
  const selling = ['2', '1'].map((txid) => ({ ...order, txid }))
  const oversold = (qty: number) => {
    const listings = [readAs(Listing, { txid: listing, qty })].filter((one) => one !== null)
    return selling.filter((one) => isOversold(one, selling, listings)).map(({ txid }) => txid)
  }
  expect([oversold(1), oversold(2)]).toEqual([['2'], []])
})
