/*
 * Tests the parser and the word diff on small inputs with exact results, then on very long ones.
 * The tables pin down the edges between kinds of line and between the forms of a link. The long
 * inputs guard against patterns whose running time explodes.
 */
import { expect, test } from 'vitest'
import { wordDiff } from './diff.ts'
import { blocksOf, inlineOf, linkedPages, linkTarget, subjectSlug } from './parse.ts'

// Blanks become hyphens before other signs are dropped, so "Rock & Roll" keeps two hyphens in a
// row.
test.each([
  ['Solar System', 'solar-system'],
  ['Rock & Roll', 'rock--roll'],
  ['x'.repeat(100), 'x'.repeat(64)],
])('makes the address of the page "%s"', (name, slug) => expect(subjectSlug(name)).toBe(slug))

test.each([
  ['bitcoin', 'bitcoin', '', 'bitcoin'],
  ['Solar System', 'solar-system', '', 'Solar System'],
  ['bitcoin|BSV', 'bitcoin', '', 'BSV'],
  ['bitcoin#hard-forks', 'bitcoin', 'hard-forks', 'bitcoin § hard forks'],
  ['bitcoin#forks|BSV', 'bitcoin', 'forks', 'BSV'],
  ['bitcoin#forks BSV', 'bitcoin', 'forks', 'BSV'],
])('reads the link [[%s]]', (inner, page, section, label) =>
  expect(linkTarget(inner)).toEqual({ page, section, label }),
)

test.each([
  ['== Intro ==', 'heading', 1],
  ['## Intro', 'heading', 1],
  ['#### Sub', 'heading', 3],
  ['##Intro', 'paragraph', undefined],
  ['== Intro ===', 'paragraph', undefined],
  ['-item', 'paragraph', undefined],
  ['**bold** first', 'paragraph', undefined],
  ['  ', 'gap', undefined],
  ['> said', 'quote', undefined],
])('reads the line "%s"', (line, kind, level) => {
  const [block] = blocksOf(line)
  expect([block?.kind, block?.kind === 'heading' ? block.level : undefined]).toEqual([kind, level])
})

test('reads the marks inside a line', () => {
  expect(blocksOf('2) Mix')[0]).toMatchObject({ kind: 'item', number: '2' })
  expect(inlineOf('a*b*c')).toEqual([{ kind: 'text', text: 'a*b*c' }])
  expect(inlineOf('x *y* `z` **w**').map(({ kind }) => kind)).toEqual([
    'text',
    'italic',
    'text',
    'code',
    'text',
    'bold',
  ])
  expect(linkedPages('[[A]] [[a|b]] [[c#d]]')).toEqual(['a', 'c'])
})

// Each text is long and almost matches a pattern, which is where a regular expression may
// backtrack over and over. The limit of ten seconds is wide, so that a slow machine does not fail
// the test.
test.each([
  ['a heading that never ends', `==${' '.repeat(50_000)}x`],
  ['gaps in a heading', `## a${' '.repeat(50_000)}b`],
  ['an old line break', `-${' '.repeat(50_000)}a\rb`],
  ['links that never end', '[['.repeat(50_000)],
])('a page does not freeze because of %s', (_, text) => {
  const began = performance.now()
  blocksOf(text)
  linkedPages(text)
  expect(performance.now() - began).toBeLessThan(10_000)
})

/**
 * A part that is a single blank shows up as two blanks after its type.
 */
const said = (before: string, after: string) => wordDiff(before, after).map(({ t, w }) => `${t} ${w}`)

test('lists the words that changed between two versions, in order', () => {
  expect(said('the cat sat', 'the dog sat')).toEqual(['same the', 'same  ', 'del cat', 'add dog', 'same  ', 'same sat'])
  expect(said('a b c', 'a c d')).toEqual(['same a', 'same  ', 'del b', 'del  ', 'same c', 'add  ', 'add d'])
  // Blanks count as words too: 350 words make 699 parts, and the longer text has 701. That is
  // 489,999 pairs, above the limit of 400,000, so one unmarked change comes back.
  const long = Array.from({ length: 350 }, (_, at) => `w${at}`).join(' ')
  expect(wordDiff(long, `${long} more`)).toHaveLength(1)
})
