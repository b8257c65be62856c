/*
 * Checks the pure text helpers for letters: how a name becomes an address, how a typed line splits
 * into recipients, and what a reply and a sending report say. Only the full-name test needs shared
 * state, the face list, which it fills from a faked answer before it calls recipientsIn.
 */
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { faceList } from '#people/faces.ts'
import type { Letter } from './kept-letters.ts'
import { mailAddress, outcomeText, recipientsIn, replyTo } from './texts.ts'

test.each([
  ['$Sam', 'sam@wallet.invalid'],
  ['#72', '72@wallet.invalid'],
  ['1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2', '1BvBMSEYstWetqTFn5Au4m4GFg7xJaNVN2@wallet.invalid'],
])('%s has the address %s', (name, address) => {
  expect(mailAddress(name)).toBe(address)
})

test('recipients are separated by commas, semicolons or spaces', () => {
  expect(recipientsIn('$sam, #72;  bob\n')).toEqual(['$sam', '#72', 'bob'])
})

test('a letter to somebody who calls themselves Mira Lund does not go to the strangers $mira and $lund', async () => {
  // Only names with a space keep a part whole, so Sam has no effect, and the face without a name
  // must not break the search.
  const faces = [{ a: '1', n: 'Mira Lund' }, { a: '2', n: 'Sam' }, { a: '3' }, { a: '4', n: 'Blade Runner 2049' }]
  const putBack = answerRequests(async () => Response.json({ faces }))
  // The real requests come back even if the load fails, so that later tests don't get the faked
  // faces.
  await faceList.load(true).finally(putBack)
  expect(recipientsIn('Mira  Lund, mira lund@x; sam@x bob')).toEqual(['Mira Lund', 'mira lund@x', 'sam@x', 'bob'])
  // "Mira Lund (#72)" contains a known full name and stays whole; "sam #72" contains none and is
  // split at its space.
  expect(recipientsIn('Mira Lund (#72), sam #72')).toEqual(['Mira Lund (#72)', 'sam', '#72'])
  expect(recipientsIn('blade runner 2049')).toEqual(['blade runner 2049'])
})

const letter = (subject: string, out?: boolean): Letter => ({
  id: '5',
  verified: true,
  ...(out && { out }),
  mail: {
    p: 'vykmail',
    from: 'kofi@x',
    to: ['ada@x', '#8'],
    subject,
    text: 'One\n\nTwo',
    inReplyTo: null,
    t: 1,
    pub: '',
    sig: '',
  },
})

test.each([
  ['Hello', 'Re: Hello'],
  ['RE: Hello', 'RE: Hello'],
])('a reply to "%s" has the subject "%s"', (subject, expected) => {
  expect(replyTo(letter(subject))).toEqual({
    to: 'kofi@x',
    subject: expected,
    inReplyTo: '5',
    text: '\n\nkofi@x wrote:\n> One\n> \n> Two',
  })
  // The user's own letter is answered to the people it went to, not back to the user.
  expect(replyTo(letter(subject, true)).to).toBe('ada@x, #8')
})

test('says to whom a letter was sent, and why it did not reach the others', () => {
  const failed = ['#98', '#99'].map((to) => ({ to, error: `Nobody is ${to}.` }))
  expect(outcomeText(['#7', '#8'], failed)).toBe('Sent to #7, #8. #98: Nobody is #98. · #99: Nobody is #99.')
  // The # comes after spaces here, so the text counts as a name, and the hint is added.
  expect(outcomeText([], [{ to: 'Mira L #7', error: 'Nobody is Mira L #7.', isNobody: true }])).toMatch(
    /^Mira L #7: Nobody is Mira L #7\. Write only the #number/,
  )
  expect(outcomeText([], [{ to: 'Mira', error: 'There is no network.' }])).toBe('Mira: There is no network.')
})
