import { expect, test } from 'vitest'
import { afterSteps, stepsFor } from './offered.ts'

test('an order shows its last step until the network has more to say, and does not offer that step again', () => {
  const order = { txid: 'a', listing: null, title: 'Mug', total: 5, ts: 0, escrow: true, buyer: 'b', seller: 's' }
  const paid = { ...order, status: 'paid-escrow' }
  const taken = [{ order: paid, step: 'fulfil' as const }]
  const shipped = afterSteps(paid, taken)
  expect([shipped.status, stepsFor(shipped, 'seller')]).toEqual(['shipped', ['dispute']])
  expect(afterSteps({ ...paid, txid: 'another' }, taken).status).toBe('paid-escrow')
  expect(afterSteps({ ...paid, status: 'complete' }, taken).status).toBe('complete')
})
