import '../../../test/page-in-node.ts'
import { expect, test } from 'vitest'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { backedShare, labelOf, timeLeft, titleText } from './claims.ts'
import { quoteFile } from './proofs/proof-files.ts'
import { contenderOf } from './say.ts'
import { gridOf } from './title-view.tsx'

/**
 * The number is null and not 0, because 0 is a real number and shows as "#0".
 */
const nobody = { name: null, number: null, addr: null, named: null }
test.each([
  [null, 'someone'],
  [nobody, 'someone'],
  [{ ...nobody, name: 'Lena', number: 203 }, 'Lena #203'],
  [{ ...nobody, name: 'Lena' }, 'Lena'],
  [{ ...nobody, number: 0, addr: '1Boat' }, '#0'],
  [{ ...nobody, addr: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' }, '1BoatS…tpyT'],
])('%o is called %s', (person, label) => expect(labelOf(person)).toBe(label))

// The prefix is cut only with a space after "at", so a bare "im the best at" stays whole instead
// of becoming empty.
test.each([
  ['I am the best at chess', 'chess'],
  ["I'M best at chess", 'chess'],
  ['im the best at', 'im the best at'],
  ['being the best at chess', 'being the best at chess'],
])('the title "%s" is shown as "%s"', (typed, shown) => expect(titleText(typed)).toBe(shown))

// Units round down, so 2.9 days show as 2; below a minute the text stays at 1 min.
test.each([
  [null, 'no end'],
  [0, 'closed'],
  [30, '1 min left'],
  [90, '1 min left'],
  [3600, '1 hour left'],
  [86_399, '23 hours left'],
  [2.9 * 86_400, '2 days left'],
])('%s seconds before its end, a vote shows "%s"', (seconds, text) => {
  // The clock is fixed at 1000, so 90 seconds left means closing at 1090.
  expect(timeLeft(seconds === null ? null : 1000 + seconds, 1000)).toBe(text)
})

// The third row is one byte above the limit of 50 × 1,048,576.
test.each([
  ['image/png', 1000, { mb: '0.0', fee: 250 }],
  ['video/mp4', 10 * 1_048_576, { mb: '10.0', fee: 1_048_616 }],
  ['video/mp4', 50 * 1_048_576 + 1, 'Up to 50 MB.'],
  ['application/pdf', 10, 'A video or a picture.'],
])('quotes a file of the type %s with %i bytes: %o', async (type, size, quote) => {
  fakeFacade({ wallet: { feeRate: 100 } })
  // A string in the table stands for the expected error, an object for a quote.
  if (typeof quote === 'string') await expect(quoteFile({ type, size })).rejects.toThrow(quote)
  else expect(await quoteFile({ type, size })).toEqual(quote)
})

// Without the #, even a row of digits is a name.
test('a contender can be given by number or by name', () => {
  expect(['#12', '12345678'].map(contenderOf)).toEqual([{ number: 12, name: '#12' }, { name: '12345678' }])
})

test('a claim that nobody has voted on stands at 50 percent', () => {
  expect([backedShare({ backs: 3, crushes: 1 }), backedShare({ backs: 0, crushes: 0 })]).toEqual([75, 50])
})

// Zero is in every scale: 2 to 5 starts at 0, and its middle, 2.5, becomes 3.
test("the scale for one person's support reaches at least from 0 to 1", () => {
  expect([gridOf([0]), gridOf([2, 5]), gridOf([-3, 1])]).toEqual([
    [0, 1],
    [0, 3, 5],
    [-3, -1, 1],
  ])
})
