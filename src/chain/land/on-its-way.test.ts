/*
 * Checks the notes that guard against paying twice, in the two cases where they decide whether a
 * payment may go ahead: the device has no room for a note, or the chain no longer knows a noted
 * payment.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { payYear } from '../names/renewals.ts'
import { landOnItsWay } from './on-its-way.ts'

afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('plots and names are not paid for if a full device cannot note the payment, and can be bought later', async () => {
  const setItem = () => {
    throw new Error('full')
  }
  vi.stubGlobal('localStorage', { getItem: () => null, setItem, removeItem: () => {} })
  const way = landOnItsWay('1Ann')
  expect(() => way.leaving(['5.3'])).toThrow('no room left')
  // The failed note must not linger, or the plot would count as paid for.
  expect(way.all().size).toBe(0)
  const year = payYear('ann.vyk', {}, async (onSigned) => {
    onSigned({ txid: 'ab'.repeat(32), rawTx: '' })
    return { txid: 'sent' }
  })
  await expect(year).rejects.toThrow('no room left')
})

test('a plot can be paid for again once the network has lost its payment, and the wallet has given it up', async () => {
  answerRequests(async () => new Response('', { status: 404 }))
  const way = landOnItsWay('1Bob')
  way.sent(['5.4'], 'cd'.repeat(32))
  await way.settle(['5.4'], () => false)
  expect(way.all().size).toBe(1)
  // Eleven minutes later the missing payment counts as lost, but the note stays while the wallet
  // follows it.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 660_000 })
  await way.settle(['5.4'], () => true)
  expect(way.all().size).toBe(1)
  await way.settle(['5.4'], () => false)
  expect(way.all().size).toBe(0)
})
