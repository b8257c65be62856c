/*
 * Runs the sales rows end to end: real wallet calls through `window.quenrix`, against a test
 * network opened by `openNetwork`. One network, one wallet address and the device's two lists of
 * listings serve all tests here, so what one test lists stays visible until it is taken back.
 * Setup goes from hosts to facade to vault, because the address can only be asked of a wallet that
 * exists. Tests that make tokens or pieces call `readWallet` before selling them, then check the
 * device's lists or what the reader answers.
 */
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ownListings as ownTokens } from '#chain/tokens/own-listings.ts'
import { setHosts } from '#common/hosts.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { installMobileFacade } from '#facade/frame.ts'
import { readSales } from '#people/market/reading.ts'
import { publishListing } from '#people/market/selling/publish.ts'
import { EMPTY_FORM } from '#people/market/selling/sell-form.ts'
import { ownListings } from '#pieces/listings/own-listings.ts'
import { inscribe, makeToken } from '../../../../network/assets.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { sellPiece } from '../ordinals/sell-piece.tsx'
import { changedAd } from './own-ads.ts'
import {
  adSale,
  isUnchanged,
  listingSale,
  pieceSale,
  priceIn,
  readNumbersForSale,
  takeBackAll,
  tokenSale,
} from './sales.ts'

let network: Network
let address = ''

beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  installMobileFacade()
  await window.quenrix.vault.create('correct horse battery', PHRASE)
  address = (await window.quenrix.wallet.identityAddress()).address
  for (let coins = 0; coins < 3; coins++) network.main.pay(address, 5_000_000)
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/**
 * Mines first, so that the refresh finds what was just made or sent. Only the first source is
 * refreshed; without one, the list of ids is empty.
 */
async function readWallet() {
  network.main.mine()
  const { wallet } = window.quenrix
  const [source] = (await wallet.state()).sources
  await wallet.refresh(source ? [source.id] : [])
}

test('a new price keeps everything else about a listing, in both forms that the reader sends', async () => {
  for (const title of ['Bowl', 'Cup']) {
    const form = {
      ...EMPTY_FORM,
      title,
      body: 'Blue, from the second kiln.',
      price: '10',
      quantity: '4',
      category: 'home',
    }
    await publishListing(form, { edited: null, shop: null, onStep() {} })
  }
  // Reading back from the reader, instead of reusing the form, gives `listingSale` the same input
  // that the page has.
  for (const listing of await readSales(address)) {
    const sale = listingSale(listing)
    expect([sale.price, sale.typed]).toEqual(['$10.00', '10.00'])
    await sale.change(priceIn(sale, '12,5'), sale.title)
  }
  // The price is in cents: "12,5" has a decimal comma, so it becomes 12.50 dollars, or 1250. The
  // other fields must survive because the new record replaces the whole old one.
  const after = { body: 'Blue, from the second kiln.', price: 1250, qty: 4, category: 'home' }
  expect(await readSales(address)).toMatchObject([
    { ...after, title: 'Bowl' },
    { ...after, title: 'Cup' },
  ])
})

const AD = {
  txid: 'a'.repeat(64),
  title: 'Row boat',
  body: 'It leaks.',
  category: 'for-sale',
  location: 'Lisbon',
  price: 40,
  currency: 'USD',
  imgs: ['b://x'],
  poster: { anon: true, alias: 'ferryman' },
  city: 'lisbon',
}

// The 45 is in whole dollars, as ads store it, while `priceIn` returns cents.
test('an ad that is changed keeps its city, and stays anonymous', () => {
  expect(changedAd(AD, 'Boat', 45)).toMatchObject({ anon: 1, alias: 'ferryman', city: 'lisbon', imgs: ['b://x'] })
  expect(changedAd({ ...AD, poster: { anon: false } }, 'Boat', 45)).not.toHaveProperty('anon')
})

// A number is the expected price in cents, a string is part of the expected error. The comma in
// "1,500" groups thousands, so the result is 150,000 cents.
test.each([
  ['1,500', 150_000],
  [' $12 ', 1200],
  ['0', 'Name a price above zero.'],
  ['-5', 'Type the amount in digits'],
])('a price typed "%s" for an ad in dollars is %s', (typed, price) => {
  // Wrapped in a function, because `toThrow` has to make the call itself to catch the error.
  const read = () => priceIn(adSale(AD), typed)
  if (typeof price === 'string') expect(read).toThrow(price)
  else expect(read()).toBe(price)
})

test('tokens for sale can be repriced and taken back, even if an answer is lost or another window lists something', async () => {
  const id = makeToken(network.main, address, { sym: 'LANT', amt: 500 })
  await readWallet()
  const { lock } = await window.quenrix.wallet.listToken({ id, amt: '500', priceSats: 900 })
  ownTokens.add({ lock, id, sym: 'LANT', amt: '500', dec: 0, price: 900 })
  const [shown] = ownTokens.all()
  if (!shown) throw new Error('Nothing is listed.')
  // Another window lists something in the meantime.
  const other = { ...shown, lock: `${'b'.repeat(64)}_0`, sym: 'TACO' }
  ownTokens.add(other)
  // Saving again without a change costs no second fee.
  expect(['900', '1200'].map((typed) => isUnchanged(tokenSale(shown), typed, tokenSale(shown).title))).toEqual([
    true,
    false,
  ])
  await tokenSale(shown).change(1_200, '')
  // A function, so that each check reads the list as it is at that moment.
  const told = () => ownTokens.all().map(({ sym, price }) => `${sym} ${price}`)
  expect(told()).toEqual(['TACO 900', 'LANT 1200'])

  // The new lock's answer gets lost, and the places to look it up are cut off too, so the change
  // must reject without knowing its outcome.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  // TACO is first, as checked above, so the second entry is LANT at 1,200.
  const [, next] = ownTokens.all()
  await expect(next && tokenSale(next).change(1_500, '')).rejects.toThrow()
  for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
  await readWallet()
  // The list kept an entry for the new lock although the change rejected, which is what makes the
  // tokens recoverable.
  const renewed = ownTokens.all().find(({ price }) => price === 1_500)
  if (!renewed) throw new Error('Its lock is lost.')
  expect(await tokenSale(renewed).remove()).toBe('Your LANT is back in your wallet.')
  // Taking back the renewed lock must also clear the LANT entry at the old price.
  expect(told()).toEqual(['TACO 900'])
})

test('a user number that another device put up for sale is found, and can be taken back with the rest', async () => {
  const map = { p: 'morvik-handle', name: 'User Number 12', number: '12' }
  const pieces = [inscribe(network.main, address, { map }), inscribe(network.main, address)]
  await readWallet()
  const own = pieces.map((outpoint, at) => ({ outpoint, name: `Piece ${at}`, number: null }))
  // 0.00001 BSV is 1,000 satoshis, the price expected below.
  for (const { outpoint } of own) await sellPiece({ outpoint, price: '0.00001', unit: 'bsv' }, own)
  expect(ownListings.all()).toMatchObject([{ price: 1_000 }, { price: 1_000 }])
  // Only the device's list forgets the piece; its lock stays on chain, just as if another device
  // had listed it.
  ownListings.drop(({ name }) => name === 'Piece 0')
  const [found] = await readNumbersForSale()
  if (!found) throw new Error('The reader does not tell of it.')
  expect(found).toMatchObject({ name: 'User Number 12', number: 12, price: 1_000 })
  // Changing it also puts it back on the device's list, so `takeBackAll` below gets both pieces.
  expect(await pieceSale(found).change(2_000, '')).toBe('User Number 12 is listed at 2,000 sats now.')
  expect(await takeBackAll(ownListings.all())).toMatch(
    /^2 back in your wallet, in 1 transaction; network fee \d+ sats\.$/,
  )
  expect(ownListings.all()).toEqual([])
  await expect(sellPiece({ outpoint: own[0]?.outpoint ?? '', price: '0', unit: 'bsv' }, own)).rejects.toThrow(
    'Name its price.',
  )
})
