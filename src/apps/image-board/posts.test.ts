/*
 * Checks the rules for numbering, quoting, flags, order, times and banners on small made-up posts.
 * No network or screen is involved, since each function under test works from its arguments alone.
 */
import { expect, test } from 'vitest'
import type { FeedPost } from '#people/feed/feed.ts'
import { bannerPaths, byBump, flagOf, hueOf, indexOf, linesOf, numberOf, posterOf, stampOf } from './posts.ts'

/**
 * Fills in a plain post, so that each test names just the fields it is about. Its txid shortens to
 * "abcdefg" where a post has no number.
 */
const post = (fields: Partial<FeedPost>): FeedPost => ({
  txid: 'abcdefgh',
  body: '',
  ts: 1,
  anon: false,
  flags: [],
  sticky: false,
  likes: 0,
  dislikes: 0,
  replies: 0,
  ...fields,
})

test('posts are numbered, and each post knows which others quote it', () => {
  const first = post({ board_no: 7, author_addr: '1Hk3vQ9xTzz' })
  // Quotes the same post twice, to show that one post counts as a single quoter. It has no number,
  // so it is listed by the first seven characters of its txid.
  const second = post({ txid: '1234567890', body: '>>7 >>7 yes', author_addr: '1Hk3vQ9xTzz' })
  const { byNumber, quotedBy, posts } = indexOf([first, second])
  // A number of 0 counts as having none.
  expect([numberOf(first), numberOf(second), numberOf(post({ board_no: 0 }))]).toEqual(['7', '1234567', 'abcdefg'])
  expect([byNumber.get('7'), byNumber.get('abcdefg')]).toEqual([first, first])
  expect(quotedBy.get('7')).toEqual(['1234567'])
  expect([posterOf(first), posts.get('Hk3vQ9xT')]).toEqual(['Hk3vQ9xT', 2])
  // The sum is 3105, which leaves a hue of 225.
  expect(hueOf('ab')).toBe((97 * 31 + 98) % 360)
})

test('reads green lines, and quotes inside a line', () => {
  expect(linesOf('>be me\n>>12 hello')).toEqual([
    { green: true, pieces: [{ kind: 'text', text: '>be me' }] },
    {
      green: false,
      pieces: [
        { kind: 'quote', of: '12' },
        { kind: 'text', text: ' hello' },
      ],
    },
  ])
})

test('a post shows the flag that was chosen, or else that of the country', () => {
  const flags = [
    { code: 'a', name: 'A', image: '/flags/a.png' },
    { code: 'b', name: 'B', image: '/flags/b.png' },
  ]
  // The chosen flag wins although another comes first in the list.
  expect(flagOf(post({ flags, flag_choice: 'b' }))?.title).toBe('B')
  expect(flagOf(post({ geo: 'at' }))).toEqual({ title: 'AT', sign: '🇦🇹' })
  // Three letters are not a country code of two, so there is no flag.
  expect(flagOf(post({ geo: 'aut' }))).toBeNull()
})

test('threads are sorted by their last bump, pinned ones first', () => {
  // The second has no bump and counts by its own time, 9, which beats the bump of 5. The third is
  // the oldest, with time 1, yet leads because it is pinned.
  const rows = [post({ txid: 'a', bumped: 5 }), post({ txid: 'b', ts: 9 }), post({ txid: 'c', sticky: true })]
  expect(byBump(rows).map(({ txid }) => txid)).toEqual(['c', 'b', 'a'])
})

test('writes the time of a post, and takes banners only from their own folder', () => {
  // Months count from 0, so 3 is April. The date is built and written in local time, so the time
  // zone of the machine does not matter.
  expect(stampOf(new Date(2026, 3, 9, 13, 5, 9).getTime() / 1000)).toBe('04/09/26(Thu)13:05:09')
  const rows = [
    { url: '/../ads/go', file: null, enabled: 1 },
    { url: null, file: 'x.gif', enabled: 1 },
    { url: null, file: 'y.gif', enabled: 0 },
  ]
  // The first row points outside the folder and the third is switched off, so one remains.
  expect(bannerPaths(rows)).toEqual(['/banners/x.gif'])
  // An empty list brings in the five fixed banners.
  expect(bannerPaths([])).toHaveLength(5)
})
