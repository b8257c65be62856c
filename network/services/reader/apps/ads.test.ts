import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { setHosts } from '#common/hosts.ts'
import { anything } from '#common/shape.ts'
import { askReader } from '#reader/answer.ts'
import { readAd } from '#ui/ads/ads.ts'
import { type BookingForm, book } from '../../../../src/apps/ads/book.ts'
import { bookingOutputs, readRates, readSites, WHOLE_NETWORK } from '../../../../src/apps/ads/rates.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { person, walletOf } from '../../../../test/person.ts'
import { sampleState } from '../../../../test/samples.ts'
import { type Network, openNetwork } from '../../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  localStorage.clear()
})
afterAll(() => network.close())

const picture = new Blob([new Uint8Array([1, 2, 3])], { type: 'image/png' })
const form: BookingForm = {
  shape: 'banner',
  where: '',
  url: 'https://tea.example',
  alt: 'Tea',
  html: '',
  minutes: 2,
}
const be = (name: string) => {
  const one = person(name)
  const identityAddress = { pub: one.pub, address: one.address }
  return fakeFacade({ wallet: { ...walletOf(network, one), identityAddress, state: sampleState() } })
}

test('an ad runs for its minutes, at the price shown, and stops', async () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const facade = be('ann')
  const rates = await readRates()
  const booked = await book(form, picture, rates, await readSites(), () => {})
  expect(booked).toHaveProperty('txid')
  expect(facade.argsOf('wallet.send')).toHaveLength(1)
  const shown = async () => (await readAd('banner')).ad?.alt ?? null
  const minutes = []
  for (let minute = 0; minute < 3; minute++) {
    minutes.push(await shown())
    vi.setSystemTime(Date.now() + 60_000)
  }
  expect(minutes).toEqual(['Tea', 'Tea', null])
  vi.useRealTimers()
})

test('ads with a missing or absurd start time are not shown', async () => {
  const { address, signRecord } = person('somebody who books for free')
  network.reader.free.add(address)
  const fields = { p: 'OPENAD1', slot: 'square', url: 'https://tea.example', minutes: 1 }
  for (const start of [undefined, 'soon', 1e15]) {
    const signed = await signRecord({ ...fields, ...(start && { start }), t: unixNow() })
    await askReader('/api/sponsor/ad', anything, { method: 'POST', body: JSON.stringify(signed) })
  }
  expect((await readAd('square')).ad).toBeNull()
})

test('a price that changed is shown before anything is paid', async () => {
  const facade = be('bob')
  const seen = await readRates()
  network.apps.ads.prices.banner = 5000
  expect(await book(form, picture, seen, [], () => {})).toHaveProperty('changed')
  expect(facade.argsOf('wallet.send')).toEqual([])
})

test('if the answer to a payment for an ad was lost, the same payment is made again for a day', async () => {
  const facade = be('carl')
  const rates = await readRates()
  const sends = () => facade.argsOf('wallet.send').map(([request]) => request)
  facade.set({ wallet: { send: () => Promise.reject(new Error('no answer')) } })
  const start = Date.now()
  vi.useFakeTimers({ toFake: ['Date'] })
  // If it were signed again two seconds later, it would be another payment. After a day, the wallet has forgotten the
  // first one.
  for (const hours of [0, 1 / 1800, 25]) {
    vi.setSystemTime(start + hours * 3_600_000)
    await expect(book(form, picture, rates, [], () => {})).rejects.toThrow('no answer')
  }
  vi.useRealTimers()
  const [first, soon, late] = sends()
  expect(soon).toEqual(first)
  expect(late).not.toEqual(first)
})

test('a payment that went out after all counts as the booking, and an old price is never paid', async () => {
  const facade = be('dora')
  const rates = await readRates()
  const txid = 'd'.repeat(64)
  const answer = (error: Error) => facade.set({ wallet: { send: () => Promise.reject(error) } })
  answer(new Failure('outcome-unknown', 'No answer.'))
  await expect(book(form, picture, rates, [], () => {})).rejects.toThrow('No answer.')
  answer(new Failure('refused', 'The same payment went out a while ago.', { txid }))
  expect(await book(form, picture, rates, [], () => {})).toHaveProperty('txid', txid)

  answer(new Failure('outcome-unknown', 'No answer.'))
  await expect(book(form, picture, rates, [], () => {})).rejects.toThrow('No answer.')
  network.apps.ads.prices.banner = 7000
  expect(await book(form, picture, rates, [], () => {})).toHaveProperty('changed')
  expect(facade.argsOf('wallet.send')).toHaveLength(3)
})

test('the price of an ad is shared by the house and the boards or sites that show it', async () => {
  const rates = {
    ...(await readRates()),
    network: null,
    payTo: 'house',
    boards: ['TEAROOM', 'T', 'TEA'].map((slug) => ({ slug, name: '', owner: `owner of ${slug}` })),
  }
  const sites = Array.from({ length: 7 }, (_, at) => ({ publisher: `site ${at}`, weight: 1 }))
  expect(bookingOutputs(rates, 6000, 'TEA', [])).toEqual([
    { address: 'owner of TEA', sats: 1800 },
    { address: 'house', sats: 4200 },
  ])
  expect(bookingOutputs(rates, 6000, WHOLE_NETWORK, sites).map(({ sats }) => sats)).toEqual([
    600,
    ...Array(7).fill(771),
  ])
})
