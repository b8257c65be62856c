import { afterEach, expect, test, vi } from 'vitest'
import { offerAll, priceWords } from '../card/offer.ts'
import type { Listing } from '../data/facts.ts'
import { priceStepText } from '../panels/price-step.ts'
import { RecentSales } from './recent-sales.ts'

afterEach(() => vi.useRealTimers())

const sale = (parcel: string, outpoint: string): Listing => ({
  parcel,
  outpoint,
  height: 1,
  idx: 0,
  price: 5,
  seller: '1Ann',
  since: 0,
})

test('a plot that was just listed or sold is shown that way until the reader agrees, for two minutes at most', () => {
  vi.useFakeTimers()
  const recent = new RecentSales()
  const read = (...listings: Listing[]) => {
    recent.settle(listings)
    return recent.applyTo(listings).map(({ outpoint }) => outpoint)
  }
  recent.listed(sale('1.0', 'new_0'))
  recent.over(sale('1.1', 'old_0'))
  expect(read(sale('1.1', 'old_0'))).toEqual(['new_0'])
  // The plot is listed again by somebody else. This listing must not be mistaken for the old one.
  expect(read(sale('1.1', 'next_0'))).toEqual(['next_0', 'new_0'])
  vi.advanceTimersByTime(120_001)
  expect(read()).toEqual([])
})

const QUOTE = {
  sats: 1_000,
  usd: null,
  free: false,
  vykOnly: false,
  mayFound: true,
  left: null,
  why: null,
  error: undefined,
  founded: false,
}
const parcels = (count: number, quote: object) => {
  const free = Array.from({ length: count }, (_, at) => `1.${at}`)
  return { rows: free.map((parcel) => ({ parcel, founder: null })), free, quote: { ...QUOTE, ...quote } }
}

test.each([
  [{}, 150, 'Buy all 150 unclaimed plots · 0.0015 BSV', '1,000 sats'],
  [{ sats: 0, left: 12 }, 12, 'Buy all 12 unclaimed plots', 'free · 12 left today'],
  [{ vykOnly: true, mayFound: false }, 150, 'Buy all 150 unclaimed plots · 0.0015 BSV', 'for Glimwick holders only'],
])('the card offers the plots that may be founded: %o', (quote, count, label, price) => {
  const known = parcels(150, quote)
  expect(offerAll(known, false)).toMatchObject({ label, ids: known.free.slice(0, count) })
  expect(priceWords(known)).toBe(price)
})

test.each([
  [0, null],
  [1, null],
  [2, ['1.0', '1.1']],
])('with %i more plots to found today, a user is offered "Buy all" only if there are at least two', (left, ids) => {
  expect(offerAll(parcels(150, { sats: 0, left }), false)?.ids ?? null).toEqual(ids)
})

test('the text about the price says what early buyers paid', () => {
  const from = (month: number, day: number) => Date.UTC(2026, month, day) / 1_000
  const tiers = [
    { usd: 0, from: from(0, 2) },
    { usd: 0.01, from: from(2, 5) },
    { usd: 0.05, from: from(5, 1) },
  ]
  expect(priceStepText({ tier: { name: 'now', usd: 0.05 }, tiers }, false)).toBe(
    'Early birds got their land free from January 2 and for a cent from March 5. From now on a plot costs 5¢.',
  )
})
