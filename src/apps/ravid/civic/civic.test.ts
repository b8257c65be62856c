/*
 * Checks the functions that turn the network's answers and typed text into what the houses show:
 * sorting polls, wording polls and towns, splitting a library page into blocks, and reading an
 * address. They are called directly with plain values, so nothing is rendered or requested. The
 * current time is passed in as an argument, which keeps the results the same on each run.
 */
import { expect, test } from 'vitest'
import { libraryBlocks } from './library-text.ts'
import { sortPolls, type TownPoll } from './reading.ts'
import { closesIn, pollWords, townWords } from './texts.ts'
import { typedSite } from './typed-site.ts'

/**
 * Fills in the fields that the type requires. `more` is spread last, so a test can override them.
 */
const poll = (status: string, more: Partial<TownPoll> = {}): TownPoll => ({
  txid: 'a'.repeat(64),
  question: '?',
  options: [],
  status,
  ...more,
})

test('upcoming polls are found whatever their status is called, and only a few closed ones are shown', () => {
  // Of these 24 polls, 20 are closed, which is more than `sortPolls` keeps.
  const polls = ['soon', 'upcoming', 'scheduled', 'open', ...Array<string>(20).fill('closed')].map((one) => poll(one))
  const { open, soon, closed } = sortPolls(polls)
  expect([open.length, soon.length, closed.length]).toEqual([1, 3, 12])
})

// The closing time is in seconds but the current time is in milliseconds: 1,000,000 ms is second
// 1000. A row of -5 therefore closes at second 700, which has passed.
test.each([
  [-5, 'any minute'],
  [30, '30 min'],
  [180, '3 hours'],
  [3 * 1440, '3 days'],
])('says in words that a poll closes in %i minutes', (minutes, words) =>
  expect(closesIn(1000 + minutes * 60, 1_000_000)).toBe(words),
)

// The first poll has no closing time and no counts, so both fallback wordings appear. The second
// has no `total`, so `voters` is used, and its counts remove the note about a hidden count.
test('sums up a poll and a town in one line each', () => {
  const open = poll('open', { total: 1, mode: 'sealed' })
  expect(pollWords(open, 0)).toBe('Open · closes in its own time · 1 vote · its count shows when it closes')
  expect(pollWords(poll('closed', { voters: 2, counts: [2] }), 0)).toBe('Closed · 2 votes')
  expect(townWords({ plan: ['home', 'folk'], people: 2 })).toBe('1 building and townsfolk · 2 there now')
  expect(townWords({ plan: [], people: 0 })).toBe('Bare land so far · nobody there right now')
})

// No blank lines separate the blocks here: a heading, a list item or a plain line must end the
// block before it. A link's page drops "#Fields" and "!", while its label keeps what was written.
test('reads the headings, paragraphs, lists and links of a library page', () => {
  const text = `A pale owl of
[[Open Country#Fields|fields]] and [[barns]].
== Voice ==
- No hoot
* It [[Hiss!]]es
The end.`
  expect(libraryBlocks(text)).toEqual([
    {
      paragraph: [
        'A pale owl of ',
        { page: 'open-country', label: 'fields' },
        ' and ',
        { page: 'barns', label: 'barns' },
        '.',
      ],
    },
    { heading: 'Voice', large: true },
    { list: [['No hoot'], ['It ', { page: 'hiss', label: 'Hiss!' }, 'es']] },
    { paragraph: ['The end.'] },
  ])
})

// A pattern that backtracks too much on such text would run past the timeout. The text must also
// come back whole, as one paragraph.
test.each([
  ['a heading', `==${' '.repeat(5_000)}x`],
  ['links', '[['.repeat(100_000)],
])('a library page with %s without an end does not freeze the app', { timeout: 5_000 }, (_, text) => {
  expect(libraryBlocks(text)).toEqual([{ paragraph: [text] }])
})

test.each([
  ['  ', null],
  ['ada.vyk', { open: 'ada.vyk', title: 'ada.vyk' }],
  ['a.example/b', { open: 'https://a.example/b', title: 'a.example' }],
  ['HTTP://a.example', { open: 'http://a.example/', title: 'a.example' }],
  ['ftp://a.example', { wrong: 'Only web addresses here: https://…' }],
  ['not an address', { wrong: "That isn't an address." }],
])('reads the address "%s" that was typed in the cafe', (typed, site) => expect(typedSite(typed)).toEqual(site))
