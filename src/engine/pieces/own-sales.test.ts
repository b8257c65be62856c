/*
 * Checks that a wallet can find its own sale listings from its history when the indexer does not
 * report them. The first test runs on a local chain shared through `network`: one wallet lists two
 * pieces, a second one opened from the phrase finds them, and a reopened copy of the second finds
 * them again with little reading. The table at the end tests `unseenOf` alone, without a chain.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { listOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { useRequest } from '#common/request.ts'
import type { Network } from '../../../network/open.ts'
import { phraseWallet } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { fund, openChain, stranger } from '../payments/on-chain.testing.ts'
import { holdPieces } from './on-chain.testing.ts'
import { unseenOf } from './sales-in-history.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
  network.pieces.knowsV1Only = true
})
afterAll(() => network.close())

test('a phrase on a new device finds its listings that no index knows, and reads them only once', async () => {
  const { wallet } = await phraseWallet()
  await fund(network, wallet, 50_000, 60_000, 70_000)
  const [first = '', second = ''] = await holdPieces(network, wallet, 2)
  const { listed } = await listOrdinalsFor(wallet, [
    { outpoint: first, priceSats: 500 },
    { outpoint: second, priceSats: 600 },
  ])
  // The listings must be in a block before the other wallet looks for them.
  network.main.mine()

  const { wallet: other } = await phraseWallet()
  await other.refresh()
  // Without `thorough` only the indexer is asked, and the empty answer proves that the next search
  // finds the listings by another way.
  expect((await other.ownSales()).pieces).toEqual([])
  const found = async (wallet: MasterWallet) =>
    (await wallet.ownSales({ thorough: true })).pieces.map(({ piece, price }) => [piece.outpoint, piece.origin, price])
  // A listed piece sits at its lock, while its origin stays the outpoint where it was inscribed;
  // hence lock first and coin second.
  const there = listed.map(({ coin, lock, price }) => [lock, coin, price])
  expect(await found(other)).toEqual(there)

  // The next start looks only at what is new, and does not fetch the user's own large files for that.
  await other.send({ to: await stranger(), satoshis: 1_000 })
  const map = { libraryId: 'mine', name: 'Waves', app: 'quenrix', type: 'ord' }
  await other.inscribe({ bytes: new Uint8Array(50_000), contentType: 'video/mp4', map })
  network.main.mine()
  // The clone shares no objects with `other`, so what it knows of earlier searches can only come
  // from the exported data.
  const reopened = new MasterWallet(structuredClone(other.export()))
  const read: string[] = []
  // Notes each txid asked for in bulk and passes every request on unchanged.
  const putBack = useRequest((url, init) => {
    if (url.endsWith('/txs/hex')) read.push(...JSON.parse(String(init?.body)).txids)
    return fetch(url, init)
  })
  expect(await found(reopened)).toEqual(there)
  putBack()
  expect(read).toHaveLength(1)
})

// Each row gives transactions with their numbers, the highest number already searched, whether the
// list reaches back to the start, and what remains. With 5 and 7 in a complete list, `a` drops out
// as the sole earliest; with 5 and 5 neither can be ruled out. After a search up to 7, only 8 is
// new.
test.each<[string, [string, number][], number, boolean, string[]]>([
  [
    'all but the very first, which can only have paid the address',
    [
      ['a', 5],
      ['b', 7],
    ],
    -1,
    true,
    ['b'],
  ],
  [
    'both, if either may be the first',
    [
      ['a', 5],
      ['b', 5],
    ],
    -1,
    true,
    ['a', 'b'],
  ],
  [
    'the oldest one, too, if there may be older ones',
    [
      ['a', 5],
      ['b', 7],
    ],
    -1,
    false,
    ['a', 'b'],
  ],
  [
    'only those that came after the last search',
    [
      ['a', 5],
      ['b', 7],
      ['c', 8],
    ],
    7,
    true,
    ['c'],
  ],
])('transactions of an address that are searched for listings: %s', (_, rows, seen, done, unseen) =>
  expect(unseenOf({ rows: new Map(rows), done }, seen)).toEqual(unseen),
)
