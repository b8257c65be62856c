/*
 * Checks that a closed wallet stops its timers, its reads of the chain and its payments, and that
 * it starts none of them again.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../network/open.ts'
import { phraseWallet, sharedBooks } from '../holdings.testing.ts'
import { openChain, stranger, walletWith } from '../payments/on-chain.testing.ts'

let network: Network | undefined
afterEach(async () => {
  vi.useRealTimers()
  await network?.close()
})

test('a locked wallet leaves no timer behind, and starts none', async () => {
  const { wallet } = await phraseWallet()
  vi.useFakeTimers()
  const startAll = () => {
    wallet.onChanged = () => {}
    wallet.changed()
    wallet.payCheckSoon()
    wallet.bookSoon()
  }
  wallet.setBookStore(sharedBooks().store)
  startAll()
  // One timer each for the change news, the payment check and the address book.
  expect(vi.getTimerCount()).toBe(3)
  wallet.close()
  // Asks for all three again: now the closed wallet itself must refuse to start them.
  startAll()
  expect(vi.getTimerCount()).toBe(0)
})

test.each([3, 9, 15])('a read of the chain ends when the wallet is locked during its request %i', async (last) => {
  network = await openChain()
  const wallet = await walletWith(network, 50_000)
  const asked: string[] = []
  // Counts the requests and passes each one on; the returned function puts the earlier request
  // function back.
  const putBack = useRequest((url, init) => {
    asked.push(url)
    // Closes the wallet just before this request leaves, so the read is stopped at an early,
    // middle or late step.
    if (asked.length === last) wallet.close()
    return fetch(url, init)
  })
  await expect(wallet.refresh(undefined, undefined, { full: true })).rejects.toThrow('The wallet is locked.')
  await wallet.settled()
  putBack()
  // When the wallet was closed, two more requests may already have been on their way.
  expect(asked.length).toBeLessThanOrEqual(last + 2)
  await expect(wallet.send({ to: await stranger(), satoshis: 1_000 })).rejects.toThrow('The wallet is locked.')
  // The coin known before the broken read is still there: a read that was cut short must not empty
  // the wallet.
  expect(wallet.utxos).toHaveLength(1)
})
