/*
 * Checks how a wallet with 400 derived keys shares them out among its reads. The first part looks
 * at the selection by `dueAddresses` alone; the second pays two old keys and reads until each had
 * its turn.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Network } from '../../../../network/open.ts'
import { DERIVED_NEWEST, DERIVED_TURN } from '../../limits.ts'
import { openChain, walletWith } from '../../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('each read takes only some of the hundreds of keys that a page derived, but money at any of them is found', async () => {
  const wallet = await walletWith(network)
  const own = wallet.allAddresses()
  for (let i = 0; i < 400; i++) wallet.rememberDerivedKey([0, 'prize draw'], String(i), 'self')
  const derived = wallet.allAddresses().slice(own.length)

  // Without `advance`, this call leaves `derivedTurn` where it is.
  const due = wallet.dueAddresses()
  expect(due.length).toBe(own.length + DERIVED_NEWEST + DERIVED_TURN)
  expect(due).toEqual(expect.arrayContaining([...own, ...derived.slice(-DERIVED_NEWEST)]))

  const oldest = derived[0] ?? ''
  const middle = derived[200] ?? ''
  network.main.pay(oldest, 3_000)
  network.main.pay(middle, 4_000)
  network.main.mine()
  // Rounded up, so that a last group smaller than `DERIVED_TURN` gets its read too.
  const turns = Math.ceil((derived.length - DERIVED_NEWEST) / DERIVED_TURN)
  for (let look = 0; look < turns; look++) await wallet.refresh(undefined, undefined, { full: true })
  // `sort` without a comparer compares as text, which is right here because both amounts have four
  // digits.
  expect(wallet.utxos.map(({ satoshis }) => satoshis).sort()).toEqual([3_000, 4_000])
  // From now on, both addresses are asked about every time.
  expect(wallet.dueAddresses()).toEqual(expect.arrayContaining([oldest, middle]))
})
