/*
 * Runs the sale of pieces from end to end: a real wallet facade lists, reprices and takes back
 * pieces on a local network whose services can be told to fail. The first two imports must stay on
 * top, because modules are evaluated in order and the later ones may need the browser's globals.
 * All tests share one wallet and one list of listings, so each has to leave the list empty, and
 * numbers of pieces are compared with a count taken before. A new payment is seen by the wallet
 * only after `readAll`.
 */
import 'fake-indexeddb/auto'
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { ownListings as ownTokens } from '#chain/tokens/own-listings.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { walletWith } from '#engine/payments/on-chain.testing.ts'
import { installMobileFacade } from '#facade/frame.ts'
import { inscribeMany, makeToken } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { tokenHeldIn } from '../../../network/services/ordinals/tokens.ts'
import { findOwnListings } from './find-own.ts'
import { ownListings } from './own-listings.ts'
import { forgetListing, listPiece, listPieces, repriceListing, takeBackListing, takeBackListings } from './sell.ts'

let network: Network
let address = ''

beforeAll(async () => {
  network = await openNetwork()
  // The app must know the local hosts before the vault is created and the wallet begins to ask for
  // anything.
  setHosts(network.hosts)
  installMobileFacade()
  await window.quenrix.vault.create('correct horse battery', PHRASE)
  address = (await window.quenrix.wallet.identityAddress()).address
  network.main.pay(address, 5_000_000)
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/**
 * The pieces are inscribed directly on the local chain, so the wallet learns of them only through
 * `readAll`.
 */
async function holding(count: number): Promise<string[]> {
  const made = inscribeMany(network.main, address, Array(count).fill({}))
  await readAll()
  return made
}

/**
 * Mines a block first, so that payments sent until now are confirmed when the wallet reads its
 * first source again.
 */
async function readAll() {
  network.main.mine()
  const { wallet } = window.quenrix
  const [source] = (await wallet.state()).sources
  return wallet.refresh(source ? [source.id] : [])
}

/**
 * This is more than a count: it also mines a block and refreshes the wallet.
 */
const held = async () => (await readAll()).ordinals.length
const listed = () => ownListings.all().map(({ name, price }) => `${name} ${price}`)

type Trouble = 'none' | 'all refuse' | 'answers are lost'

/** Sets what happens to payments from now on. */
function broadcasting(trouble: Trouble) {
  // With "all refuse", each service answers with status 400, so the payment certainly did not go
  // out. With "answers are lost", the payment does arrive through "arc", but the wallet hears
  // nothing. "none" gives null, which clears the faults set before.
  const others = { none: null, 'all refuse': { refuse: { status: 400 } }, 'answers are lost': { drop: true } }[trouble]
  network.fault('arc', trouble === 'answers are lost' ? { loseAnswer: true } : others)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, others)
  // Limited to "/tx/", so that the explorer's other answers still reach the wallet.
  network.fault('explorer', others && { ...others, only: '/tx/' })
}

test('one piece is listed, gets a new price and comes back', async () => {
  const before = await held()
  const [outpoint = ''] = await holding(1)
  // The outpoint is passed with a dot, while the entry below must hold it with an underscore.
  const { lock } = await listPiece({ outpoint: outpoint.replace('_', '.'), name: 'Owl', price: 900, number: 7 })
  expect(ownListings.all()).toEqual([
    { lock, coin: outpoint, name: 'Owl', price: 900, number: 7, ts: expect.any(Number) },
  ])
  const [entry] = ownListings.all()
  if (!entry) return
  const next = await repriceListing(entry, 1_200)
  // A new price means a new lock. The new entry must replace the old one, not stand beside it.
  expect([ownListings.all(), next.lock === lock, next.price]).toEqual([[next], false, 1_200])
  await takeBackListing(next)
  expect([listed(), await held()]).toEqual([[], before + 1])
})

test('listing, repricing and taking back a piece are signed once each, even if the user presses twice', async () => {
  const [outpoint = ''] = await holding(1)
  const sign = vi.spyOn(window.quenrix.wallet, 'signRecord')
  // Both calls start before either has an answer, as with a quick double press.
  const twice = async <Answer>(press: () => Promise<Answer>) => (await Promise.all([press(), press()]))[0]
  await twice(() => listPiece({ outpoint, name: 'Owl', price: 900 }))
  const [entry] = ownListings.all()
  if (!entry) throw new Error('It is not listed.')
  const next = await twice(() => repriceListing(entry, 1_200))
  await twice(() => takeBackListing(next))
  // Six presses, two for each of the three actions, may give only three signatures.
  expect([sign.mock.calls.length, listed()]).toEqual([3, []])
  sign.mockRestore()
})

test('a listing whose answer was lost can be taken back, and one that was refused is not kept', async () => {
  const [first = '', second = ''] = await holding(2)
  // A refusal is certain, so the entry goes and the same piece can be listed again below.
  broadcasting('all refuse')
  await expect(listPiece({ outpoint: first, name: 'Refused', price: 500 })).rejects.toThrow()
  expect(listed()).toEqual([])
  // The two ways to list report trouble differently: `listPiece` throws, while `listPieces`
  // returns normally and counts nothing as moved. The entry must be kept in both cases.
  for (const list of [
    () => expect(listPiece({ outpoint: first, name: 'One', price: 500 })).rejects.toThrow(),
    async () =>
      expect(await listPieces([{ outpoint: second, name: 'Two' }], 600)).toMatchObject({ moved: 0, listed: [] }),
  ]) {
    broadcasting('answers are lost')
    await list()
    broadcasting('none')
    await readAll()
  }
  // The newest entry comes first, which later tests rely on when they take the first one.
  expect(listed()).toEqual(['Two 600', 'One 500'])
  const { moved } = await takeBackListings(ownListings.all().map(({ lock }) => lock))
  expect([moved, listed()]).toEqual([2, []])
})

test('if the answer to a listing was lost, the next try says that the piece is already for sale', async () => {
  const [outpoint = ''] = await holding(1)
  broadcasting('answers are lost')
  await expect(listPiece({ outpoint, name: 'Owl', price: 900 })).rejects.toThrow('may have gone out')
  broadcasting('none')
  await readAll()
  const [entry] = ownListings.all()
  if (!entry) throw new Error('It is not listed.')
  // The same price gives back the existing listing as if the first try had been answered. Another
  // price is an error that names the current one: 900 satoshis are 0.000009 BSV.
  expect(await listPiece({ outpoint, name: 'Owl', price: 900 })).toMatchObject({ lock: entry.lock })
  await expect(listPiece({ outpoint, name: 'Owl', price: 1_000 })).rejects.toThrow('for sale already, for 0.000009 BSV')
  await takeBackListing(entry)
})

test('if the answer to a new price or a return was lost, the next try says what happened', async () => {
  const [outpoint = ''] = await holding(1)
  await listPiece({ outpoint, name: 'Owl', price: 900 })
  const [first] = ownListings.all()
  if (!first) throw new Error('It is not listed.')
  // Makes a change whose answer gets lost, then mines and reads, so that the next try meets a
  // payment that has really gone out.
  const unheard = async (change: () => Promise<unknown>) => {
    broadcasting('answers are lost')
    await expect(change()).rejects.toThrow('may have gone out')
    broadcasting('none')
    await readAll()
  }
  await unheard(() => repriceListing(first, 1_200))
  // Nobody knows which of the two listings holds the piece now, so both stay on the list.
  expect(listed()).toEqual(['Owl 1200', 'Owl 900'])
  // The first lock has been spent by the listing at 1,200, so it cannot be repriced again.
  await expect(repriceListing(first, 1_300)).rejects.toThrow('It already has another price.')
  // The newest entry is first, so this is the one at 1,200, which still holds the piece.
  const [next] = ownListings.all()
  if (!next) throw new Error('It is not listed.')
  await unheard(() => takeBackListing(next))
  await expect(repriceListing(next, 1_300)).rejects.toThrow('It is back in your wallet already.')
  // The lost answers leave entries behind, and the tests that follow expect an empty list.
  ownListings.drop(() => true)
})

test.each([
  ['before a block has the purchase', false],
  ['once a block has the purchase', true],
])('a piece that somebody has bought cannot be taken back or repriced, %s', async (_, isMined) => {
  const buyer = await walletWith(network, 90_000, 90_000)
  const [outpoint = ''] = await holding(1)
  const { lock } = await listPiece({ outpoint, name: 'Owl', price: 900 })
  // Puts the listing into a block before the purchase, so the two cases differ only in whether the
  // purchase is mined.
  network.main.mine()
  expect(await buyer.buyListings([{ outpoint: lock, price: 900 }])).toMatchObject({ bought: 1 })
  if (isMined) network.main.mine()
  const [entry] = ownListings.all()
  if (!entry) throw new Error('It is not listed.')
  await expect(takeBackListing(entry)).rejects.toThrow('Somebody has bought it')
  await expect(repriceListing(entry, 1_200)).rejects.toThrow('Somebody has bought it')
  // A failed attempt must not remove the entry; that takes the call of `forgetListing` below.
  expect(ownListings.all()).toEqual([entry])
  forgetListing({ lock, end: 'sold', isMined })
})

test('a piece is not put up for sale if the device has no room to note the listing', async () => {
  const before = await held()
  const [outpoint = ''] = await holding(1)
  const { setItem } = localStorage
  localStorage.setItem = (key, text) => {
    // Only a list with entries fails to be written. The empty list still gets through, so an entry
    // can be removed again.
    if (key === 'quenrix.listings.v1' && text !== '[]') throw new Error('QuotaExceededError')
    setItem.call(localStorage, key, text)
  }
  try {
    await expect(listPiece({ outpoint, name: 'Owl', price: 500 })).rejects.toThrow('no room left to keep your listing')
    const { moved, stopped } = await listPieces([{ outpoint, name: 'Owl' }], 500)
    expect([moved, stopped]).toEqual([0, expect.stringContaining('no room left')])
  } finally {
    localStorage.setItem = setItem
  }
  // One more piece than before shows that it never left the wallet.
  expect([listed(), await held()]).toEqual([[], before + 1])
})

test('tokens that the wallet shows as a piece are not sold as one: they would be lost', async () => {
  const outpoint = makeToken(network.main, address)
  await readAll()
  await expect(listPiece({ outpoint, name: 'A file', price: 500 })).rejects.toThrow('carries a token')
  expect(listed()).toEqual([])
})

test('tokens for sale come back as tokens, even if another device takes them for a piece', async () => {
  const { wallet } = window.quenrix
  const id = makeToken(network.main, address, { amt: 100 })
  const { lock } = await wallet.listToken({ id, amt: '40', priceSats: 500 })
  // Built by hand, as a device would note it that took the token's lock for a piece.
  const entry = { lock, coin: lock, name: 'A piece', price: 500, ts: 1 }
  await expect(repriceListing(entry, 600)).rejects.toThrow('carries a token')
  const { txid } = await takeBackListing(entry)
  const [back] = network.main.tx(txid)?.outputs ?? []
  // All 40 tokens must be in the first output of the return, still marked with their id; a plain
  // return of the coin would lose them.
  expect(back && tokenHeldIn(back)).toEqual({ id, amt: 40n })
})

test('a sale removes all prices of a piece from the list, but an old or unsent price is removed without the others', () => {
  // The entries here share the coin "coin_0" and differ in their lock and price. "repriced" and
  // "unsent" remove just the entry with the given lock, while "sold" removes the others of that
  // coin as well.
  const entry = { lock: 'old_0', coin: 'coin_0', name: 'Owl', price: 500, ts: 1 }
  ownListings.add({ ...entry, lock: 'new_0', price: 600 }, entry)
  forgetListing({ lock: 'old_0', end: 'repriced', isMined: true })
  expect(listed()).toEqual(['Owl 600'])
  ownListings.add({ ...entry, lock: 'unsent_0', price: 700 })
  forgetListing({ lock: 'unsent_0', end: 'unsent', isMined: true })
  expect(listed()).toEqual(['Owl 600'])
  // Adds the old price again, so that the sale has two entries to remove.
  ownListings.add(entry)
  forgetListing({ lock: 'new_0', end: 'sold', isMined: true })
  expect(listed()).toEqual([])
})

test.each([
  ['knows its lock', false],
  ['does not know its lock', true],
])(
  'another phone with the same words finds what is for sale and can take it back: the index %s',
  async (_, knowsV1Only) => {
    // If true, the index cannot name the lock, and the listing has to come from the thorough
    // search through the wallet's history.
    network.pieces.knowsV1Only = knowsV1Only
    const [piece = ''] = await holding(1)
    const before = await held()
    await listPiece({ outpoint: piece, name: 'Owl', price: 900 })
    const id = makeToken(network.main, address, { sym: 'LANT', amt: 500 })
    await readAll()
    const { lock } = await window.quenrix.wallet.listToken({ id, amt: '200', priceSats: 700 })
    await readAll()
    const there = ownListings.all()
    // The other phone's own list is empty.
    ownListings.drop(() => true)
    ownTokens.drop(() => true)
    // Read the history, as the wallet's home screen does.
    await window.quenrix.wallet.activityPage(null)
    await findOwnListings()
    // The second search must add nothing, because it skips locks that are already on the lists.
    await findOwnListings()
    expect(ownListings.all().map((entry) => [entry.lock, entry.price])).toEqual(there.map((entry) => [entry.lock, 900]))
    expect(ownTokens.all()).toContainEqual({ lock, id, sym: 'LANT', amt: '200', dec: 0, price: 700 })

    for (const entry of ownListings.all()) await takeBackListing(entry)
    // A listing that was taken back must not return to the list with the next search.
    await findOwnListings()
    expect(ownListings.all()).toEqual([])
    expect(await held()).toBe(before)
  },
)
