import { afterAll, beforeAll, expect, test } from 'vitest'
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

test('a seller learns what was sold, what came back and what has another price, and of nothing else', async () => {
  const seller = await walletWith(network, 90_000, 90_000)
  const buyer = await walletWith(network, 90_000, 90_000)
  const pieces = (await holdPieces(network, seller, 3)).map((outpoint) => ({ outpoint, priceSats: 2_000 }))
  const [bought = '', back = '', open = ''] = (await listOrdinalsFor(seller, pieces)).listed.map(({ lock }) => lock)
  expect(await seller.salesOver([bought, back, open])).toEqual([])
  await buyer.buyListings([{ outpoint: bought }])
  await unlistOrdinalsFor(seller, [back])

  const id = makeToken(network.main, identityAddressOf(seller), { amt: 100 })
  const first = await listTokenFor(seller, { id, amt: '40', priceSats: 5_000 })
  const second = await relistTokenFor(seller, { lock: first.lock, priceSats: 4_000 })
  const [offer] = await tokenListingsOf(id)
  if (!offer) throw new Error('An offer.')
  await buyTokenListingFor(buyer, { id, listing: offer })
  const third = await listTokenFor(seller, { id, amt: '10', priceSats: 5_000 })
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
