import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { lendCurveToLibrary } from '#chain/keys/library-backend.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { escrowSignFor } from '#chain/seats/signers.ts'
import { utf8 } from '#common/bytes.ts'
import { announce } from '#common/events.ts'
import { sha256 } from '#common/hashes.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { HOUSE_ADDRESS } from '../../../network/services/reader/house.ts'
import { person } from '../../../test/person.ts'
import { type Profile, profileOf } from '../../../test/profiles.ts'
import type { MarketListing } from './listing.ts'
import { EMPTY_FORM, type SellForm } from './selling/sell-form.ts'

const load = async () => ({
  ...(await import('./buying/buy.ts')),
  ...(await import('./buying/purchases.ts')),
  ...(await import('./buying/shipping.ts')),
  ...(await import('./orders.ts')),
  ...(await import('./proceeds.ts')),
  ...(await import('./reading.ts')),
  ...(await import('./records.ts')),
  ...(await import('./selling/publish.ts')),
  ...(await import('./sites/market-ask.ts')),
  ...(await import('./bidding.ts')),
  ...(await import('../chat/rooms.ts')),
  ...(await import('../chat/sealed/words.ts')),
  ...(await import('../reader/session.ts')),
  ...(await import('#common/request.ts')),
  ...(await import('#phone/phone.ts')),
})
type Market = Awaited<ReturnType<typeof load>>

let network: Network
const people = { ann: person('ann'), bob: person('bob') }
/** The identity that is active in each person's wallet. */
const inFront = { ...people }
let ann: Profile<Market>
let bob: Profile<Market>

const profile = (name: 'ann' | 'bob') => {
  const rootKey = sha256(utf8(`test person ${name}`))
  return profileOf(network, people[name], load, {
    identityAddress: () => ({ pub: inFront[name].pub, address: inFront[name].address }),
    signer: () => ({ pub: inFront[name].pub, address: inFront[name].address, via: 'quenrix' }),
    identityPub: people[name].pub,
    escrowSign: (request) => escrowSignFor({ identityRootKey: () => rootKey }, request),
  })
}

beforeAll(async () => {
  lendCurveToLibrary()
  network = await openNetwork()
  ann = await profile('ann')
  bob = await profile('bob')
  for (const one of [ann, bob]) await one.as(({ openReaderSession }) => openReaderSession())
}, 60_000)
afterAll(() => network.close())
beforeEach(() => {
  localStorage.clear()
  network.apps.market.lie = null
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
})

const SHIP_TO = 'Ada Lind, Strandgatan 12\n621 56 Visby, Sweden'

let made = 0
/** Lists a mug with a number of its own. Two equal listings in the same second would be the same record. */
const sell = (form: Partial<SellForm> = {}) =>
  ann.as(({ publishListing }) =>
    publishListing(
      { ...EMPTY_FORM, title: `Mug ${++made}`, price: '38', ...form },
      { edited: null, shop: null, onStep() {} },
    ),
  )
const listingOf = (txid: string) =>
  bob.as(async ({ readListing }) => {
    const { listing } = await readListing(txid)
    if (!listing) throw new Error('It is not for sale.')
    return listing
  })
const buy = async (txid: string) => {
  const listing = await listingOf(txid)
  return bob.as(async ({ dealFor, buyListing }) => buyListing(await dealFor(listing, { shipTo: SHIP_TO })))
}
const orderOf = async (one: Profile<Market>, txid: string) => {
  const order = await one.as(({ readOrder }) => readOrder(txid))
  if (!order) throw new Error('There is no such order.')
  return order
}
const step = async (
  one: Profile<Market>,
  txid: string,
  ...[side, name, said]: ['buyer' | 'seller', 'fulfil' | 'receive' | 'dispute' | 'review', object?]
) => {
  const order = await orderOf(one, txid)
  return one.as(({ takeStep }) => takeStep(order, side, name, { ...said }))
}

/** How many satoshis of an order each person and the network got, including those from the escrow. */
function paidOut(order: string): Record<string, number> {
  const tx = network.main.tx(order)
  const [escrow] = tx?.outputs.filter(({ script, satoshis }) => satoshis > 0 && script.length === 105) ?? []
  const outputs = [...(tx?.outputs ?? []), ...(escrow?.spentBy?.tx.outputs ?? [])]
  const to = (address: string) =>
    outputs.reduce((sum, { script, satoshis }) => sum + (addressOfP2pkh(script) === address ? satoshis : 0), 0)
  return { ann: to(people.ann.address), bob: to(people.bob.address), house: to(HOUSE_ADDRESS) }
}

// The price of $38 in satoshis, if one BSV costs $25. The network keeps 2 percent, and the miners get 60 satoshis for
// the escrow.
const TOTAL = 152_000_000
const CUT = TOTAL * 0.02

test('a good is bought, shipped to its buyer, received, paid out and reviewed', async () => {
  const listing = await sell()
  const bought = await buy(listing)
  expect(bought).toMatchObject({ total: TOTAL, shipped: 'sent' })
  const { txid } = bought
  expect(await orderOf(ann, txid)).toMatchObject({ status: 'paid', escrow: true, title: `Mug ${made}` })
  expect(await ann.as(({ shippingFor }) => shippingFor({ txid, buyer: people.bob.address }))).toBe(SHIP_TO)
  const said = await ann.as(async ({ dmRoom, readRoom, wordsOf }) => {
    const { room, otherPub } = await dmRoom(people.bob.address)
    const [message] = await readRoom(room)
    // Without its id, since the browser of this test has also sent the message.
    return message && wordsOf({ room, from: message.from, body: message.body, enc: message.enc }, otherPub)
  })
  expect(said).toBe(`Ship order "Mug ${made}": ${SHIP_TO.replace('\n', ' ')}`)
  expect(paidOut(txid)).toEqual({ ann: 0, bob: 0, house: CUT })

  expect(await step(ann, txid, 'seller', 'fulfil', { tracking: '' })).toMatchObject({
    escrow: { text: 'Your release is signed; it moves when the other side signs too.' },
  })
  expect(await step(bob, txid, 'buyer', 'receive')).toMatchObject({ escrow: { text: 'Released to the seller.' } })
  expect(paidOut(txid)).toEqual({ ann: TOTAL - CUT - 60, bob: 0, house: CUT })
  const received = await orderOf(ann, txid)
  const proceeds = { state: 'released', sats: TOTAL - CUT - 60 }
  expect(await ann.as(({ readProceeds }) => readProceeds(received))).toEqual(proceeds)
  await step(bob, txid, 'buyer', 'review', { rating: 4, body: 'It holds tea.' })
  expect(await bob.as(({ isReviewed }) => [isReviewed({ txid }, 'buyer'), isReviewed({ txid }, 'seller')])).toEqual([
    true,
    false,
  ])
  expect(await bob.as(({ readReviews }) => readReviews(people.ann.address))).toEqual({ count: 1, mean: 4 })
  expect((await orderOf(bob, txid)).status).toBe('complete')
})

test('a piece that only comes after its payment is paid for through an escrow, or not at all', async () => {
  const piece = await sell({ kind: 'ordinal', outpoint: `${'a'.repeat(64)}_0` })
  await expect(buy(piece)).rejects.toThrow('You would pay before you get this piece')
  const { escrowed } = network.apps.market
  escrowed.add('ordinal')
  expect(await buy(piece).finally(() => escrowed.delete('ordinal'))).toMatchObject({ total: TOTAL })
})

test('the price of a file is paid out at once, and the seller sees how much they got', async () => {
  const { txid } = await buy(await sell({ kind: 'digital' }))
  const order = await orderOf(ann, txid)
  expect(await ann.as(({ readProceeds }) => readProceeds(order))).toEqual({ state: 'released', sats: TOTAL - CUT })
})

test('the buyer is asked once about escrow keys with unusual names, and again if one of them was replaced', async () => {
  const { market } = network.apps
  const usual = market.escrowName
  const asked = vi.fn(async () => true)
  const putBack = bob.as(({ phone, usePhone }) => usePhone({ dialogs: { ...phone.dialogs, confirm: asked } }))
  market.escrowName = (nonce) => `deal:${nonce}:1`
  const { txid } = await buy(await sell())
  expect(asked).toHaveBeenCalledTimes(1)
  await step(ann, txid, 'seller', 'fulfil')
  await step(bob, txid, 'buyer', 'receive')
  await buy(await sell())
  expect(asked).toHaveBeenCalledTimes(1)
  // One of this escrow's keys was replaced, so the buyer is asked.
  market.lie = ({ outputs, ...quote }) => ({
    ...quote,
    outputs: outputs.map((one) =>
      one.script ? { ...one, script: one.script.replace(/21.{66}/, `21${people.ann.pub}`) } : one,
    ),
  })
  await buy(await sell())
  expect(asked).toHaveBeenCalledTimes(2)
  market.escrowName = usual
  putBack()
})

test('a deal is not paid by another identity than the one that agreed to it', async () => {
  const bought = async () => (await bob.as(({ readOrders }) => readOrders(people.bob.address))).buying.length
  const before = await bought()
  const listing = await listingOf(await sell())
  const deal = await bob.as(({ dealFor }) => dealFor(listing, { shipTo: SHIP_TO }))
  await expect(ann.as(({ buyListing }) => buyListing(deal))).rejects.toThrow('You switched to another wallet')
  expect(await bought()).toBe(before)
})

test('if the user switches wallets while the price is checked again, the deal is not paid', async () => {
  const listing = await listingOf(await sell())
  const deal = await bob.as(({ dealFor }) => dealFor(listing, { shipTo: SHIP_TO }))
  network.apps.market.lie = (quote) => {
    inFront.bob = people.ann
    return quote
  }
  const paying = bob.as(({ buyListing }) => buyListing(deal)).finally(() => Object.assign(inFront, people))
  await expect(paying).rejects.toThrow('You switched to another wallet')
  expect(bob.as(({ allPurchases }) => allPurchases())).toEqual([])
})

test('a disputed order is refunded with the signature of the arbiter', async () => {
  const { txid } = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  // A seller who complains does not sign for a refund.
  expect(await step(ann, txid, 'seller', 'dispute', { body: 'He says no word.' })).not.toHaveProperty('escrow')
  expect(await step(bob, txid, 'buyer', 'dispute', { body: 'It came in pieces.' })).toMatchObject({
    escrow: { text: 'Your refund is signed; it moves when the other side signs too.' },
  })
  expect(paidOut(txid)).toEqual({ ann: 0, bob: 0, house: CUT })
  network.apps.market.verdicts.set(txid, 'refund')
  expect((await orderOf(bob, txid)).status).toBe('resolved')
  expect(paidOut(txid)).toEqual({ ann: 0, bob: TOTAL - CUT - 60, house: CUT })
})

test.each([
  ['its seller cannot send', 'refund', 'bob', 'seller'],
  ['its buyer complains about before it arrives', 'release', 'ann', 'buyer'],
] as const)(
  'the arbiter can settle an order that %s, though the other side has no step left: a %s',
  async (_, verdict, payee, side) => {
    const { txid } = await buy(await sell())
    await step(side === 'seller' ? ann : bob, txid, side, 'dispute', { body: 'There was only one.' })
    const other = side === 'seller' ? bob : ann
    await other.as(({ readOwnOrders }) => readOwnOrders(people[payee].address))
    network.apps.market.verdicts.set(txid, verdict)
    await vi.waitFor(async () => expect((await orderOf(other, txid)).status).toBe('resolved'), 10_000)
    expect(paidOut(txid)[payee]).toBe(TOTAL - CUT - 60)
  },
)

test('two taps on Buy buy once, also when a second goes by between them', async () => {
  const listing = await listingOf(await sell())
  const deal = await bob.as(({ dealFor }) => dealFor(listing, { shipTo: SHIP_TO }))
  let time = Date.now()
  vi.spyOn(Date, 'now').mockImplementation(() => (time += 100))
  const [one, two] = await bob.as(({ buyListing }) => Promise.all([buyListing(deal), buyListing(deal)]))
  expect(two.txid).toBe(one.txid)
})

test('an order that the network does not list is not forgotten', async () => {
  const { txid } = await buy(await sell())
  network.apps.market.quotes.clear()
  const shown = () =>
    bob.as(async ({ readOwnOrders, sendingOrders, allPurchases }) =>
      sendingOrders(people.bob.address, await readOwnOrders(people.bob.address), allPurchases()),
    )
  expect(await shown()).toMatchObject([{ txid, status: 'sending' }])
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 960_000 })
  expect(await shown().finally(() => vi.useRealTimers())).toMatchObject([{ txid, status: 'not listed' }])
})

test.each([
  [
    'more than the price',
    ({ outputs, ...quote }) => ({
      ...quote,
      outputs: outputs.map((one) => ({ ...one, sats: Math.round(one.sats * 1.1) })),
    }),
    'The network asks 1.672 BSV for this, but its price is $38.00. Nothing was paid.',
  ],
  [
    'another record than an order',
    (quote) => ({ ...quote, record: { p: 'morvik-delist' } }),
    'The network gave an answer that makes no sense. Try again later.',
  ],
  [
    'an order of something else',
    (quote) => ({ ...quote, record: { ...quote.record, listing: 'f'.repeat(64) } }),
    'It has changed since you opened it, so nothing was paid.',
  ],
  [
    'an escrow that is the address of somebody',
    ({ outputs, ...quote }) => ({
      ...quote,
      outputs: outputs.map((one) =>
        one.role === 'escrow' ? { role: one.role, to: HOUSE_ADDRESS, sats: one.sats } : one,
      ),
    }),
    'The network would pay somebody other than the seller, so nothing was paid.',
  ],
  [
    'half of the price for the market',
    ({ outputs, ...quote }) => {
      const half = Math.floor(outputs.reduce((sum, { sats }) => sum + sats, 0) / 2)
      return {
        ...quote,
        outputs: outputs.map((one) => ({ ...one, sats: ['escrow', 'market'].includes(one.role) ? half : one.sats })),
      }
    },
    'The network would pay somebody other than the seller, so nothing was paid.',
  ],
  [
    'nowhere to pay',
    ({ outputs, ...quote }) => ({
      ...quote,
      outputs: outputs.slice(0, 1).concat({ role: 'market', script: '51', sats: 1 }),
    }),
    'the quote has nowhere to pay',
  ],
] satisfies [string, NonNullable<Network['apps']['market']['lie']>, string][])(
  'a quote with %s is refused, and nothing is paid',
  async (_, lie, told) => {
    const listing = await sell()
    network.apps.market.lie = lie
    const before = [...network.main.transactions()].length
    await expect(buy(listing)).rejects.toThrow(told)
    expect([...network.main.transactions()]).toHaveLength(before)
  },
)

test('if the network values BSV far lower than others do, nothing is bought', async () => {
  const listing = await sell()
  network.apps.market.lie = ({ outputs, ...quote }) => ({
    ...quote,
    outputs: outputs.map((one) => ({ ...one, sats: Math.round(one.sats * 1.3) })),
  })
  const answer = async (url: string, init?: RequestInit) => {
    const told = await fetch(url, init)
    if (!url.endsWith('/api/rate')) return told
    return Response.json({ satsPerUsd: (await told.json()).satsPerUsd * 1.3 })
  }
  const putBack = await bob.as(async ({ useRequest: answerRequests }) => answerRequests(answer))
  await expect(buy(listing)).rejects.toThrow('the network says that 1 BSV is worth')
  putBack()
})

test('the seller finds the shipping address behind 130 later messages', async () => {
  const { txid } = await buy(await sell())
  const { messages } = network.reader.chat
  const last = messages.at(-1)
  for (let at = 1; at <= 130; at++) if (last) messages.push({ ...last, id: last.id + at, body: 'Hi', enc: '' })
  expect(await ann.as(({ shippingFor }) => shippingFor({ txid, buyer: people.bob.address }))).toBe(SHIP_TO)
})

test('the shipping address is only sent to the key of the seller', async () => {
  const { keys } = network.reader
  const listing = await sell()
  keys.set(people.ann.address, people.bob.pub)
  const { shipped, txid } = await buy(listing)
  expect(shipped).toBe('the network names a key that is not the seller’s, so nobody was told')
  keys.set(people.ann.address, people.ann.pub)
  expect(await ann.as(({ shippingFor }) => shippingFor({ txid, buyer: people.bob.address }))).toBeNull()
})

test.each<[string, (held: { sats: number }, other: string) => object]>([
  ['the money of another order', (_, other) => ({ outpoint: `${other}_0` })],
  ['nearly all of it to the miners', ({ sats }) => ({ fee: sats - 1 })],
  ['it to somebody else', () => ({ seller: HOUSE_ADDRESS })],
])('nothing is signed that would move %s', async (_, lie) => {
  const { txid } = await buy(await sell())
  const other = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  const answer = async (url: string, init?: RequestInit) => {
    const told = await fetch(url, init)
    if (!url.endsWith(`/api/escrow/${txid}`)) return told
    const held = await told.json()
    return Response.json({ ...held, ...lie(held, other.txid) })
  }
  const putBack = await bob.as(async ({ useRequest: answerRequests }) => answerRequests(answer))
  expect(await step(bob, txid, 'buyer', 'receive')).toMatchObject({
    escrow: { trouble: expect.stringContaining('nothing was signed') },
  })
  putBack()
})

test('an escrow whose signature was lost is signed again when the orders are read', async () => {
  const { txid } = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  network.fault('reader', { refuse: { status: 503 }, only: '/api/escrow' })
  network.fault('fallback-reader', { refuse: { status: 503 }, only: '/api/escrow' })
  expect(await step(bob, txid, 'buyer', 'receive')).toMatchObject({ escrow: { trouble: 'the reader said 503' } })
  const read = () => bob.as(({ readOwnOrders }) => readOwnOrders(people.bob.address))
  expect((await read()).troubles).toEqual([`Mug ${made}: escrow: the reader said 503`])
  network.fault('reader', null)
  network.fault('fallback-reader', null)
  expect((await read()).troubles).toEqual([])
  expect(paidOut(txid).ann).toBe(TOTAL - CUT - 60)
})

test('a seller who comes with another phone is paid, though the old one could not sign', async () => {
  const { txid } = await buy(await sell())
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 503 }, only: '/api/escrow' })
  await step(ann, txid, 'seller', 'fulfil')
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  localStorage.clear()
  await step(bob, txid, 'buyer', 'receive')
  expect(paidOut(txid).ann).toBe(0)
  await ann.as(({ readOwnOrders }) => readOwnOrders(people.ann.address))
  await vi.waitFor(() => expect(paidOut(txid).ann).toBe(TOTAL - CUT - 60), 10_000)
})

test('the money for a thing that arrived only goes to its seller, whatever the network says', async () => {
  const { txid } = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  const putBack = bob.as(({ useRequest: answerRequests }) =>
    answerRequests(async (url, init) => {
      const answer = await fetch(url, init)
      return url.endsWith(`/api/escrow/${txid}`)
        ? Response.json({ ...(await answer.json()), seller: HOUSE_ADDRESS })
        : answer
    }),
  )
  const received = await step(bob, txid, 'buyer', 'receive')
  putBack()
  expect(received).toMatchObject({
    escrow: { trouble: expect.stringContaining('somebody else, so nothing was signed') },
  })
  expect(paidOut(txid)).toMatchObject({ ann: 0, house: CUT })
  await bob.as(({ readOwnOrders }) => readOwnOrders(people.bob.address))
  expect(paidOut(txid).ann).toBe(TOTAL - CUT - 60)
})

test('a step of an order is not taken if the device has no room to keep its signature', async () => {
  const { txid } = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  const isFull = vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('QuotaExceededError')
  })
  await expect(step(bob, txid, 'buyer', 'receive')).rejects.toThrow('no room left')
  isFull.mockRestore()
  expect((await orderOf(bob, txid)).status).toBe('shipped')
  await step(bob, txid, 'buyer', 'receive')
  expect(paidOut(txid).ann).toBe(TOTAL - CUT - 60)
})

test('if a step that a site asked for leaves the money in escrow, the wallet tells the user', async () => {
  const { txid } = await buy(await sell())
  const told = vi.fn()
  window.alert = told
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 503 }, only: '/api/escrow' })
  const request = { type: 'market-step', order: txid, step: 'dispute', body: 'It leaks.' }
  expect(await bob.as(({ marketAsk }) => marketAsk(request, async () => true))).toHaveProperty('txid')
  expect(told).toHaveBeenCalledWith(expect.stringContaining('The money is still in escrow.'))
})

test.each([
  ['the network refused signs nothing', { refuse: { status: 400 } }, 0],
  ['never reached the network signs nothing', { drop: true }, 0],
  ['was written without an answer is signed with the next look at the orders', { loseAnswer: true }, TOTAL - CUT - 60],
])('a step that %s', async (_, fault, paid) => {
  const { txid } = await buy(await sell())
  await step(ann, txid, 'seller', 'fulfil')
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { ...fault, only: '/api/sponsor' })
  await expect(step(bob, txid, 'buyer', 'receive')).rejects.toThrow()
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await bob.as(({ readOwnOrders }) => readOwnOrders(people.bob.address))
  expect(paidOut(txid)).toMatchObject({ ann: paid, bob: 0 })
})

test('nobody can bid on a thing that was just sold through an offer', async () => {
  const auctioned = await sell({ price: '', auction: true, reserve: '5', days: '1' })
  const bid = (amount: number) => bob.as(({ placeBid }) => placeBid(auctioned, amount))
  await bid(600)
  const offer = await bob.as(({ writeRecord }) => writeRecord({ p: 'morvik-offer', listing: auctioned, amount: 3000 }))
  await ann.as(({ writeRecord }) => writeRecord({ p: 'morvik-accept', offer }))
  const listing = await listingOf(auctioned)
  await bob.as(async ({ dealFor, buyListing }) =>
    buyListing(await dealFor(listing, { shipTo: SHIP_TO, offer, price: 3000 })),
  )
  await expect(bid(900)).rejects.toThrow('It has just been sold. Nothing was bid.')
})

test('accepted offers and won auctions are paid at the agreed price', async () => {
  const offered = await sell()
  const offer = await bob.as(({ writeRecord }) =>
    writeRecord({ p: 'morvik-offer', listing: offered, amount: 3000, message: '' }),
  )
  const at = async (txid: string, wish: object) => {
    const listing = await listingOf(txid)
    return bob.as(async ({ dealFor, buyListing }) => buyListing(await dealFor(listing, { shipTo: SHIP_TO, ...wish })))
  }
  await expect(at(offered, { offer, price: 3000 })).rejects.toThrow('The seller has not taken that offer.')
  await ann.as(({ writeRecord }) => writeRecord({ p: 'morvik-accept', offer }))
  expect(await at(offered, { offer, price: 3000 })).toMatchObject({ total: 120_000_000 })

  const auctioned = await sell({ price: '', auction: true, reserve: '5', days: '1' })
  const bid = (amount: number) => bob.as(({ placeBid }) => placeBid(auctioned, amount))
  const lot = await listingOf(auctioned)
  const standing = (above = 0) =>
    bob.as(async ({ readListing, ownBidText }) => {
      const { auction } = await readListing(auctioned)
      return ownBidText(lot, auction?.high ? { ...auction, high: { amount: auction.high.amount + above } } : auction)
    })
  await expect(bid(400)).rejects.toThrow('a bid must be at least $5.00')
  expect(await standing()).toBe('')
  await bid(600)
  // The user bids the same again, as if the app had been closed before they saw that their bid was accepted.
  await expect(bid(600)).rejects.toThrow(
    'a bid must be at least $7.00. The highest is $6.00: if that is your bid, it still counts.',
  )
  expect(await standing()).toContain('you are the highest')
  expect(await standing(100)).toBe('Your $6.00 is not the highest bid.')
  await expect(at(auctioned, {})).rejects.toThrow('It is at auction')
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 90_000_000 })
  try {
    const { auction } = await bob.as(({ readListing }) => readListing(auctioned))
    await expect(bid(900)).rejects.toThrow('This auction has ended. Nothing was bid.')
    expect(auction).toMatchObject({ bids: 1, ended: true, winner: { bidder: people.bob.address, amount: 600 } })
    const request = { type: 'market-buy', listing: auctioned, shipTo: SHIP_TO }
    expect(await bob.as(({ marketAsk }) => marketAsk(request, async () => true))).toMatchObject({ total: 24_000_000 })
  } finally {
    vi.useRealTimers()
  }
})

test('a buyer who offered 3,000 satoshis never pays 30 dollars, even if the seller changes the currency', async () => {
  const form = { ...EMPTY_FORM, title: 'A lantern', price: '5000', currency: 'BSV' as const }
  const publish = (one: SellForm, edited: MarketListing | null) =>
    ann.as(({ publishListing }) => publishListing(one, { edited, shop: null, onStep() {} }))
  const first = await publish(form, null)
  const offer = await bob.as(({ writeRecord }) =>
    writeRecord({ p: 'morvik-offer', listing: first, amount: 3_000, message: '' }),
  )
  const inDollars = { ...form, price: '50', currency: 'USD' as const }
  await expect(publish(inDollars, await listingOf(first))).rejects.toThrow('in its old currency')
  const changed = { p: 'morvik-listing', title: 'A lantern', kind: 'good', qty: 1, price: 5_000, currency: 'USD' }
  const second = await ann.as(({ writeRecord }) => writeRecord({ ...changed, replaces: first }))
  await ann.as(({ writeRecord }) => writeRecord({ p: 'morvik-accept', offer }))
  const listing = await listingOf(second)
  const deal = (wish: object) => bob.as(({ dealFor }) => dealFor(listing, { shipTo: SHIP_TO, ...wish }))
  await expect(deal({ offer, price: 3_000 })).rejects.toThrow('another currency')
  expect(await deal({})).toMatchObject({ total: 200_000_000 })
})

test.each([2, 400])('a listing whose answer was lost is made once, also if it is pressed %i s later', async (later) => {
  const title = `Lamp after ${later} s`
  const form = { ...EMPTY_FORM, title, price: '12,50', auction: true }
  const publish = () => ann.as(({ publishListing }) => publishListing(form, { edited: null, shop: null, onStep() {} }))
  network.fault('reader', { loseAnswer: true, only: '/api/sponsor', times: 2 })
  network.fault('fallback-reader', { drop: true, only: '/api/sponsor', times: 2 })
  await expect(publish()).rejects.toThrow()
  network.fault('reader', null)
  network.fault('fallback-reader', null)
  // If the record were made again now, the auction would end later, and be a different listing.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + later * 1000 })
  try {
    const txid = await publish()
    const { listings } = await bob.as(({ readListings }) => readListings({ category: null, search: title }))
    expect(listings.map((listing) => listing.txid)).toEqual([txid])
    expect(listings[0]).toMatchObject({ price: 1250, currency: 'USD' })
  } finally {
    vi.useRealTimers()
  }
})

test('an auction is opened once, though the seller locked the wallet and typed it again', async () => {
  const title = 'A lamp typed twice'
  const publish = (meanwhile = () => {}) =>
    ann.as(({ publishListing }) =>
      publishListing(
        { ...EMPTY_FORM, title, price: '12,50', auction: true },
        { edited: null, shop: null, onStep: meanwhile },
      ),
    )
  await publish(() => announce('quenrix:locking'))
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  try {
    const txid = await publish()
    const { listings } = await bob.as(({ readListings }) => readListings({ category: null, search: title }))
    expect(listings.map((one) => one.txid)).toEqual([txid])
  } finally {
    vi.useRealTimers()
  }
})

test('a thing is listed once, though its picture was still being sent when the seller pressed again', async () => {
  const title = 'A pot pressed twice'
  const picture = () => new File(['hi'.repeat(40)], 'pot.png', { type: 'image/png' })
  const publish = () =>
    ann.as(({ publishListing }) =>
      publishListing(
        { ...EMPTY_FORM, title, price: '12,50', picture: picture() },
        { edited: null, shop: null, onStep() {} },
      ),
    )
  await Promise.all([publish(), publish()])
  const { listings } = await bob.as(({ readListings }) => readListings({ category: null, search: title }))
  expect(listings).toHaveLength(1)
})

test.each(['answer was lost', 'user locked the wallet'])('a site whose %s lists a thing once', async (trouble) => {
  const listing = { title: `A pot whose ${trouble}`, price: 900 }
  const list = (meanwhile = () => {}) =>
    ann.as(({ marketAsk }) =>
      marketAsk({ type: 'market-sell', listing, pictures: [{ base64: 'aGk=', type: 'image/png' }] }, async () => {
        meanwhile()
        return true
      }),
    )
  if (trouble === 'answer was lost') {
    network.fault('reader', { loseAnswer: true, only: '/sponsor/opreturn' })
    network.fault('fallback-reader', { drop: true })
    await expect(list()).rejects.toThrow()
    for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  } else await list(() => announce('quenrix:locking'))
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 60_000 })
  try {
    const { txid } = (await list()) as { txid: string }
    const { listings } = await bob.as(({ readListings }) => readListings({ category: null, search: listing.title }))
    expect(listings.map((one) => one.txid)).toEqual([txid])
  } finally {
    vi.useRealTimers()
  }
})
