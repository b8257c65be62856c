import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { AppListing } from '#people/sites/app-listings.ts'
import { formOf, type ListingForm, listingOf, NEW_LISTING } from './form.ts'

const ADDRESS = '1A1zP1eP5QGefi2DMPTfTL5SLmv7DivfNa'
const form: ListingForm = { ...NEW_LISTING, url: 'https://tea.example', name: 'Tea' }

const good: [string, Partial<ListingForm>, object][] = [
  ['an emoji', { icon: '🍵' }, { icon: '🍵' }],
  ['a picture on chain', { icon: 'b://ab' }, { picture: 'b://ab' }],
  ['six tags, of which it keeps five', { tags: 'a, b,, c, d, e, f' }, { tags: ['a', 'b', 'c', 'd', 'e'] }],
  ['a name in capitals', { chainNames: 'TEA-house' }, { chain: { names: ['tea-house'] } }],
  ['a tip', { mode: 'founders', percent: '2,5%' }, { radius: { build: 'founders', share_bps: 250 } }],
  [
    'a split that the user typed',
    { mode: 'custom', lines: `${ADDRESS} 60\n$number:1 40%` },
    { radius: { split: { length: 2 } } },
  ],
]
test.each(good)('writes a listing with %s', (_, fields, record) =>
  expect(listingOf({ ...form, ...fields }, null)).toMatchObject(record),
)

const bad: [Partial<ListingForm>, string][] = [
  [{ url: 'http://tea.example' }, 'must start with https://'],
  [{ name: ' ' }, 'Give it a name.'],
  [{ icon: 'tea' }, 'The icon is a picture'],
  [{ chainNames: 'x' }, 'cannot be a name on chain'],
  [{ chainAddresses: `${ADDRESS.slice(0, -1)}b` }, 'is not an address.'],
  [{ mode: 'founders', percent: '10.5' }, '0.01% to 10%'],
  [{ mode: 'custom', lines: `${ADDRESS} 60\n$number:1 30` }, 'add up to 100%'],
]
test.each(bad)('a listing with %j is refused', (fields, message) =>
  expect(() => listingOf({ ...form, ...fields }, null)).toThrow(message),
)

test('fields of a listing that the form does not show stay as they were', () => {
  const radius = { build: 'raffle', share_bps: 100, rotate: 'weekly', prizes: [3, 2, 1] }
  const txid = 'a'.repeat(64)
  const changed = readAs(AppListing, { txid, name: 'Tea', url: 'https://tea.example', wallets: ['metanet'], radius })
  if (!changed) throw new Error('That is no listing.')
  const record = listingOf(formOf(changed), changed)
  expect(record).toMatchObject({ wallets: ['metanet'], replaces: txid })
  expect(record.radius).toEqual(radius)
})
