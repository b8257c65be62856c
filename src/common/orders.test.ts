import '../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { unixHere } from './clock.ts'
import { Failure, type FailureCode } from './errors.ts'
import { ordersOf } from './orders.ts'
import { count, record } from './shape.ts'

beforeEach(() => localStorage.clear())

const teas = () => ordersOf('teas', 'your tea', record({ cups: count }))
const failing = (code: FailureCode) => async () => {
  throw new Failure(code, code)
}

test.each<[FailureCode, stays: number]>([
  ['outcome-unknown', 1],
  ['locked', 1],
  ['refused', 0],
  ['declined', 0],
])('an order whose payment ends as %s: %i stay open, also after a new start', async (code, stays) => {
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  await expect(teas().pay(order, failing(code))).rejects.toThrow(code)
  expect(teas().open()).toHaveLength(stays)
  const next = await teas().of('ann', async () => ({ cups: 3 }))
  expect(next.said.cups).toBe(stays ? 2 : 3)
  await teas().pay(next, async () => 'paid')
  expect(teas().open()).toEqual([])
})

test('what an older version left open is the same order', async () => {
  const at = unixHere()
  const outputs = [{ lockingScript: '51', satoshis: 2_000 }]
  localStorage.setItem('quenrix.moskel.bet.ann.rain.yes.2000', JSON.stringify({ at, outputs }))
  const bets = ordersOf('bets', 'the bet', (said) => said)
  const open = { id: '["ann",["rain","yes",2000]]', at: at * 1000, said: outputs }
  expect(bets.open()).toEqual([open])
  await bets.pay(open, async () => 'paid')
  expect(bets.open()).toEqual([])
})
