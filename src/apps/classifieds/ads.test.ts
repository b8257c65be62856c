/*
 * Checks the pure functions of `ads.ts`: recognising cities, reading prices, turning an ad into a
 * draft and back, and the short texts in the list. Nothing here uses the network, and ages are
 * computed from a given time instead of the clock.
 */
import { expect, test } from 'vitest'
import { adOf, ageText, cityByLabel, draftOf, type Listing, NEW_AD, posterLabel, priceIn, priceText } from './ads.ts'

/**
 * Builds a complete listing in which a test names only the fields it cares about. There is no
 * `author_addr` unless a test adds it.
 */
const ad = (fields: Partial<Listing>): Listing => ({
  txid: 'a'.repeat(64),
  title: 'Desk',
  body: '',
  category: 'for-sale',
  price: 0,
  currency: 'USD',
  ts: 0,
  expires: 0,
  imgs: [],
  poster: null,
  ...fields,
})

test('a city is recognised only by its full label, like "Tokyo, Japan"', () => {
  expect([' tokyo, japan ', 'Tokyo', 'Santiago, Chile'].map(cityByLabel)).toEqual(['tokyo-jp', null, 'santiago-cl'])
  expect(adOf({ ...NEW_AD, title: 'x', city: 'Tokyo, Japan' }, null)).toMatchObject({
    city: 'tokyo-jp',
    location: 'Tokyo',
  })
  // The same text would pass with a location filled in; here both the city and the location are
  // unusable.
  expect(() => adOf({ ...NEW_AD, title: 'x', city: 'Tokyo' }, null)).toThrow('not on the list')
})

// The third value is the stored number, or part of the error message if the price must be refused.
// In BSV, 2500 means satoshis, while 0.5 means half a coin. In USD, even 40 cents becomes a whole
// dollar.
test.each([
  ['0.5', 'BSV', 50_000_000],
  ['0,005', 'BSV', 500_000],
  ['2500', 'BSV', 2500],
  ['12,500', 'BSV', 12_500],
  ['12.6', 'USD', 13],
  ['0.40', 'USD', 1],
  ['1,000', 'USD', 1000],
  ['', 'USD', 0],
  ['12.500', 'USD', 'At most 2 decimals'],
  ['2500.5', 'BSV', 'Whole sats only.'],
  ['cheap', 'USD', 'Type the amount in digits'],
] as const)('a price of "%s" %s is %s', (price, currency, meant) => {
  const read = () => priceIn({ price, currency })
  if (typeof meant === 'string') expect(read).toThrow(meant)
  else expect(read()).toBe(meant)
})

test('an ad that is opened and saved unchanged keeps its price and pictures, and stays anonymous', () => {
  // These take different paths through the price field: 1.5 BSV and 2500 satoshis are written in
  // BSV, but 1500 BSV has to be written in satoshis to be read back correctly.
  for (const price of [150_000_000, 150_000_000_000, 2500]) {
    const changed = ad({ price, currency: 'BSV', imgs: ['b://x'], poster: { anon: true, alias: 'Fern' } })
    expect(adOf(draftOf(changed), changed)).toMatchObject({ price, imgs: ['b://x'], anon: 1, alias: 'Fern' })
  }
})

test('the list says who posted an ad, what it costs and how old it is', () => {
  const who = (poster: Listing['poster']) => posterLabel(ad({ poster, author_addr: '1abcdefgh' }))
  expect([who({ anon: true }), who({ anon: false, name: 'Sam', number: 7 }), who(null)]).toEqual([
    'anon',
    'Sam #7',
    '1abcde…',
  ])
  expect([priceText({ price: 150_000_000, currency: 'BSV' }), priceText({ price: 0, currency: 'USD' })]).toEqual([
    '1.50 BSV',
    '',
  ])
  // 30 seconds is raised to one minute, and 200,000 seconds is about 2.3 days, cut to 2.
  expect([30, 7200, 200_000].map((age) => ageText(0, age))).toEqual(['1m', '2h', '2d'])
})
