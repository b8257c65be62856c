/*
 * Plays sellers and a buyer on a shared test network and checks what `salesOver` tells about each
 * listing. The first test ends listings in different ways and reads all the results at once. The
 * second stops a listing from being sent and moves the clock to see when it counts as over.
 */
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { buyTokenListingFor } from '#chain/markets/buying-tokens.ts'
import { listTokenFor, relistTokenFor, tokenListingsOf, unlistTokenFor } from '#chain/markets/token-listings.ts'
import { listOrdinalsFor, unlistOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { identityAddressOf } from '#chain/tokens/held-tokens.ts'
import { makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { openChain, walletWith } from '../payments/on-chain.testing.ts'
import { holdPieces } from './on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// Gives the real clock back even if the test failed.
afterEach(() => void vi.useRealTimers())

test('a seller learns which listings were sold, taken back or repriced, and hears nothing of open ones', async () => {
  const seller = await walletWith(network, 90_000, 90_000)
  const buyer = await walletWith(network, 90_000, 90_000)
  const pieces = (await holdPieces(network, seller, 3)).map((outpoint) => ({ outpoint, priceSats: 2_000 }))
  const [bought = '', back = '', open = ''] = (await listOrdinalsFor(seller, pieces)).listed.map(({ lock }) => lock)
  expect(await seller.salesOver([bought, back, open])).toEqual([])
  await buyer.buyListings([{ outpoint: bought }])
  await unlistOrdinalsFor(seller, [back])

  const id = makeToken(network.main, identityAddressOf(seller), { amt: 100 })
  const first = await listTokenFor(seller, { id, amt: '40', priceSats: 5_000 })
  // A new price spends the old lock and makes a new one, so `first` and `second` end separately.
  const second = await relistTokenFor(seller, { lock: first.lock, priceSats: 4_000 })
  const [offer] = await tokenListingsOf(id)
  if (!offer) throw new Error('An offer.')
  await buyTokenListingFor(buyer, { id, listing: offer })
  const third = await listTokenFor(seller, { id, amt: '10', priceSats: 5_000 })
  // Mined before the last listing is taken back, so only that ending has `isMined: false`.
  network.main.mine()
  await unlistTokenFor(seller, third)

  const over = await seller.salesOver([bought, back, open, first.lock, second.lock, third.lock])
  expect(over.map(({ lock, end, isMined }) => [lock, end, isMined])).toEqual([
    [bought, 'sold', true],
    [back, 'back', true],
    [first.lock, 'repriced', true],
    [second.lock, 'sold', true],
    [third.lock, 'back', false],
  ])
})

test('a listing that was never sent is over after eleven minutes, but not while the explorer cannot confirm it', async () => {
  const seller = await walletWith(network, 90_000)
  const id = makeToken(network.main, identityAddressOf(seller), { amt: 100 })
  const ways = ['arc', 'reader', 'fallback-reader', 'explorer']
  let lock = ''
  // Cuts every service off only once the transaction is signed, so the wallet knows the listing
  // but the network never gets it.
  const onSigned = ({ txid }: { txid: string }) => {
    lock = `${txid}_0`
    for (const name of ways) network.fault(name, { drop: true })
  }
  await expect(listTokenFor(seller, { id, amt: '40', priceSats: 5_000, onSigned })).rejects.toThrow()
  for (const name of ways) network.fault(name, null)
  // It was signed moments ago and may still be on its way, so nothing is said yet.
  expect(await seller.salesOver([lock])).toEqual([])

  // Replaces only `Date`. Real timers keep running, so network requests still work.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 11 * 60_000 })
  network.fault('explorer', { drop: true })
  // An explorer that doesn't answer proves nothing, so the listing is left out until the explorer
  // says it doesn't know the transaction.
  expect(await seller.salesOver([lock])).toEqual([])
  network.fault('explorer', null)
  expect(await seller.salesOver([lock])).toEqual([{ lock, end: 'unsent', isMined: true }])
})
