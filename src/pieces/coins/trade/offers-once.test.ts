import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test } from 'vitest'
import { Failure } from '#common/errors.ts'
import { buyOffersOnce } from './offers-once.ts'

beforeEach(() => localStorage.clear())

const buy = (outpoint: string, pay = async () => 'paid') => buyOffersOnce('gold', [{ outpoint }], pay)
const locked = () => Promise.reject(new Failure('locked', 'Locked.'))

test('offers that an older version was paying for are told of before others are paid', async () => {
  const purchase = { token: 'gold', wanted: 'one', at: Date.now() }
  localStorage.setItem('quenrix.paid.offers.v1', JSON.stringify([purchase]))
  // Although the wallet is locked now, the earlier purchase may have been paid.
  await expect(buy('one', locked)).rejects.toThrow('Locked.')
  await expect(buy('two')).rejects.toThrow('Your last purchase got no answer')
  expect(await buy('two')).toBe('paid')
})

test('whoever locked the wallet before anything left buys the next offers at once', async () => {
  await expect(buy('one', locked)).rejects.toThrow('Locked.')
  expect(await buy('two')).toBe('paid')
})
