/*
 * Checks the logic behind the polls' screens without drawing any of them: the texts and bars of a
 * result, the choice of answers, the form of a new election and the invitation files. Tests start
 * from one sample poll or form and replace only the fields they are about. Where a result depends
 * on the time, a fixed NOW is passed in, so the clock can't change it.
 */
import { expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { type Form, localText, NEW_FORM, reached, STEPS, settled } from './asking/form.ts'
import { invitationSheet, invitationsCsv } from './asking/invitation-files.ts'
import type { Poll } from './data/poll.ts'
import { pressed } from './poll/standing.ts'
import { footOf, hasResults, relativeText, resultsOf } from './texts.ts'

const NOW = 1_800_000_000
const DAY = 86_400
/**
 * The name is for the mode, public votes. The status is closed, which resultsOf needs before it
 * calls a winner decided.
 */
const open: Poll = {
  txid: 'a'.repeat(64),
  question: 'Bread?',
  options: ['Rye', 'White', 'Spelt'],
  who: 'anyone',
  mode: 'open',
  status: 'closed',
  votes: 7,
  ledger: [],
  counts: [3, 3, 1],
}

test('a tie is shown as a tie, in the list and in the bars', () => {
  // footOf rounds 3 of 7 to a whole percent, 43, while resultsOf keeps one decimal, 42.9.
  expect(footOf(open).text).toBe('A tie at 43%')
  const { results, tied } = resultsOf(open)
  expect([tied, results.map(({ percent, leads }) => [percent, leads])]).toEqual([
    true,
    [
      [42.9, true],
      [42.9, true],
      [14.3, false],
    ],
  ])
  expect(footOf({ ...open, counts: [5, 1, 1] }).text).toBe('Rye won · 71%')
  expect(footOf({ ...open, mode: 'sealed', status: 'open', votes: 1 }).text).toBe('1 vote · counted when it closes')
})

test('a sealed poll has no result until somebody reveals their vote', () => {
  const closed: Poll = { ...open, mode: 'sealed', counts: [0, 0, 0] }
  expect(hasResults(closed)).toBe(false)
  expect(hasResults({ ...closed, counts: [0, 1, 0] })).toBe(true)
  // With no votes there is nothing to reveal, so the empty result is shown at once.
  expect(hasResults({ ...closed, votes: 0 })).toBe(true)
})

test('a sealed poll has no winner while votes that are still hidden could change the result', () => {
  // One vote is revealed and one is still hidden. With counts of 1 and 0 the lead is 1, which the
  // hidden vote could level, so Rye only leads. With 3 and 0 the lead is greater than the one
  // hidden vote, so Rye has won.
  const ledger = [true, false].map((revealed) => ({ voter: 'ann', txid: open.txid, revealed }))
  const half: Poll = { ...open, mode: 'sealed', votes: 2, counts: [1, 0, 0], ledger }
  expect(footOf(half).text).toBe('Rye leads · 100%')
  expect(footOf({ ...half, votes: 4, counts: [3, 0, 0] }).text).toBe('Rye won · 100%')
})

test('a voter who may choose two answers cannot choose a third', () => {
  const two = { ...open, kind: 'multi', max: 2 }
  expect(pressed(two, [0, 2], 1)).toBe('You can choose up to 2.')
  // The new answer is sorted into place. In the poll with a single choice, the press replaces the
  // old answer instead.
  expect(pressed(two, [2], 0)).toEqual([0, 2])
  expect(pressed(open, [2], 0)).toEqual([0])
})

test('times are told as people say them', () => {
  // Half a minute is rounded up to 1. Exactly one day no longer counts as hours, so it is told as
  // "tomorrow". The expected texts need English as the default locale.
  expect([30, 3 * 3600, DAY, -2 * DAY].map((away) => relativeText(NOW + away, NOW))).toEqual([
    'in 1 minute',
    'in 3 hours',
    'tomorrow',
    '2 days ago',
  ])
})

/**
 * The third answer is blank, and the form must still pass every step.
 */
const asked: Form = {
  ...NEW_FORM,
  question: 'Which bread?',
  options: ['Yes', 'no', ' '].map((label) => ({ label, about: '' })),
}
/**
 * The number is the index of the first step that finds something missing, and STEPS.length means
 * that none does.
 */
const cases: [string, Partial<Form>, number][] = [
  ['none', {}, STEPS.length],
  ['answers that differ in case only', { options: ['Yes', 'yes'].map((label) => ({ label, about: '' })) }, 0],
  ['a million invitations', { who: 'invite', invites: 1_000_000 }, 1],
  ['opens an hour ago', { opensAt: localText(NOW - 3600) }, 3],
  ['closes before it opens', { opensAt: localText(NOW + DAY), closeMode: 'at', closesAt: localText(NOW + 3600) }, 3],
  ['an SVG as logo', { logo: new File(['x'], 'a.svg', { type: 'image/svg+xml' }) }, 4],
]
test.each(cases)('finds the step of a new election that is still wrong: %s', (_, fields, step) => {
  const first = STEPS.findIndex(({ missing }) => missing({ ...asked, ...fields }, NOW))
  expect(first < 0 ? STEPS.length : first).toBe(step)
})

test('the kind of election decides how secret it is', () => {
  expect(settled({ ...asked, multi: true }).mode).toBe('sealed')
  // An election by invitation becomes encrypted even though the form asks for public votes.
  expect(settled({ ...asked, who: 'invite', mode: 'open' }).mode).toBe('encrypted')
  expect(settled(asked, NOW).closes).toBe(NOW + 3 * DAY)
  expect(reached(asked)).toBe(STEPS.length)
})

test('writes invitations as a list and as cards', () => {
  // The links are built from this host, so it must be set before the files are written.
  setHosts({ reader: 'https://network.example' })
  const codes = ['4K7T-9QXM-02HD-WR5C', 'B6ZN-31VA-8TJE-KP0S']
  // The first column keeps the dashes of the code, and the link leaves them out. Index 1 skips the
  // first line of the list.
  expect(invitationsCsv('ab', codes).split('\n')[1]).toBe(
    '4K7T-9QXM-02HD-WR5C,https://network.example/pravel#ab/4K7T9QXM02HDWR5C',
  )
  const sheet = invitationSheet('ab', { codes, question: '<b>Who?</b>', org: 'Rowing & Co' })
  expect(sheet.match(/<article>/g)).toHaveLength(2)
  expect(sheet).toContain('&lt;b&gt;Who?&lt;/b&gt;')
  expect(sheet).toContain('go to <u>network.example/pravel</u>')
})
