/*
 * Checks one contested payment against a shared test network, where the wallet's remaining coins
 * cannot cover a replacement.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { Network } from '../../../../network/open.ts'
import { openChain, stranger, twinOf, walletWith } from '../on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

test('a payment that may still be mined is not called unpaid because what would stand in for it is short of coins', async () => {
  const wallet = await walletWith(network, 40_000, 6_000)
  const to = await stranger()
  // This takes the 40,000 coin. Its change and the 6,000 coin make less than 16,000.
  await twinOf(wallet).send({ to: await stranger(), satoshis: 30_000 })
  await expect(wallet.send({ to, satoshis: 35_000 })).rejects.toMatchObject({ code: 'outcome-unknown' })
})
