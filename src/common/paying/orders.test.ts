/*
 * Takes orders through `of`, `pay` and `buy` and checks which notes stay open. A note must outlast
 * a payment that may have gone out, or the user could pay twice. Each call of `teas()` makes the
 * orders object anew, so nothing passes between steps inside it. The payments are plain functions
 * that resolve, throw or call `onSigned`.
 */
import '../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { fillDevice } from '../../../test/full-device.ts'
import { Failure, type FailureCode } from '../errors.ts'
import { count, record } from '../shape.ts'
import type { OnSigned } from '../types/payments.ts'
import { ordersOf } from './orders.ts'

// The tests all order for 'ann', so `of` could otherwise return a note that an earlier test left
// open.
beforeEach(() => localStorage.clear())

const teas = () => ordersOf('teas', 'your tea', record({ cups: count }))
const failing = (code: FailureCode) => async () => {
  throw new Failure(code, code)
}

test.each<[FailureCode, stays: number]>([
  ['outcome-unknown', 1],
  ['payee-untold', 1],
  ['locked', 0],
  ['refused', 0],
  ['declined', 0],
])('after a payment that ends as %s, %i orders stay open, even after a restart', async (code, stays) => {
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  await expect(teas().pay(order, failing(code))).rejects.toThrow(code)
  expect(teas().open()).toHaveLength(stays)
  // A locked wallet proves nothing about the first try.
  await expect(teas().pay(order, failing('locked'))).rejects.toThrow('locked')
  // An open order makes this a later try, after which a lock drops nothing. Without one it is a
  // first try again: its note is written, then dropped.
  expect(teas().open()).toHaveLength(stays)
  const next = await teas().of('ann', async () => ({ cups: 3 }))
  // `of` returns an open order as it stands and does not call `make`, so 3 cups need an empty
  // list.
  expect(next.said.cups).toBe(stays ? 2 : 3)
  await teas().pay(next, async () => 'paid')
  expect(teas().open()).toEqual([])
})

test('the note of an earlier payment does not change when the wallet sends it again, even if that fails', async () => {
  const pay = async () => ({ txid: 'ab' })
  const first = await teas().buy({ id: 'ann', at: 1, said: { cups: 1 } }, pay)
  expect(await teas().buy({ id: 'ann', at: 2, said: { cups: 2 } }, pay)).toEqual(first)
  const write = vi.spyOn(localStorage, 'setItem')
  const lockedOnItsWay = teas().buy({ id: 'ann', at: 3, said: { cups: 3 } }, async (onSigned) => {
    // This txid belongs to `first`, so `buy` goes on with that note. It has no `signed` time to
    // renew, because the earlier `pay` never called `onSigned`.
    onSigned({ txid: 'ab', rawTx: '' })
    return failing('locked')()
  })
  await expect(lockedOnItsWay).rejects.toThrow('locked')
  // The note must not be written again: if the app ended between two writes, it would be lost.
  expect(write).not.toHaveBeenCalled()
  expect(teas().open()).toEqual([first])
})

test('an order that was cut short is only paid for by the same payment, until ten minutes have passed', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const paying =
    (txid: string) =>
    async (onSigned: OnSigned): Promise<{ txid: string }> => {
      onSigned({ txid, rawTx: '' })
      return { txid }
    }
  const first = await teas().buy({ id: 'ann', at: Date.now(), said: { cups: 1 } }, paying('ab'))
  await expect(teas().buy(first, paying('cd'))).rejects.toThrow('may still be on its way')
  // A clock that is set back makes no payment old.
  vi.setSystemTime(Date.now() - 3_600_000)
  // The age is now minus one hour: below ten minutes, and within the one day that `mayBeYounger`
  // allows for a wrong clock.
  await expect(teas().buy(first, paying('cd'))).rejects.toThrow('may still be on its way')
  vi.setSystemTime(first.at)
  expect(teas().open()).toEqual([first])
  expect(await teas().buy(first, paying('ab'))).toMatchObject({ txid: 'ab' })
  vi.setSystemTime(Date.now() + 600_000)
  // The age is exactly 600,000 ms, which no longer counts as on its way.
  expect(await teas().buy(first, paying('cd'))).toMatchObject({ txid: 'cd' })
  vi.useRealTimers()
})

test('an order is not paid again if the wallet says that the same payment went out before', async () => {
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  const before = new Failure('refused', 'The same payment went out a while ago.', { txid: 'ab' })
  expect(await teas().buy(order, () => Promise.reject(before))).toEqual({ ...order, txid: 'ab' })
  expect(teas().open()).toEqual([{ ...order, txid: 'ab' }])
})

test('an order that may be paid is still noted after the clock was set back', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  await expect(teas().pay(order, failing('outcome-unknown'))).rejects.toThrow()
  // An age of minus two days is still below the one-day limit, so the unpaid order is not
  // forgotten.
  vi.setSystemTime(Date.now() - 2 * 86_400_000)
  expect(teas().open()).toEqual([order])
  vi.useRealTimers()
})

test('an order that may be paid stays noted if the device has no room for the one that replaces it', async () => {
  const order = await teas().of('ann', async () => ({ cups: 2 }))
  await expect(teas().pay(order, failing('outcome-unknown'))).rejects.toThrow()
  const makeRoom = fillDevice()
  const large = { ...order, said: { cups: 3, with: 'milk'.repeat(10_000) } }
  // The new note is written before the payment starts and outside the `try`, so a full device ends
  // the attempt before anything is paid.
  await expect(teas().pay(large, async () => 'paid')).rejects.toThrow('no room')
  makeRoom()
  expect(teas().open()).toEqual([order])
})
