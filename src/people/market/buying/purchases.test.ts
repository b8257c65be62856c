import '../../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { PURCHASES_KEY } from '../kept.ts'
import type { MarketListing } from '../listing.ts'
import { BoughtBefore, buyListing } from './buy.ts'
import { keepPurchase, noteHeard, notePaid, noteTold, openPurchase, unheardPurchase } from './purchases.ts'

const purchase = { id: 'sig', me: '1Ann', listing: 'tea', title: 'Tea', seller: null, total: 5, at: 0 }
const kept = { ...purchase, toSeller: 5, inEscrow: false, request: { to: '1Bob', satoshis: 5 } }

test('a buyer who was told that a purchase is paid is not told again, though the orders were read meanwhile', () => {
  keepPurchase(kept)
  const read = notePaid(kept, 'txid')
  expect(unheardPurchase('1Ann', 'tea')).toEqual(read)
  noteHeard(read)
  noteTold(read)
  expect(unheardPurchase('1Ann', 'tea')).toBeNull()
})

test.each([
  ['a larger sum', { satoshis: 500 }],
  ['another payee', { satoshis: 5, extraOutputs: [{ to: '1Eve', satoshis: 500 }] }],
  ['everything', { satoshis: 5, sweep: true }],
  ['the change', { satoshis: 5, changeSourceId: 'eve' }],
])(
  'a purchase never costs more than the button says, though a stranger’s wallet file has noted %s for it',
  (_, asked) => {
    keepPurchase({ ...kept, id: 'eve', listing: 'pot', request: { to: '1Eve', ...asked } })
    localStorage.setItem(PURCHASES_KEY, `${localStorage.getItem(PURCHASES_KEY)} `)
    expect(openPurchase('1Ann', 'pot')).toBeNull()
  },
)

const signer = { ...IDENTITY, via: 'quenrix', address: '1Ann' } as const
const lock = () => {
  announce('quenrix:locking')
  return signer
}

test('a buyer whose earlier purchase is found while they are asked hears of it once, even if a lock first hid it', async () => {
  const facade = fakeFacade({ wallet: { signer: lock } })
  const before = { ...kept, id: 'another', listing: 'cup' }
  keepPurchase(before)
  const listing = { txid: 'cup' } as MarketListing
  const deal = { ...before, listing, shipTo: '', pay: { before }, wish: {}, paidBefore: undefined }
  notePaid(before, 'txid')
  await expect(buyListing(deal)).rejects.toThrow(BoughtBefore)
  expect(unheardPurchase('1Ann', 'cup')).not.toBeNull()
  facade.set({ wallet: { signer } })
  await expect(buyListing(deal)).rejects.toThrow(BoughtBefore)
  expect(unheardPurchase('1Ann', 'cup')).toBeNull()
})

test('a buyer who locks the wallet during the payment and presses again is not told a second time that it is paid', async () => {
  fakeFacade({ wallet: { signer, send: { txid: 'txid' } as never } })
  const before = { ...kept, id: 'a third', listing: 'pot' }
  keepPurchase(before)
  const listing = { txid: 'pot' } as MarketListing
  const deal = { ...before, listing, shipTo: '', pay: { before }, wish: {}, paidBefore: undefined }
  const first = buyListing(deal)
  lock()
  await Promise.all([first, buyListing(deal)])
  expect(unheardPurchase('1Ann', 'pot')).toBeNull()
})
