import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { buyOffersOnce } from './offers-once.ts'

beforeEach(() => localStorage.clear())

const buy = (outpoint: string, pay = async () => 'paid') => buyOffersOnce('gold', [{ outpoint }], pay)
const locked = () => Promise.reject(new Failure('locked', 'Locked.'))

test('the user is told of a purchase that was cut short before they can buy again', async () => {
  // `said` equals the joined outpoints of `buy('one')`, so that call counts as the same purchase
  // and gets as far as paying.
  const purchase = { id: 'gold', at: Date.now(), said: 'one' }
  localStorage.setItem('quenrix.paid.trades.v1', JSON.stringify([purchase]))
  // Although the wallet is locked now, the earlier purchase may have been paid.
  await expect(buy('one', locked)).rejects.toThrow('Locked.')
  // The warning also drops the old record, which is why the same call pays next.
  await expect(buy('two')).rejects.toThrow('Your last purchase got no answer')
  expect(await buy('two')).toBe('paid')
})

test('if the wallet was locked before anything was paid, the next purchase goes through at once', async () => {
  await expect(buy('one', locked)).rejects.toThrow('Locked.')
  expect(await buy('two')).toBe('paid')
})
