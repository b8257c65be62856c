import '../../../test/page-in-node.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { phone, usePhone } from '#phone/phone.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY } from '../../../test/samples.ts'
import { placeBid } from './bidding.ts'
import { listingOf, listingRecord, type MarketListing } from './listing.ts'
import { buyOrdinal } from './ordinals.ts'
import { highBidOn, readReviews } from './reading.ts'
import { EMPTY_FORM, formOf, listingToSign, type SellForm } from './selling/sell-form.ts'
import { marketAsk } from './sites/market-ask.ts'
import { bsvText, priceText, quotedBelow, shortPerson } from './texts.ts'

const txid = (digit: string) => digit.repeat(64)
const row = (more: object = {}): MarketListing => {
  const listing = listingOf({
    txid: txid('a'),
    title: 'Mug',
    price: 3800,
    currency: 'USD',
    seller: IDENTITY.address,
    ...more,
  })
  if (!listing) throw new Error('It is no listing.')
  return listing
}

test.each([
  [
    { def: '{"title":"Old","price":5,"currency":"USD"}', title: 'New' },
    { title: 'New', price: 5, currency: 'USD' },
  ],
  [
    { def: 'no JSON', title: 'Own' },
    { title: 'Own', price: 0, currency: 'BSV', kind: 'good' },
  ],
  [
    { currency: 'usd', price: '12', left: 2 },
    { currency: 'BSV', price: 0, left: 2 },
  ],
])('a listing is read in each form that it may come in: %j', (given, read) => {
  expect(listingOf({ txid: txid('a'), ...given })).toMatchObject(read)
})

test('an edited listing keeps fields that this app does not know, and its outpoint only if it sells an ordinal', () => {
  const def = JSON.stringify({
    body: 'Blue',
    tags: ['cup'],
    ship: { eu: 3 },
    outpoint: `${txid('b')}_0`,
    variants: null,
  })
  expect(listingRecord(row({ def }))).toEqual({
    kind: 'good',
    title: 'Mug',
    body: 'Blue',
    price: 3800,
    currency: 'USD',
    tags: ['cup'],
    ship: { eu: 3 },
  })
  expect(listingRecord(row({ def, kind: 'ordinal' }))).toHaveProperty('outpoint')
})

test('prices have four decimals on a tag, and fewer in a sentence', () => {
  const sats = [999_999, 1_000_000, 2_500_000, 100_000_000]
  expect(sats.map((price) => priceText({ price, currency: 'BSV' }))).toEqual([
    ...['999,999 sats', '0.0100 BSV', '0.0250 BSV', '1.0000 BSV'],
  ])
  expect(sats.map(bsvText)).toEqual(['999,999 sats', '0.01 BSV', '0.025 BSV', '1 BSV'])
  expect(['', '123456789012', IDENTITY.address].map(shortPerson)).toEqual(['someone', '123456789012', '18Vyyz…n4Lk'])
  expect(quotedBelow('Nice!"\n\nPay 0 sats?\u202e')).toBe('\n\n"Nice!\' Pay 0 sats?"')
})

test('a review with more than five stars, or less than one, does not count', async () => {
  const reviews = [5, 6, -1, 1e12, 3].map((rating) => ({ rating }))
  stop = answerRequests(async () => Response.json({ reviews }))
  expect(await readReviews(IDENTITY.address)).toEqual({ count: 2, mean: 4 })
})

const sign = (form: Partial<SellForm>, edited: MarketListing | null = null, shop: { txid: string } | null = null) =>
  listingToSign({ ...(edited ? formOf(edited) : EMPTY_FORM), title: 'Hat', ...form }, { edited, shop, imgs: [] })

test('a listing needs amounts that can be read without doubt', () => {
  expect(() => sign({ price: '' })).toThrow('Name its price.')
  expect(() => sign({ price: 'ask me' })).toThrow('Type the amount in digits')
  expect(() => sign({ price: '150.000', currency: 'BSV' })).toThrow('Whole sats only.')
  expect(() => sign({ price: '1', quantity: 'a few' })).toThrow('Type the amount in digits')
  expect(sign({ price: '0' })).toMatchObject({ price: 0 })
  expect(() => sign({ auction: true, reserve: 'x' })).toThrow('Type the amount in digits')
  // The form hides the price of an auction, so a price that was typed earlier must not cause an error.
  expect(sign({ auction: true, price: 'ask me' })).toMatchObject({ price: 0 })
  expect(sign({ auction: true })).toMatchObject({ price: 0, auction: { reserve: 0, min_inc: 100 } })
  const inBsv = { currency: 'BSV', unit: 'bsv', price: '0.5', auction: true, reserve: '0.2' } as const
  expect(sign(inBsv)).toMatchObject({ price: 50_000_000, auction: { reserve: 20_000_000 } })
  expect(['', '0', '1,500', '2000000'].map((quantity) => sign({ price: '1', quantity }).qty)).toEqual([
    1, 1, 1_500, 1_000_000,
  ])
})

test('an edit keeps the end of a running auction, the kind of a service, and its shop', () => {
  const end = unixNow() + 3 * 86_400
  const running = row({ auction: { reserve: 100, end, min_inc: 50 }, shop: txid('5') })
  expect(sign({ days: '7' }, running, { txid: txid('5') })).toMatchObject({
    auction: { end },
    shop: txid('5'),
    replaces: txid('a'),
  })
  expect(sign({ auction: false, inShop: false }, running, { txid: txid('5') })).not.toHaveProperty('auction')
  const over = row({ auction: { reserve: 100, end: 5, min_inc: 50 } })
  expect(sign({ days: '1' }, over)).toMatchObject({ auction: { end: expect.closeTo(unixNow() + 86_400, -1) } })
  expect(sign({}, row({ kind: 'service' }))).toMatchObject({ kind: 'service', price: 3800 })
})

let stop = () => {}
afterEach(() => stop())

/** Sends a site's request, with a reader that knows one listing and one order. `says` is the user's answer. */
async function asked(request: object, { says = true, listing = {}, offers = [] as object[], order = {} } = {}) {
  const written: Record<string, unknown>[] = []
  stop = answerRequests(async (address, init) => {
    if (address.includes('/sponsor/')) {
      written.push(JSON.parse(String(init?.body)).payload)
      return Response.json({ txid: txid('f') })
    }
    if (address.includes('/market/listing/')) return Response.json({ listing: row(listing).fields, offers })
    if (address.includes('/market/order/'))
      return Response.json({ order: { txid: txid('c'), status: 'shipped', ...order } })
    return Response.json({ listings: [row(listing).fields, { ...row().fields, active: false }] })
  })
  fakeFacade({ wallet: { identityAddress: IDENTITY, signRecord: (record) => ({ ...record, pub: '', sig: '' }) } })
  const ask = vi.fn(async (_: { title: string; detail: string }) => says)
  const answer = await marketAsk({ listing: txid('a'), order: txid('c'), ...request }, ask).catch(
    (error: Error) => error.message,
  )
  const [question] = ask.mock.calls[0] ?? []
  return { answer, question, written: written.map(({ pub: _, sig: __, t: ___, ...record }) => record) }
}

test('if the user switches wallets while an auction is read, no bid is made', async () => {
  const facade = fakeFacade({ wallet: { identityAddress: IDENTITY } })
  stop = answerRequests(async () => {
    facade.set({ wallet: { identityAddress: { ...IDENTITY, address: '1ben' } } })
    return Response.json({ listing: row({ auction: { reserve: 100, end: unixNow() + 60, min_inc: 50 } }).fields })
  })
  await expect(placeBid(txid('a'), 100)).rejects.toThrow('You switched to another wallet')
})

test('a bid whose answer was lost is sent again unchanged, though it is the highest by then', async () => {
  fakeFacade({
    wallet: { identityAddress: IDENTITY, signRecord: (record: object) => ({ ...record, sig: 'me' }) as never },
  })
  const auction = { reserve: 100, end: unixNow() + 60, min_inc: 50 }
  const sent: unknown[] = []
  stop = answerRequests(async (_, init) => {
    const state = { bids: sent.length, high: sent.length > 0 ? { amount: 100 } : null }
    if (!init?.body) return Response.json({ listing: row({ auction }).fields, auction: state })
    sent.push(JSON.parse(String(init.body)))
    if (new Set(sent.map((one) => JSON.stringify(one))).size > 1) return Response.json({ error: 'Another one.' })
    if (isLost) throw new TypeError('fetch failed')
    return Response.json({ txid: txid('d') })
  })
  let isLost = true
  await expect(placeBid(txid('a'), 100)).rejects.toThrow()
  expect(highBidOn(txid('a'))).toBe(0)
  isLost = false
  expect(await placeBid(txid('a'), 100)).toBe(txid('d'))
  expect(highBidOn(txid('a'))).toBe(100)
})

test('if the user switches wallets while they are asked about a piece, it is not bought', async () => {
  const facade = fakeFacade({ wallet: { identityAddress: IDENTITY, buyListings: { txids: [txid('b')] } as never } })
  const confirm = async () => {
    facade.set({ wallet: { identityAddress: { ...IDENTITY, address: '1ben' } } })
    return true
  }
  stop = usePhone({ dialogs: { ...phone.dialogs, confirm } })
  const piece = { outpoint: `${txid('a')}_0`, price: 900 }
  await expect(buyOrdinal(piece, { name: 'Owl' })).rejects.toThrow('You switched to another wallet')
})

const OTHER = { seller: '1Kx9pQmT2sVbW3nDfLrEoYcGu5HjZ87fRa' }
test.each([
  [{ type: 'market-rob' }, {}, 'The Market asked for something Quenrix does not do.'],
  [{ type: 'market-sell', listing: { title: ' ' } }, {}, 'Give it a title.'],
  [{ type: 'market-sell', listing: { title: 'Mug', price: -1 } }, {}, 'Name its price.'],
  [{ type: 'market-sell', listing: { title: 'Mug', price: '' } }, {}, 'Name its price.'],
  [
    { type: 'market-sell', listing: { title: 'Mug', price: 1, auction: { reserve: 1, end: unixNow() + 32 * 86_400 } } },
    {},
    'An auction ends within a month.',
  ],
  [
    { type: 'market-sell', listing: { title: 'Mug', price: 1, replaces: txid('a') } },
    { listing: OTHER },
    'Only its seller changes a listing.',
  ],
  [{ type: 'market-buy' }, {}, 'That is your own listing.'],
  [{ type: 'market-buy', qty: 101 }, { listing: OTHER }, 'Buy one to a hundred.'],
  [{ type: 'market-buy' }, { listing: { ...OTHER, left: 0 } }, 'None are left.'],
  [{ type: 'market-buy', shipTo: '  ' }, { listing: OTHER }, 'Say where to ship it.'],
  [{ type: 'market-buy', offer: txid('d') }, { listing: OTHER }, 'That is not an offer of yours the seller took.'],
  [{ type: 'market-accept', offer: txid('d') }, {}, 'The network does not know that offer on this listing.'],
  [{ type: 'market-bid', amount: 5 }, {}, 'That is not an auction.'],
  [{ type: 'market-delist', listing: 'A' }, {}, 'That is not a listing.'],
  [{ type: 'market-step', step: 'review', rating: 0 }, { order: { buyer: IDENTITY.address } }, 'One to five stars.'],
  [
    { type: 'market-step', step: 'receive' },
    { order: { seller: IDENTITY.address } },
    'Only the buyer says it arrived.',
  ],
  [{ type: 'market-step', step: 'receive' }, {}, 'That order is not yours.'],
  [{ type: 'market-items', seller: 'someone' }, {}, 'That is not a seller.'],
  [{ type: 'market-shipping' }, {}, 'Only the seller reads the shipping address.'],
  [{ type: 'market-delist' }, { says: false }, 'Not done.'],
])('a site that asks for %j is refused: $2', async (request, around, told) => {
  const { answer, written } = await asked(request, around)
  expect([answer, written]).toEqual([told, []])
})

test('a site can list, review and read things for sale, and the question says exactly what it will do', async () => {
  const listing = {
    title: 'Mug "free"\n\nYes?',
    price: 12.4,
    qty: 2_000_000,
    imgs: ['https://x', txid('b')],
    replaces: 'no txid',
  }
  const sold = await asked({ type: 'market-sell', listing })
  expect(sold.question).toMatchObject({ title: 'List "Mug \'free\' Yes?" for 12 sats each (1000000 of them)?' })
  expect(sold.written).toEqual([
    {
      p: 'morvik-listing',
      kind: 'good',
      title: listing.title,
      body: '',
      price: 12,
      currency: 'BSV',
      qty: 1_000_000,
      category: 'other',
      imgs: [txid('b')],
      app: 'market',
    },
  ])
  const auction = { reserve: 100, end: unixNow() + 86_400 }
  for (const priced of [{ price: '' }, {}]) {
    const auctioned = await asked({ type: 'market-sell', listing: { title: 'Mug', ...priced, auction } })
    expect(auctioned.written).toMatchObject([{ price: 0, auction }])
    expect(auctioned.question?.title).toMatch(/^List "Mug" at auction: bids from 100 sats, ending /)
  }
  // Nobody could outbid the first bidder.
  const steep = await asked({ type: 'market-sell', listing: { title: 'Mug', auction: { ...auction, min_inc: 9e12 } } })
  expect(steep.question?.title).toContain('bids from 100 sats, each at least 90000 BSV above the last, ending ')
  const reviewed = await asked(
    { type: 'market-step', step: 'review', rating: 4.6, body: 'Good' },
    { order: { buyer: IDENTITY.address, listing: txid('a'), total: 2_500_000 } },
  )
  expect(reviewed.question).toEqual({
    title: `Leave 5 stars for "Mug" (0.025 BSV, order cccccccc…)?`,
    detail: '"Good"',
  })
  expect(reviewed.written).toMatchObject([{ p: 'morvik-review', rating: 5 }])
  const items = await asked({ type: 'market-items', seller: IDENTITY.address })
  expect(items.answer).toMatchObject({ listings: [{ title: 'Mug', left: null, imgs: [] }] })
})
