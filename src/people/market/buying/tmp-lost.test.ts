// The phone ends the app in the middle of a purchase, or nobody answers, and its user presses Buy again.
import '../../../../test/killable-app.ts'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../../../network/open.ts'
import { genuineRecords } from '../../../../network/services/reader/records/index.ts'
import { firstApp, killedAt, newPhone } from '../../../../test/killable-app.ts'
import { PHRASE } from '#engine/holdings.testing.ts'
import { person } from '../../../../test/person.ts'

const seller = person('a seller')
let network: Network
let app: Quenrix
let me = ''

beforeAll(async () => {
  ;({ network } = await firstApp())
  app = await newPhone(network, PHRASE)
  me = (await app.wallet.identityAddress()).address
  network.reader.keys.set(seller.address, seller.pub)
  for (let coins = 0; coins < 8; coins++) network.main.pay(me, 50_000_000)
  await readChain()
}, 60_000)
beforeEach(() => localStorage.removeItem('quenrix.market.purchases.v1'))
afterAll(async () => {
  await app.vault.lock()
  await network.close()
})

async function readChain() {
  network.main.mine()
  await app.wallet.refresh()
}

let made = 0
async function somethingForSale(): Promise<string> {
  const fields = {
    p: 'morvik-listing',
    title: `Honey ${++made}`,
    price: 5_000_000,
    currency: 'BSV',
    kind: 'good',
    qty: 9,
  }
  const signed = await seller.signRecord({ ...fields, t: unixNow() })
  return network.main.pay([{ script: fromHex(recordScript(signed.p, signed)), satoshis: 0 }]).txid
}

/** As the app does at a press, with the modules that it has since its last start. */
async function buy(txid: string) {
  const [{ readListing }, { buyListing, dealFor }] = await Promise.all([import('../reading.ts'), import('./buy.ts')])
  const { listing } = await readListing(txid)
  if (!listing) throw new Error('It is not for sale.')
  return buyListing(await dealFor(listing, { shipTo: '4 Quay Street, Galway' }))
}

async function ownOrders() {
  const [{ readOwnOrders }, { allPurchases }] = await Promise.all([import('../orders.ts'), import('./purchases.ts')])
  const { buying, troubles } = await readOwnOrders(me)
  return { buying, troubles, open: allPurchases() }
}

const paymentsFor = (title: string) =>
  genuineRecords(network.main, 'morvik-order').filter(({ record }) => record.title === title).length

const told = () => network.reader.chat.messages.length

test.each([
  ['before it is signed', '/api/market/quote', 'answered', 0],
  ['before the miners hear of it', 'arc/v1/tx', 'asking', 0],
  ['while the miners answer', 'arc/v1/tx', 'answered', 1],
  ['before the seller is told where to ship it', '/api/chat/dm', 'asking', 1],
] as const)('a purchase cut short %s is paid once', async (_, part, when, paidBefore) => {
  const listing = await somethingForSale()
  const messages = told()
  await killedAt(part, when, () => buy(listing))
  expect(paymentsFor(`Honey ${made}`)).toBe(paidBefore)
  app = await newPhone(network, PHRASE)
  await readChain()

  if (paidBefore) {
    // The order is there, and its seller hears where it goes.
    const { buying, troubles, open } = await ownOrders()
    expect([buying[0]?.listing, troubles, open]).toEqual([listing, [], []])
  } else {
    await buy(listing)
    expect((await ownOrders()).buying[0]?.listing).toBe(listing)
  }
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
  expect(told()).toBe(messages + 1)
})

