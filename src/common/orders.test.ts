import '../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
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

test('a payment of before that the wallet hands over again stays as it was noted, also when that try fails', async () => {
  const pay = async () => ({ txid: 'ab' })
  const first = await teas().buy({ id: 'ann', at: 1, said: { cups: 1 } }, pay)
  expect(await teas().buy({ id: 'ann', at: 2, said: { cups: 2 } }, pay)).toEqual(first)
  const write = vi.spyOn(localStorage, 'setItem')
  const lockedOnItsWay = teas().buy({ id: 'ann', at: 3, said: { cups: 3 } }, async (onSigned) => {
    onSigned({ txid: 'ab', rawTx: '' })
    return failing('locked')()
  })
  await expect(lockedOnItsWay).rejects.toThrow('locked')
  // Between two writes the app could end without the note.
  expect(write).not.toHaveBeenCalled()
  expect(teas().open()).toEqual([first])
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

test('what the wallet paid before after all is not paid for again', async () => {
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  const before = new Failure('refused', 'The same payment went out a while ago.', { txid: 'ab' })
  expect(await teas().buy(order, () => Promise.reject(before))).toEqual({ ...order, txid: 'ab' })
  expect(teas().open()).toEqual([{ ...order, txid: 'ab' }])
})
