/*
 * Pins fair draws, seeded shoes and block draws to exact results, with the random words coming
 * from a scripted list, a fixed seed or a fixed hash so that each run gives the same numbers.
 */
import { createHmac } from 'node:crypto'
import { expect, test } from 'vitest'
import { sharedShoe, shuffledDecks } from './cards.ts'
import { belowFrom, blockHashDraws, seedCommit, seededBelow } from './draws.ts'

const wordsOf = (words: number[]) => () => words.shift() ?? 0
const SEED = '00112233445566778899aabbccddeeff00112233445566778899aabbccddeeff'

test('random words that would favour some numbers are thrown away', () => {
  // The limit for 3 is 1,431,655,765 * 3 = 4,294,967,295, so the first word is refused and 7 % 3
  // gives 1. For 2 ** 32 the limit lies above the highest word, so none is refused.
  expect(belowFrom(wordsOf([4294967295, 7]))(3)).toBe(1)
  expect(belowFrom(wordsOf([4294967295]))(2 ** 32)).toBe(4294967295)
})

test.each([0, 2.5, -3])('drawing a number below %s is refused', (n) => {
  expect(() => belowFrom(wordsOf([1]))(n)).toThrow('below wants a whole number of 1 or more')
})

test('a seed draws its random words from keyed hashes, eight from each hash', () => {
  const words = [0, 1].flatMap((count) => {
    // The message is the hash's count in four bytes, highest first. Another byte order would still
    // agree for count 0, but not for count 1.
    const digest = createHmac('sha256', Buffer.from(SEED, 'hex'))
      .update(Buffer.from([0, 0, 0, count]))
      .digest()
    return Array.from({ length: 8 }, (_, i) => digest.readUInt32BE(4 * i))
  })
  const below = seededBelow(SEED)
  // With only one number to draw from, no random word is used.
  expect(words.flatMap(() => [below(1), below(2 ** 32)])).toEqual(words.flatMap((word) => [0, word]))
})

test('the shoe of the shared table is six whole decks, and the same for everybody who has the seed', () => {
  const shoe = sharedShoe(SEED)
  expect(sharedShoe(SEED.toUpperCase())).toEqual(shoe)
  expect(new Set(shoe.map(({ rank, suit }) => `${rank}/${suit}`)).size).toBe(52)
  expect(shoe).toHaveLength(312)
  expect(seedCommit(SEED.toUpperCase())).toBe(seedCommit(SEED))
})

test('cards are dealt from the end: with zeros drawn, the ace of spades comes first', () => {
  expect(shuffledDecks(1, () => 0).at(-1)).toEqual({ rank: 1, suit: 0 })
})

test('a block draws the same numbers on every device', () => {
  const { below, unit } = blockHashDraws('00'.repeat(32), 'lotto:1')
  // below(1) takes no word, so 67 comes from the first word after the skipped ones. unit() reads
  // on in the same stream, so its value depends on the draws before it.
  expect([below(1), below(80), below(80), below(80)]).toEqual([0, 67, 11, 61])
  expect(Math.round(unit() * 1e9)).toBe(196_559_872)
})
