// The app is closed in the middle of a purchase, or gets no answer. Then the user presses "Buy" again.
import '../../../../test/killable-app.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { recordScript } from '#chain/scripts/records/write.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import type { Quenrix } from '#common/types/facade.ts'
import type { Network } from '../../../../network/open.ts'
import { genuineRecords } from '../../../../network/services/reader/records/index.ts'
import { firstApp, killedAt, metAt, openApp, PASSWORD } from '../../../../test/killable-app.ts'
import { person } from '../../../../test/person.ts'

const seller = person('a seller')
let network: Network
let app: Quenrix
let me = ''

beforeAll(async () => {
  ;({ network, app } = await firstApp())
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

/** Presses "Buy". The returned function answers yes to the question that the app then asks. */
async function ask(txid: string) {
  const [{ readListing }, { buyListing, dealFor }] = await Promise.all([import('../reading.ts'), import('./buy.ts')])
  const { listing } = await readListing(txid)
  if (!listing) throw new Error('It is not for sale.')
  const deal = await dealFor(listing, { shipTo: '4 Quay Street, Galway' })
  return () => buyListing(deal)
}

const buy = async (txid: string) => (await ask(txid))()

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
  ['after the seller was told', '/api/chat/dm', 'answered', 1],
] as const)('a purchase cut short %s is paid once, and the seller is told once', async (_, part, when, paidBefore) => {
  const listing = await somethingForSale()
  const messages = told()
  await killedAt(part, when, () => buy(listing))
  expect(paymentsFor(`Honey ${made}`)).toBe(paidBefore)
  app = await openApp(network)
  await readChain()

  if (paidBefore) {
    // The order exists. If the seller does not know the shipping address yet, reading the orders sends it.
    const { buying, troubles, open } = await ownOrders()
    expect([buying[0]?.listing, troubles, open]).toEqual([listing, [], []])
  } else {
    await buy(listing)
    expect((await ownOrders()).buying[0]?.listing).toBe(listing)
  }
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
  expect(told()).toBe(messages + 1)
})

/** Changes the stored time of a purchase. */
function notedLater(seconds: number): void {
  const kept = localStorage.getItem('quenrix.market.purchases.v1') ?? ''
  const moved = kept.replace(/"at":(\d+)/, (_, at) => `"at":${Number(at) + seconds}`)
  localStorage.setItem('quenrix.market.purchases.v1', moved)
}

test.each(['arc/v1/tx', '/api/chat/dm'])(
  'Buy pressed again after a crash at %s says that it is paid, and pays nothing, also where clocks differ',
  async (part) => {
    await readChain()
    const listing = await somethingForSale()
    await killedAt(part, 'answered', () => buy(listing))
    notedLater(50)
    app = await openApp(network)
    await expect(buy(listing)).rejects.toThrow('went out after all')
    expect(paymentsFor(`Honey ${made}`)).toBe(1)
    await readChain()
    // The buyer now knows that the first purchase is paid, so this press means another one.
    await buy(listing)
    expect(paymentsFor(`Honey ${made}`)).toBe(2)
  },
)

test('a purchase cut short is sent again as it was, though the network says that it is two days later', async () => {
  const listing = await somethingForSale()
  await killedAt('arc/v1/tx', 'asking', () => buy(listing))
  app = await openApp(network)
  const [{ heardNetworkTime }, { readListing }, { buyListing, dealFor }] = await Promise.all([
    import('#common/clock.ts'),
    import('../reading.ts'),
    import('./buy.ts'),
  ])
  const { listing: found } = await readListing(listing)
  if (!found) throw new Error('It is not for sale.')
  heardNetworkTime(Date.now() + 2 * 86_400_000)
  const deal = await dealFor(found, { shipTo: '4 Quay Street, Galway' }).finally(() => heardNetworkTime(Date.now()))
  expect(deal.pay).toMatchObject({ before: { listing } })
  await buyListing(deal)
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
})

test('a seller is told the shipping address later if the chat was down when the payment was found', async () => {
  const silence = (isSilent: boolean) => {
    const fault = isSilent ? { refuse: { status: 503 }, only: '/api/chat' } : null
    for (const name of ['reader', 'fallback-reader']) network.fault(name, fault)
  }
  const listing = await somethingForSale()
  const messages = told()
  await killedAt('arc/v1/tx', 'answered', () => buy(listing))
  app = await openApp(network)
  silence(true)
  await buy(listing).catch(() => {})
  silence(false)
  expect((await ownOrders()).troubles).toEqual([])
  expect(told()).toBe(messages + 1)

  // This purchase is old, and is finished in the background, where the buyer sees no error.
  const other = await somethingForSale()
  await killedAt('/api/chat/dm', 'asking', () => buy(other))
  notedLater(-50_000)
  app = await openApp(network)
  silence(true)
  const { finishOrders } = await import('../orders.ts')
  await finishOrders(me)
  silence(false)
  await ownOrders()
  expect(told()).toBe(messages + 2)
  await readChain()
})

test('a purchase of long ago is not paid twice while the network is too busy to show the order', async () => {
  await readChain()
  const listing = await somethingForSale()
  await killedAt('arc/v1/tx', 'answered', () => buy(listing))
  notedLater(-50_000)
  app = await openApp(network)
  network.fault('reader', { refuse: { status: 429 }, only: '/api/rawtx/' })
  network.fault('explorer', { refuse: { status: 404 }, only: '/hex' })
  await ownOrders()
  await expect(buy(listing)).rejects.toThrow('that payment may have gone out')
  for (const name of ['reader', 'explorer']) network.fault(name, null)
  await expect(buy(listing)).rejects.toThrow('went out after all')
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
})

test('a purchase of long ago is not paid twice if the network no longer lists the order', async () => {
  const listing = await somethingForSale()
  await killedAt('arc/v1/tx', 'answered', () => buy(listing))
  notedLater(-50_000)
  app = await openApp(network)
  const { useRequest: answerRequests } = await import('#common/request.ts')
  const putBack = answerRequests((url, init) =>
    url.includes('/api/market/orders/')
      ? Promise.resolve(Response.json({ buying: [], selling: [] }))
      : fetch(url, init),
  )
  await ownOrders()
  await expect(buy(listing)).rejects.toThrow('went out after all')
  putBack()
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
})

test('a purchase without an answer is sent again as it was, also while the reader is silent', async () => {
  await readChain()
  const listing = await somethingForSale()
  for (const name of ['arc', 'explorer', 'policy-arc']) network.fault(name, { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/api/relay' })
  await expect(buy(listing)).rejects.toThrow('may have gone out')
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
  for (const name of ['arc', 'explorer', 'policy-arc']) network.fault(name, null)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/api/market/orders' })
  await buy(listing)
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
  // The buyer knows about the first purchase, so this press buys a second one.
  await buy(listing)
  expect(paymentsFor(`Honey ${made}`)).toBe(2)
})

test('a purchase without an answer stays the same one when the wallet is locked as it is sent again', async () => {
  await readChain()
  const listing = await somethingForSale()
  for (const name of ['arc', 'explorer', 'policy-arc']) network.fault(name, { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/api/relay' })
  await expect(buy(listing)).rejects.toThrow('may have gone out')
  for (const name of ['arc', 'explorer', 'policy-arc']) network.fault(name, null)
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { delay: 2_000, refuse: { status: 503 }, only: '/api/market/orders' })
  const [{ payAgain }, { openPurchase }] = await Promise.all([import('./buy.ts'), import('./purchases.ts')])
  const open = openPurchase(me, listing)
  if (!open) throw new Error('Nobody knows of it.')
  const again = expect(payAgain(open)).rejects.toMatchObject({ code: 'locked' })
  await app.vault.lock()
  await again
  for (const name of ['reader', 'fallback-reader']) network.fault(name, null)
  await app.vault.unlock(PASSWORD)
  expect(openPurchase(me, listing)).toEqual(open)
})

const beginLocking = async () => announce('quenrix:locking')

test.each<[string, (listing: string) => Promise<unknown>]>([
  ['it was being paid', async (listing) => metAt('/api/market/quote', beginLocking, await ask(listing))],
  [
    'their orders were being read after a crash',
    async (listing) => {
      await killedAt('arc/v1/tx', 'answered', () => buy(listing))
      app = await openApp(network)
      await metAt('/api/market/orders', beginLocking, ownOrders)
    },
  ],
])('a buyer who locked the wallet while %s does not pay for it again', async (_, lockEarly) => {
  await readChain()
  const listing = await somethingForSale()
  await lockEarly(listing)
  app = await openApp(network)
  await expect(buy(listing)).rejects.toThrow('went out after all')
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
})

test('two presses at once are one purchase', async () => {
  const listing = await somethingForSale()
  const [one, other] = await Promise.all([buy(listing), buy(listing)])
  expect(one.txid).toBe(other.txid)
  expect(paymentsFor(`Honey ${made}`)).toBe(1)
})

test('if a payment is found while the question is still open, pressing Buy again does not pay a second time', async () => {
  await readChain()
  const listing = await somethingForSale()
  const [{ readListing }, { buyListing, dealFor }] = await Promise.all([import('../reading.ts'), import('./buy.ts')])
  const { listing: honey } = await readListing(listing)
  if (!honey) throw new Error('It is not for sale.')
  const asked = await dealFor(honey, { shipTo: '4 Quay Street, Galway' })
  for (const name of ['arc', 'explorer', 'policy-arc']) network.fault(name, { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true, only: '/api/relay' })
  await expect(buyListing(asked)).rejects.toThrow('may have gone out')
  for (const name of ['arc', 'explorer', 'policy-arc', 'reader', 'fallback-reader']) network.fault(name, null)
  await readChain()
  await ownOrders()
  // Five seconds pass, so that a newly signed order would be a different one.
  const now = Date.now.bind(Date)
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => now() + 5_000)
  const again = await buyListing(asked).catch(String)
  clock.mockRestore()
  expect([paymentsFor(`Honey ${made}`), again]).toEqual([1, expect.stringContaining('went out after all')])
})
