/*
 * Checks how chat text becomes picture references, titles, tags and message bodies, using made-up
 * ids of one repeated hex digit.
 */
import { expect, test } from 'vitest'
import { cleanTags, memeBody, picsIn, refOf, titleOf } from './references.ts'

const tx = (digit: string) => digit.repeat(64)
const file = (digit: string) => `b://${tx(digit)}`

// Output numbers lose leading zeros, so 007 gives 7, and seven digits are one too many.
test.each([
  [`ORD://${tx('A')}.007`, `ord://${tx('a')}_7`],
  [` ${tx('b')}_12 `, `ord://${tx('b')}_12`],
  [tx('C'), file('c')],
  [`ord://${tx('a')}_1234567`, null],
  [`ord://${tx('a')}`, null],
  [tx('a').slice(1), null],
  ['../api/b/x', null],
])('refOf(%s)', (text, ref) => expect(refOf(text)).toBe(ref))

/**
 * One more reference than `picsIn` takes, so the fifth stays in the words.
 */
const five = ['1', '2', '3', '4', '5'].map(file)
test.each([
  ['gm  all', 'gm  all', []],
  [`look  ${file('a')}  \n\n here ${file('A')}`, 'look\n here', [file('a')]],
  [`see:${file('a')}`, `see:${file('a')}`, []],
  [`${five.join(' ')} end`, `${five[4]} end`, five.slice(0, 4)],
])('picsIn(%s)', (text, words, refs) => expect(picsIn(text)).toEqual({ words, refs }))

test('titles, tags and bodies are tidied', () => {
  expect(['my_best--meme.final.png', 'archive.tar.gz'].map(titleOf)).toEqual(['my best meme.final', 'archive.tar'])
  // The 41 characters are one over the limit, so that tag is dropped whole, not shortened.
  expect(cleanTags(`Pepe, #GM,  good   morning ,pepe\n${'x'.repeat(41)}`)).toEqual(['pepe', 'gm', 'good morning'])
  expect(cleanTags(Array.from({ length: 30 }, (_, at) => `t${at}`).join(','))).toHaveLength(24)
  expect([memeBody('r', ' '), memeBody('r', ' gm ')]).toEqual(['r', 'gm\nr'])
})
