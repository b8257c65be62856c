/*
 * Checks the sentences, figures and permitted actions that the split's helpers work out from the
 * books, as each founder sees them. The books come from `sampleSplit`, which swaps whole top-level
 * fields, so a test that changes one figure of `chain` or `zorta` spreads the constants below and
 * passes the complete object. Exact sentences are compared, so a change of wording in a helper
 * shows up here.
 */
import { expect, test } from 'vitest'
import { freshView, incomeView, movesToProve, moveView } from './entries.ts'
import { foundPayments } from './found.ts'
import { sharesOf, splitHeadline, splitTiles } from './headline.ts'
import { suggestedPay } from './purposes.ts'
import { sourceRows } from './sources.ts'
import { ADDRESSES, sampleSplit } from './split.testing.ts'
import { aheadText } from './words.ts'

const even = { ahead: { seat: 0, usdCents: 0 }, even: true }
/**
 * In cents: half of 10,000 is 5000, of which 2000 is paid and 3000 is waiting, so nothing is left
 * to write down.
 */
const zorta = { in: 10_000, two: 5000, due1: 5000, paid1: 2000, waiting1: 3000, waitingIn: 0, ahead2: 0 }
/**
 * Nothing is owed on chain. It also lacks the `freshDrops` of the sample books, so there is no
 * fresh start to offer.
 */
const chain = { ahead2: 0, ahead2Cents: 0, returning: 0, advance: 0 }

// The first case adds two debts, $12.00 and $30.10, to $42.10. In the fourth, $12.00 each way
// cancels out. In the fifth, 60 cents still counts as even, though #1 is ahead. Without `ahead`
// the title can't name an amount in dollars.
test.each([
  [{}, 1, '#2 owes you $42.10.', 'On chain #2 owes you $12.00 and of the Zorta money #2 owes you $30.10.'],
  [{ chain, zorta: null }, 2, 'You owe #1 $42.10.', "That much of #1's half is still with you."],
  [{ chain, zorta: null }, 1, '#2 owes you $42.10.', 'That much of your half is still with #2.'],
  [
    { ...even, other2: -1200, zorta: null },
    1,
    "You're even, all told.",
    'On chain #2 owes you $12.00 and in other payments you owe #2 $12.00. They meet in the middle, so nobody owes anybody.',
  ],
  [
    { even: true, ahead: { seat: 1, usdCents: 60 }, chain, zorta: null },
    2,
    "You're even.",
    'Within a dollar: #1 is $0.60 ahead.',
  ],
  [{ ahead: null }, 1, 'The split, in sats', /^Today's price could not be read/],
] as const)('says who owes whom: %j, as #%i sees it', (changes, viewer, title, sub) => {
  const headline = splitHeadline(sampleSplit(changes), viewer)
  expect(headline.title).toBe(title)
  expect(headline.sub).toMatch(sub)
})

test('shares are rounded to a tenth of a percent, and add up to 100', () => {
  // The second share is rounded to match: 54.94 gives 54.9, and 45.06 gives 45.1. A whole number
  // is shown without its decimal.
  const labels = (one: number) => sharesOf(sampleSplit({ share: { one } }), 1)?.map(({ label }) => label)
  expect(labels(54.96)).toEqual(['55%', '45%'])
  expect(labels(54.94)).toEqual(['54.9%', '45.1%'])
})

test('says for each source of money who owes what', () => {
  // The first line of each row is the one that says who owes what. The chain's row comes first,
  // and Zorta's is at index 1.
  const lines = (changes: object, viewer: 1 | 2) => sourceRows(sampleSplit(changes), viewer).map((row) => row.lines[0])
  expect(lines({ zorta }, 1)).toEqual([
    'On chain #2 owes you 48,000,000 sats ($12.00). His share of new payments goes to you until it is made up.',
    'Your half is $50.00: $20.00 paid, and the other $30.00 is written down, waiting for you to say it came.',
  ])
  // 5500 paid of 5000 due is 500 cents too much, which must win over the 3000 that are still
  // waiting.
  expect(lines({ zorta: { ...zorta, paid1: 5500 } }, 2)[1]).toBe(
    '#1 has had $5.00 more of what Zorta brought in than her half.',
  )
  expect(splitTiles(sampleSplit(), 2).map(({ sub }) => sub)[2]).toBe('as you wrote it down')
})

test('an entry can be confirmed by the other founder, and taken back by the one who made it', () => {
  // The first entry is already counted and is skipped. The second was made by #1 and is
  // unconfirmed; the third was taken back by #2.
  const [, waiting, gone] = sampleSplit().income
  if (!waiting || !gone) throw new Error('Two entries are missing.')
  expect(incomeView(waiting, 2)).toMatchObject({ canConfirm: true, canRemove: false })
  expect(incomeView(waiting, 1)).toMatchObject({
    canConfirm: false,
    canRemove: true,
    status: 'Waiting for #2 to say that is right.',
  })
  expect(incomeView(gone, 2).status).toBe('Taken back by you on Dec 1. It no longer counts.')
  const [move] = sampleSplit().moves
  if (!move) throw new Error('A payment is missing.')
  expect(moveView(move, 1)).toMatchObject({
    title: '#2 paid you: Zorta money',
    status: 'Waiting for you to say it came.',
    canConfirm: true,
  })
  // The reader's reason loses its "waiting: " before it is shown.
  expect(moveView({ ...move, why: 'waiting: no such payment' }, 2).status).toBe('Not counted: no such payment.')
  expect(moveView({ ...move, before: true }, 1).canConfirm).toBe(false)
})

test('a fresh start needs both founders, and says which debt it drops', () => {
  const view = (changes: object, viewer: 1 | 2) => freshView(sampleSplit({ chain: { ...chain, ...changes } }), viewer)
  // At the sample rate of 4,000,000 satoshis per dollar, this is the $12.00 in the text below.
  const drops = { advance: 48_000_000, owed: 0 }
  expect(view({}, 1)).toBeNull()
  expect(view({ freshDrops: drops }, 2)).toMatchObject({
    state: 'none',
    drops:
      'It drops the 48,000,000 sats ($12.00) you are still ahead by. Your share of new payments stops going to #1.',
    confirm: 'Yes: drop 48,000,000 sats and start fresh',
  })
  // Only #1 has pressed, so the same books read as "mine" to #1 and "theirs" to #2.
  const pressed = { freshDrops: drops, freshOpen: { one: true, two: false } }
  expect([view(pressed, 1)?.state, view(pressed, 2)?.state]).toEqual(['mine', 'theirs'])
  const nothing = { advance: 0, owed: 0 }
  expect(view({ freshDrops: nothing, fresh: { day: '2026-03-05' } }, 1)?.title).toBe('Started fresh on Mar 5')
})

test('the form for a payment suggests the amount that is due', () => {
  // 5000 due less 2000 paid leaves 3000. With 1000 waiting, 2000 cents are suggested; 4000 waiting
  // is more than the rest, so nothing is suggested, not a negative amount.
  const due = (waiting1: number) => suggestedPay(sampleSplit({ zorta: { ...zorta, waiting1 } }), 2, 'zorta')
  expect(due(1000)).toEqual({ unit: 'usd', text: '20.00' })
  expect(due(4000)).toBeNull()
  // What is already on its way back is not suggested again: 300,000 less 100,000 is 200,000.
  const back = { ...chain, advance: 300_000, returning: 100_000 }
  expect(suggestedPay(sampleSplit({ chain: back }), 2, 'return')).toEqual({ unit: 'sats', text: '200000' })
})

test("payments that were never written down are found in the wallet's activity of the last two months", () => {
  // Wallet activity has its times in Unix seconds, not milliseconds.
  const days = (ago: number) => Math.floor(Date.now() / 1000) - ago * 86_400
  const sent = (txid: string, time: number | null, counterparty = ADDRESSES.two) =>
    ({ kind: 'sent', txid: txid.repeat(32), time, delta: -5000, counterparty }) as never
  // Only the first may be found. The second is older than two months, `ab` is already in the
  // sample books, `33` is in the list of txids passed along, and `44` went to an address that
  // isn't #2's.
  const activity = [sent('11', days(59)), sent('22', days(61)), sent('ab', 1), sent('33', null), sent('44', null, 'x')]
  expect(foundPayments(activity, sampleSplit(), 1, ['33'.repeat(32)])).toEqual([
    { txid: '11'.repeat(32), sats: 5000, ts: days(59) },
  ])
  const split = sampleSplit({
    moves: [{ id: 'm', kind: 'other', from: 1, to: 2, by: 1, sats: 5000, txid: '11'.repeat(32), seen: 'pays' }],
  })
  // Only #1, who made the payment, has something to prove.
  expect(movesToProve(split, 1, new Set(['11'.repeat(32)]))).toHaveLength(1)
  expect(movesToProve(split, 2, new Set(['11'.repeat(32)]))).toHaveLength(0)
})

test('says in a few words who owes whom', () => {
  // A negative number means that #1 holds more than half, so #1 owes #2.
  expect([aheadText(-200, 1), aheadText(-200, 2), aheadText(0, 1)]).toEqual([
    'You owe #2 200 sats',
    '#1 owes you 200 sats',
    'Even',
  ])
})
