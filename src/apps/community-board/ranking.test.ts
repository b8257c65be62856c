/*
 * Checks how posts are ordered, how comments become a tree, and how titles, authors and ages are
 * worded. A helper fills in the fields that a case doesn't depend on, so each test spells out just
 * the votes, times or parents that decide its result.
 */
import { expect, test } from 'vitest'
import { type FeedPost, partsOf } from '#people/feed/feed.ts'
import { ageOf, authorOf, branchesOf, countIn, hotRank, sorted } from './ranking.ts'

const post = (txid: string, fields: Partial<FeedPost> = {}): FeedPost => ({
  txid,
  body: '',
  ts: 1_800_000_000,
  anon: false,
  flags: [],
  sticky: false,
  likes: 0,
  dislikes: 0,
  replies: 0,
  ...fields,
})

test('posts are ranked by votes and age, and ten dislikes weigh as much as half a day', () => {
  const old = { likes: 0, dislikes: 10, ts: 1_800_000_000 }
  // Ten dislikes give -log10(10) = -1, and being 45,000 seconds (12.5 hours) older also takes off
  // 1. These are fractions, so they are compared for closeness.
  expect(hotRank(old)).toBeCloseTo(hotRank({ likes: 0, dislikes: 0, ts: old.ts - 45_000 }))
  // By votes, a and c tie at 0 and keep the order in which they came.
  const posts = [post('a', { ts: 1 }), post('b', { likes: 9, ts: 0 }), post('c', { ts: 2 })]
  expect((['new', 'top'] as const).map((sort) => sorted(posts, sort).map(({ txid }) => txid))).toEqual([
    ['c', 'a', 'b'],
    ['b', 'a', 'c'],
  ])
})

test('comments are shown as a tree, without those that answer a missing comment or themselves', () => {
  const replies = [
    post('1', { reply_to: 'x' }),
    post('2', { reply_to: '1', ts: 5 }),
    post('3', { reply_to: '1', likes: 3 }),
    post('4', { reply_to: 'gone' }),
    post('5', { reply_to: '5' }),
    post('6'),
  ]
  const branches = branchesOf({ post: post('x'), replies })
  expect(branches.map(({ txid }) => txid)).toEqual(['1', '6'])
  expect(branches[0]?.kids.map(({ txid }) => txid)).toEqual(['3', '2'])
  // Counts 1, 2, 3 and 6. Nothing leads from the post to 4 or 5.
  expect(countIn(branches)).toBe(4)
})

// From the eighth level on, a reply joins the list of its parent. Comments 7 to 19,999 thus share
// one list, and countIn, which calls itself for each level, doesn't run out of stack.
test('twenty thousand comments, each in answer to the one before, are all shown', () => {
  const replies = Array.from({ length: 20_000 }, (_, at) => post(`${at}`, { reply_to: at ? `${at - 1}` : 'x' }))
  const branches = branchesOf({ post: post('x'), replies })
  expect([branches.length, countIn(branches)]).toEqual([1, 20_000])
})

test('a post is read as title and text', () => {
  expect(partsOf('\n Tea \nwith milk')).toEqual({ title: 'Tea', text: 'Tea \nwith milk' })
  expect(partsOf(' ')).toEqual({ title: '(untitled)', text: '' })
  expect(authorOf(post('a', { author_addr: '1abcdefghij' }))).toBe('u/1abcdefg')
  expect([59, 60, 7200, 90_000].map((age) => ageOf(0, age))).toEqual([
    'just now',
    '1 minute ago',
    '2 hours ago',
    '1 day ago',
  ])
})
