// Land is paid for once, whatever fails or comes late: the real wallet on a network of its own.
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { recordScript } from '#chain/scripts/records/write.ts'
import { signerOf, signRecord } from '#chain/scripts/signed-record.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { sha256 } from '#common/hashes.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { genuineRecords } from '../../../../network/services/reader/records/index.ts'
import { installMobileFacade } from '../../frame.ts'

/**
 * Lets payments for land fail, come late or collide, and then counts on the chain what the wallet
 * has paid. All tests share one network where a plot costs 500 sats, and a founded plot stays
 * founded, so each test uses plots of its own. The vault and the address are new for each test,
 * and `payments` and `cardsDrawn` only count records signed by that address. Hooks set with
 * `useRequest` stand before `fetch` and change an answer, or let something happen, at an exact
 * moment; the function it returns takes the hook out again.
 */
const PRICE = 500
let network: Network
let address = ''

beforeAll(async () => {
  // The number before the dot of a plot is a block height, and land in a block that is not mined
  // can't be founded. The tests go up to 297, so 300 blocks are enough.
  network = await openNetwork({ emptyBlocks: 300 })
  setHosts(network.hosts)
  installMobileFacade()
  network.reader.prices.set('morvik-deed', PRICE)
  // Skip the pause in which the app waits for the reader's list.
  const wait = globalThis.setTimeout
  // `wait` is the real function; without it, the stub would call itself. Only a pause of exactly
  // 2,500 ms becomes 0, and all others keep their length.
  vi.stubGlobal('setTimeout', (task: () => void, ms?: number, ...rest: []) =>
    wait(task, ms === 2_500 ? 0 : ms, ...rest),
  )
})
beforeEach(async () => {
  await window.quenrix.vault.reset()
  await window.quenrix.vault.create('correct horse battery')
  address = (await window.quenrix.wallet.identityAddress()).address
  network.main.pay(address, 10_000_000)
  network.main.mine()
  await window.quenrix.wallet.refresh()
})
// Several tests let the reader lag and don't end that themselves. The next test would then not see
// its own deeds.
afterEach(() => network.fault('fallback-reader', null))
afterAll(async () => {
  vi.unstubAllGlobals()
  await window.quenrix.vault.lock()
  await network.close()
})

/** The number of parcels in each payment for land, read from the records on the chain. */
const payments = () =>
  genuineRecords(network.main, 'morvik-deed')
    .filter(({ record, author }) => record.cards !== 0 && author === address)
    .map(({ record }) => (Array.isArray(record.parcels) ? record.parcels.length : 1))

/**
 * A record with `cards` set to 0 draws cards and pays for no land, which is why `payments` leaves
 * it out. The parcels of all such records are joined in one list, so a card that was drawn twice
 * would appear twice.
 */
const cardsDrawn = () =>
  genuineRecords(network.main, 'morvik-deed')
    .filter(({ record, author }) => record.cards === 0 && author === address)
    .flatMap(({ record }) => record.parcels as string[])

test('2,180 plots in three payments: one fails, the indexer lags, and nothing is paid for or drawn twice', async () => {
  const { wallet } = window.quenrix
  // Ten plots for each block: 0 gives "1.0", 1,500 gives "151.0" and the last, 2,179, gives
  // "218.9".
  const parcels = Array.from({ length: 2_180 }, (_, at) => `${1 + Math.floor(at / 10)}.${at % 10}`)
  // The name as it stands in the bytes of a transaction, in hex. The quotation marks belong to it,
  // so that it can't match a part of a longer name. Plot 1,500 is in the second thousand, so just
  // that payment is refused.
  const marked = toHex(utf8(`"${parcels[1_500]}"`))
  const stop = useRequest(async (url, init) =>
    String(init?.body ?? '').includes(marked) && !url.includes('/api/deed/')
      ? new Response('policy: too long for us today', { status: 400 })
      : fetch(url, init),
  )
  // The reader is an hour behind and lists no new deed. What is paid for therefore comes back as
  // `waiting`, not as `founded`.
  network.fault('fallback-reader', { lag: 3_600_000, only: '/api/velmora/' })
  const first = await wallet.foundParcels(parcels)
  stop()
  // `sort` without a function compares numbers as text, so 1,000 comes before 180.
  expect(payments().sort()).toEqual([1_000, 180])
  expect(first).toMatchObject({ founded: [], skipped: [], paid: 1_180 * PRICE, cards: null })
  expect([first.waiting.length, first.failed.map((group) => group.parcels.length)]).toEqual([1_180, [1_000]])

  // The user presses again while the reader still lists nothing: only what failed is paid for.
  const second = await wallet.foundParcels(parcels)
  // The 1,180 plots that wait are not bought again. Only the failed thousand is paid for, with
  // 1,000 × 500 = 500,000 sats.
  expect(payments().sort()).toEqual([1_000, 1_000, 180])
  expect([second.paid, second.waiting.length, second.failed]).toEqual([1_000 * PRICE, 2_180, []])

  // The reader now lists the deeds, but not yet the cards that are drawn for them.
  network.fault('fallback-reader', null)
  const few = parcels.slice(0, 120)
  const stopHiding = useRequest(async (url, init) => {
    const answer = await fetch(url, init)
    return url.includes('/founded/')
      ? new Response((await answer.text()).replace(/"card":"\w+"/g, '"card":null'))
      : answer
  })
  expect(await wallet.drawDeedCards(few)).toMatchObject({ drawn: few, waiting: [] })
  // The reader still shows no cards, so the wallet itself must remember that it drew them. They
  // wait, and cost no second fee.
  expect(await wallet.drawDeedCards(few)).toMatchObject({ drawn: [], waiting: few, fee: 0 })
  stopHiding()
  expect(cardsDrawn()).toEqual(few)
  // With the deeds listed, all 2,180 plots are known as founded, and the three payments remain the
  // only ones.
  expect(await wallet.foundParcels(parcels, { cards: false })).toMatchObject({ paid: 0, waiting: [], failed: [] })
  expect(payments()).toHaveLength(3)
}, 120_000)

test('a plot whose payment the network has lost is paid for again, but never twice', async () => {
  const { wallet } = window.quenrix
  // Only the date is false. Timers run on, since the requests and the polling below depend on
  // them.
  vi.useFakeTimers({ toFake: ['Date'] })
  const { record } = await wallet.foundParcel('240.0')
  network.main.drop(record)
  vi.setSystemTime(Date.now() + 11 * 60_000)
  // A new payment would spend the change of the lost one. For that, the wallet would have to send the lost one again.
  await expect(wallet.foundParcel('240.0')).rejects.toThrow('is paid for')
  await wallet.refresh()
  // The wallet has to notice first that its payment is gone. Once it is listed as unsent, the plot
  // can be founded again.
  await expect.poll(async () => (await wallet.state()).unsent).toHaveLength(1)
  await wallet.foundParcel('240.0')
  // The lost payment is no longer on the chain, so the new one is the only one there.
  expect(payments()).toEqual([1])
  vi.useRealTimers()
})

test('plots that somebody else has founded are skipped, even if that happens during the payment', async () => {
  const { wallet } = window.quenrix
  const key = sha256(utf8('somebody else'))
  const theirs = async (parcels: string[]) => {
    const deed = await signRecord(signerOf(key), { p: 'morvik-deed', parcels, t: unixNow() })
    network.main.pay([{ script: fromHex(recordScript('morvik-deed', deed)), satoshis: 0 }])
  }
  // The rival's record pays 0 sats, so the reader has to count that address among those who found
  // for free.
  network.reader.free.add(addressOf(publicKeyOf(key)))
  await theirs(['250.0'])
  // The limit covers one plot only. It is enough, because the plot that is taken is left out
  // before the price is added up.
  const first = await wallet.foundParcels(['250.0', '250.1'], { cards: false, most: PRICE })
  expect(first).toMatchObject({ founded: ['250.1'], skipped: ['250.0'], paid: PRICE })

  // Somebody else's deed comes while the coins are read.
  let isTheirs = false
  const endReading = useRequest(async (url, init) => {
    if (!isTheirs && !url.includes('/velmora/')) {
      // Set before the deed is written, so that requests made meanwhile don't write it again.
      isTheirs = true
      await theirs(['250.4'])
    }
    return fetch(url, init)
  })
  const meanwhile = await wallet.foundParcels(['250.4', '250.5'], { cards: false })
  endReading()
  expect(meanwhile).toMatchObject({ founded: ['250.5'], skipped: ['250.4'], paid: PRICE })

  // Somebody else's deed comes between the price and the payment.
  const stop = useRequest(async (url, init) => {
    if (url.includes('/api/index/')) return new Response()
    const answer = await fetch(url, init)
    // The deed comes only after the wallet has its answer about 250.2, which is later than in the
    // case above.
    if (url.includes('/parcel/250.2?')) await theirs(['250.3'])
    return answer
  })
  const second = await wallet.foundParcels(['250.2', '250.3'], { cards: false })
  stop()
  // Here both plots were paid for before the wallet learned of the other deed. So 1,000 sats are
  // gone, though only one plot was founded.
  expect(second).toMatchObject({ founded: ['250.2'], skipped: ['250.3'], waiting: [], paid: 2 * PRICE })
})

test('for plots of several districts, the price of each district counts, and closed districts are left out', async () => {
  const { wallet } = window.quenrix
  network.apps.land.vykDistrict = 281
  // The closed district costs nothing: two plots at 500 sats stay within the limit of 1,000. Its
  // plot is reported as failed, not as skipped.
  const mixed = await wallet.foundParcels(['280.0', '281.0', '282.0'], { cards: false, most: 2 * PRICE })
  expect(mixed).toMatchObject({ founded: ['280.0', '282.0'], skipped: [], paid: 2 * PRICE })
  expect(mixed.failed.map(({ parcels }) => parcels)).toEqual([['281.0']])

  const before = payments().length
  const stop = useRequest(async (url, init) =>
    url.includes('/parcel/284.0?')
      ? Response.json({ ...(await (await fetch(url, init)).json()), priceSats: 9_000 })
      : fetch(url, init),
  )
  // The price of the first district must not be taken for both: 500 + 9,000 = 9,500 sats, far
  // above the limit of 1,000.
  await expect(wallet.foundParcels(['283.0', '284.0'], { most: 2 * PRICE })).rejects.toThrow('now asks 9,500 sats')
  stop()
  expect(payments()).toHaveLength(before)
})

/**
 * An answer with which land could be bought. Each case below spoils it in one respect. A field set
 * to undefined is missing from the JSON, while null is sent as null.
 */
const QUOTE = {
  founded: false,
  district: { height: 260 },
  priceSats: PRICE,
  payTo: '1BitcoinEaterAddressDontSendf59kuE',
}
test.each([
  ['an error', { ...QUOTE, error: 'The survey rests' }, 'The survey rests'],
  ['no price', { ...QUOTE, priceSats: undefined }, 'did not say what that land costs'],
  ['nobody to pay', { ...QUOTE, payTo: null }, 'did not say where land is paid'],
  ['an unread block', { ...QUOTE, district: null }, 'not mined yet'],
  ['land for others', { ...QUOTE, mayFound: false, why: 'For holders of a Glimwick.' }, 'For holders of a Glimwick.'],
  ['a higher price', { ...QUOTE, priceSats: 9_000 }, 'now asks'],
])('if the network answers with %s, no land is paid for', async (_, quote, words) => {
  const { wallet } = window.quenrix
  const before = payments().length
  const stop = useRequest((url, init) =>
    url.includes('/parcel/') ? Promise.resolve(Response.json(quote)) : fetch(url, init),
  )
  await expect(wallet.foundParcels(['260.1', '260.2'], { most: 2 * PRICE })).rejects.toThrow(words)
  // A single plot takes another path than several, so the same answer must stop both.
  await expect(wallet.foundParcel('260.1', PRICE)).rejects.toThrow(words)
  stop()
  expect(payments()).toHaveLength(before)
})

test('a plot that is pressed twice is paid for once, and its new card cannot be burned too early', async () => {
  const { wallet } = window.quenrix
  network.fault('fallback-reader', { lag: 3_600_000, only: '/api/velmora/' })
  const { record } = await wallet.foundParcel('270.4', PRICE)
  // The reader lags and doesn't know of the founding, so this refusal rests on what the wallet
  // itself remembers.
  await expect(wallet.foundParcel('270.4', PRICE)).rejects.toThrow('Plot 270.4 is paid for')
  const { card } = await wallet.claimDeedCard('270.4')
  // The founding already names its card, so claiming the card has to yield that same inscription.
  expect(genuineRecords(network.main, 'morvik-deed').find(({ txid }) => txid === record)?.record.inscription).toBe(card)

  // Until the index has read the founding, it calls the card false. Users who burned the card then would lose the plot.
  network.main.mine()
  // A refresh does not wait for the pieces, so repeat it until the card is there.
  const held = await vi.waitFor(async () => {
    await wallet.refresh()
    const { ordinals } = await wallet.state()
    const found = ordinals.filter(({ txid }) => txid === card)
    expect(found).toHaveLength(1)
    return found
  })
  const burn = () => wallet.burn(held.map(({ outpoint }) => outpoint))
  await expect(burn()).rejects.toThrow('drawn a moment ago')
  // With another wallet in front, the answer is the same.
  const [first] = await wallet.identities()
  await wallet.createNative('Other')
  const other = (await wallet.identities()).find(({ sourceId }) => sourceId !== first?.sourceId)
  // The warning must not depend on which wallet is in front.
  await wallet.setIdentity(other?.sourceId ?? '')
  await expect(burn()).rejects.toThrow('drawn a moment ago')
  await wallet.setIdentity(first?.sourceId ?? '')
})

test('a plot that is founded alone and among many at the same time is paid for once', async () => {
  const { wallet } = window.quenrix
  const before = payments().length
  // All three calls start before any has ended. The third allows one sat more, so calls with
  // different arguments must be held apart as well.
  const ended = await Promise.allSettled([
    wallet.foundParcels(['290.1', '290.2'], { cards: false }),
    wallet.foundParcel('290.1', PRICE),
    wallet.foundParcel('290.1', PRICE + 1),
  ])
  expect(payments()).toHaveLength(before + 1)
  // Which call wins is left open, so the results are sorted: one succeeds and two are refused.
  expect(ended.map(({ status }) => status).sort()).toEqual(['fulfilled', 'rejected', 'rejected'])
})

test.each([
  ['never left', false],
  ['went out', true],
])('land whose payment got no answer and %s is paid once if the user tries again later', async (_, isOut) => {
  const { wallet } = window.quenrix
  const buy = [
    (parcel: string) => wallet.foundParcel(parcel, PRICE),
    (parcel: string) => wallet.foundParcels([parcel], { cards: false }),
  ]
  // Gives each way and each case a plot of its own: 296.1 and 297.1 if the payment went out,
  // otherwise 296.2 and 297.2.
  const parcelOf = (way: number) => `${296 + way}.${isOut ? 1 : 2}`
  const before = payments().length
  network.fault('fallback-reader', { lag: 3_600_000, only: '/api/velmora/' })
  let isSent = false
  const stop = useRequest(async (url, init) => {
    // Everything passes until the first attempt to send a payment. From then on each request
    // fails, so the wallet can't find out what became of it.
    if (!isSent && !/\/v1\/tx$|\/tx\/raw$|\/api\/relay/.test(url)) return fetch(url, init)
    // The payment does reach the network here, but its answer is thrown away.
    if (!isSent && isOut) await fetch(url, init)
    isSent = true
    throw new TypeError('fetch failed')
  })
  for (const [way, press] of buy.entries()) {
    // Opens the line again, so that the second way gets as far as sending its payment.
    isSent = false
    await expect(press(parcelOf(way))).rejects.toMatchObject({ code: 'outcome-unknown' })
  }
  stop()
  expect(payments()).toHaveLength(before + (isOut ? 2 : 0))
  const later = Date.now() + 11 * 60_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  // If the payment went out, `foundParcel` throws, and says that the land is paid for.
  for (const [way, press] of buy.entries()) await press(parcelOf(way)).catch(() => {})
  clock.mockRestore()
  // Both cases end with two payments, one for each way. Those that went out are not repeated (2 +
  // 0), and those that never left are made now (0 + 2).
  expect(payments()).toHaveLength(before + 2)
})

test('land and names are paid by the wallet that was asked, even if the user switches to another one', async () => {
  const { wallet } = window.quenrix
  const [asked] = await wallet.identities()
  await wallet.createNative('Empty')
  const empty = (await wallet.identities()).find(({ label }) => label === 'Empty')
  const orders = [
    () => wallet.foundParcel('295.1'),
    () => wallet.foundParcels(['295.2']),
    () => wallet.registerName('tea.vyk'),
  ]
  const stop = useRequest(async (url, init) => {
    // Every question about land or names puts the empty wallet in front while the order is under
    // way.
    if (/velmora|name.resolve/.test(url)) await wallet.setIdentity(empty?.sourceId ?? '')
    return fetch(url, init)
  })
  for (const order of orders) {
    await wallet.setIdentity(asked?.sourceId ?? '')
    // The empty wallet has no coins, so an order that cost something was paid by the wallet that
    // was asked.
    expect(await order()).not.toMatchObject({ paid: 0, fee: 0 })
    expect((await wallet.identities()).find(({ active }) => active)).toMatchObject({ label: 'Empty' })
  }
  stop()
})
