/*
 * Checks that `book` charges once for an ad when tries fail, answers get lost, or the price or the
 * wallet changes in between. Each test calls `desk` with an address of its own: bookings are kept
 * by address, form and picture, and the last two are alike in all tests, so with a shared address
 * one test could find another's booking. The tests then change what the wallet and the network
 * answer, and look at what the wallet was asked to sign or send.
 */
import '../../../test/page-in-node.ts'
import { afterEach, expect, test, vi } from 'vitest'
import { txidOf } from '#chain/tx/read.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, newWalletState } from '../../../test/samples.ts'
import { book } from './book.ts'
import { Rates } from './rates.ts'

const TXID = 'ab'.repeat(32)
/** A made-up transaction that contains `signed`, the signature of every booking in these tests. */
const LISTED_HEX = toHex(utf8('signed'))
/**
 * Computed from the hex, so that txid and transaction belong together. `TXID` has no transaction
 * here: an ad listed under it can't be recognized by its signature.
 */
const LISTED = txidOf(LISTED_HEX)
const ratesAt = (satsPerMinute: number) => ({
  rates: { square: { satsPerMinute, w: 300, h: 300 } },
  payTo: IDENTITY.address,
  boards: [],
})
const form = { shape: 'square', where: '', minutes: 60, url: 'https://a.example', html: '', alt: '' } as const

let putBack = () => {}
afterEach(() => putBack())

/**
 * Sets up a wallet with this identity, and a network that answers it. Each call of `pay` books the same ad with a newly
 * made copy of the picture.
 */
function desk(address: string) {
  /** The network's answers for `/sponsor/` paths. Each key is a part of such a path; a path without a key gets {}. */
  const answers = new Map<string, object>()
  // Read anew at each request, so a test can change it between two tries, or in `beforeRates`
  // while a try waits for the rates.
  const network = { price: 5, ads: [] as object[], refuses: false, beforeRates: async () => {} }
  putBack = answerRequests(async (url) => {
    if (url.includes('/ads/rates')) {
      await network.beforeRates()
      return Response.json(ratesAt(network.price))
    }
    if (url.includes('/ads?mine')) return Response.json({ ads: network.ads })
    if (url.includes(`/rawtx/${LISTED}`)) return Response.json({ hex: LISTED_HEX })
    if (network.refuses && url.includes('/sponsor/ad'))
      return Response.json({ error: 'Too many ads.' }, { status: 403 })
    if (!url.includes('/sponsor/')) return new Response(null, { status: 404 })
    return Response.json([...answers].find(([path]) => url.includes(path))?.[1] ?? {})
  })
  const facade = fakeFacade({
    wallet: {
      identityAddress: { ...IDENTITY, address },
      state: newWalletState(),
      // The same signature as in `LISTED_HEX`, by which `book` finds a lost booking among the
      // listed ads.
      signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: 'signed' }),
      payScripts: { txid: TXID } as never,
      send: { txid: TXID } as never,
    },
  })
  // `seenPrice` is the price per minute that the user agreed to. If it differs from
  // `network.price`, no new booking is made, and the new rates come back.
  const pay = (seenPrice = 5) => {
    const seen = readAs(Rates, ratesAt(seenPrice))
    if (!seen) throw new Error('These are no rates.')
    return book(form, new Blob([new Uint8Array(300_000)], { type: 'image/gif' }), seen, [], () => {})
  }
  return { network, answers, facade, pay }
}

test('a picture is paid for only once, even if the ad is booked again', async () => {
  const { facade, pay } = desk('1Ann')
  facade.set({ wallet: { send: new Failure('short-of-coins', 'Not enough.') } })
  await expect(pay()).rejects.toThrow('Not enough.')
  facade.set({ wallet: { send: { txid: TXID } as never } })
  expect([await pay(), await pay()]).toMatchObject([{ txid: TXID }, { txid: TXID }])
  expect(facade.argsOf('wallet.payScripts')).toHaveLength(1)
  // One failed try and two bookings: the last call makes a new ad, but with the picture that is
  // already on chain.
  expect(facade.argsOf('wallet.send')).toHaveLength(3)
})

test('pressing the button again while a booking is being paid for does not pay for a second one', async () => {
  const { facade, pay, network } = desk('1Cy')
  const first = pay()
  // The first press asks for the rates, too, and must not wait for itself. So the count decides
  // who waits.
  let asked = 0
  // If the second press asks for the rates, too, it gets them only once the first has paid.
  network.beforeRates = async () => void (++asked > 1 && (await first))
  await Promise.all([first, pay()])
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
})

test.each(['the rates are read', 'the picture is paid for', 'the network says that it does not pay'])(
  'if the user switches wallets while %s, the other wallet does not pay for the ad',
  async (moment) => {
    const { facade, pay, network, answers } = desk(`1Dan, as ${moment}`)
    const bringOther = () => facade.set({ wallet: { identityAddress: { ...IDENTITY, address: '1Eve' } } })
    const payScripts = async () => {
      bringOther()
      return { txid: TXID } as never
    }
    // The getter runs while the answer is turned into JSON, so the switch falls between the
    // network's request that the wallet pay and the payment itself.
    const says = {
      get fallback() {
        bringOther()
        return true
      },
    }
    if (moment === 'the rates are read') network.beforeRates = async () => bringOther()
    else if (moment === 'the picture is paid for') facade.set({ wallet: { payScripts } })
    else answers.set('/sponsor/free/', { free: true }).set('/sponsor/inscribe', { txid: TXID }).set('/sponsor/ad', says)
    await expect(pay()).rejects.toThrow('You switched to another wallet')
    expect(facade.argsOf('wallet.send')).toEqual([])
  },
)

test('a booking that never went out is not mistaken for an earlier one with the same picture', async () => {
  const { facade, pay, network } = desk('1Bob')
  await pay()
  // The next booking shows the same picture, but no transaction can be read for `TXID`, so this ad
  // doesn't count as that booking. With the price at 6 instead of the 5 that was seen, the new
  // rates come back.
  network.ads.push({ txid: TXID, image: `b://${TXID}` })
  facade.set({ wallet: { send: new Failure('outcome-unknown', 'No answer.') } })
  await expect(pay()).rejects.toThrow('No answer.')
  network.price = 6
  expect(await pay()).toHaveProperty('changed')
})

test('a booking that the network lists late is not paid for again, even though the price has changed', async () => {
  const { facade, pay, network } = desk('1Hal')
  facade.set({ wallet: { send: new Failure('outcome-unknown', 'No answer.') } })
  await expect(pay()).rejects.toThrow('No answer.')
  network.price = 6
  expect(await pay()).toHaveProperty('changed')
  // The user agrees to 6, but the first booking was sent a moment ago and isn't listed yet, so
  // paying now could make a second ad.
  await expect(pay(6)).rejects.toThrow('nothing was paid now')
  network.ads.push({ txid: LISTED, image: `b://${TXID}` })
  expect(await pay(6)).toEqual({ txid: LISTED, isFromBefore: true })
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
})

test('a booking that never went out is made again for a later time, once its own time has begun', async () => {
  const { facade, pay } = desk('1Fay')
  // A record without a start gives NaN, which becomes [] and drops out of the list.
  const starts = () => facade.argsOf('wallet.signRecord').flatMap(([signed]) => Number(pick(signed, 'start')) || [])
  facade.set({ wallet: { send: new Failure('outcome-unknown', 'No answer.') } })
  await expect(pay()).rejects.toThrow('No answer.')
  facade.set({ wallet: { send: { txid: TXID } as never } })
  // One hour is past the ten minutes in which a signed booking may still be sent. Starts are
  // counted in minutes, so the new one is 60 higher.
  vi.setSystemTime(Date.now() + 3_600_000)
  expect(await pay()).toMatchObject({ txid: TXID })
  vi.useRealTimers()
  const [first = 0, second] = starts()
  expect(second).toBe(first + 60)
})

test('a user whose ads are free is not charged when a proxy answers instead of the network', async () => {
  const { facade, pay, answers } = desk('1Gus')
  answers.set('/sponsor/free/', { free: true })
  answers.set('/sponsor/inscribe', { txid: TXID })
  // Without a key for `/sponsor/ad`, the answer is {}: status 200, but neither a txid nor a
  // fallback. The wallet must not step in then, as the ad may be on chain.
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  answers.set('/sponsor/ad', { txid: TXID })
  expect(await pay()).toMatchObject({ txid: TXID })
  expect([facade.argsOf('wallet.payScripts'), facade.argsOf('wallet.send')]).toEqual([[], []])
})

test('a booking is not paid for a second time one minute after it was sent again', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const { facade, pay } = desk('1Ida')
  facade.set({ wallet: { send: new Failure('outcome-unknown', 'No answer.') } })
  await expect(pay()).rejects.toThrow('No answer.')
  // After nine minutes the booking is still on time, so the same one is sent again, and the time
  // of this try is noted.
  vi.setSystemTime(Date.now() + 540_000)
  await expect(pay()).rejects.toThrow('No answer.')
  // Ten minutes after signing, the booking is too old to send, but its last try was one minute ago
  // and may still arrive.
  vi.setSystemTime(Date.now() + 60_000)
  await expect(pay()).rejects.toThrow('nothing was paid now')
  vi.setSystemTime(Date.now() + 540_000)
  facade.set({ wallet: { send: { txid: TXID } as never } })
  expect(await pay()).toMatchObject({ txid: TXID })
  vi.useRealTimers()
})

test('a free ad whose answer was lost is signed only once, even if the network refuses the next try', async () => {
  const { facade, pay, answers, network } = desk('1Jo')
  const signed = () => facade.argsOf('wallet.signRecord').filter(([one]) => pick(one, 'op') === 'book').length
  answers.set('/sponsor/free/', { free: true })
  answers.set('/sponsor/inscribe', { txid: TXID })
  await expect(pay()).rejects.toMatchObject({ code: 'outcome-unknown' })
  network.refuses = true
  // At a first try, this refusal would be thrown as it is. Here an earlier try may have gone out,
  // so the booking is kept, and a second refusal must not drop it either.
  await expect(pay()).rejects.toThrow('Too many ads.')
  await expect(pay()).rejects.toThrow('Too many ads.')
  network.ads.push({ txid: LISTED, image: `b://${TXID}` })
  expect(await pay()).toEqual({ txid: LISTED, isFromBefore: true })
  expect(signed()).toBe(1)
})
