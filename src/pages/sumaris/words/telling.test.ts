/*
 * Checks how a kind and a raw record turn into a place on the map and a short line of words. The
 * first table goes through happeningOf and compares path and words alone, the second expects null
 * for records that are left out, and the last test calls plainWords directly.
 */
import { expect, test } from 'vitest'
import { happeningOf, plainWords } from './telling.ts'

/**
 * The first two rows are one moment in seconds and in milliseconds: a number above 1e12 counts as
 * milliseconds, so both give 2023-11.
 */
const cases = [
  ['morvik-post', { b: 'Good morning', t: 1_700_000_000 }, 'posts/2023-11', 'Good morning'],
  ['morvik-post', { b: 'Good morning', t: 1_700_000_000_000 }, 'posts/2023-11', 'Good morning'],
  ['morvik-like', { t: 1_700_000_000 }, 'posts', 'a like'],
  ['morvik-chat', { room: 'b:art', body: 'Look!' }, 'varnok/b:art', '/art/: Look!'],
  ['morvik-chat', {}, 'varnok/global', '#global: a line'],
  ['varnok-anchor', { room: 'cats' }, 'varnok/cats', '#cats kept on chain'],
  [
    'morvik-edge',
    { subject: 'dolphin', predicate: 'subclass-of', object: 'mammal' },
    '',
    'dolphin is a kind of mammal',
  ],
  ['morvik-edge', { subject: 'dolphin', predicate: 'swims-with', object: 'whale' }, '', 'dolphin swims with whale'],
  ['morvik-edge', { subject: 'dolphin', predicate: 'constructor', object: 'sea' }, '', 'dolphin constructor sea'],
  ['morvik-edge', { subject: 'dolphin' }, '', 'a link between pages'],
  ['morvik-oramel', { q: 'Why?', a: 'Because.' }, 'oramel', 'learned: Why?: Because.'],
  ['map:morvik-domain', { name: 'ada' }, 'names', 'ada.vyk'],
] as const

test.each(cases)('a record of the kind %s, %j, lights "%s" and reads "%s"', (kind, record, path, words) => {
  expect(happeningOf(kind, record)).toMatchObject({ path, words })
})

// "constructor" is inherited by plain objects, so it gives null only while KINDS is asked for own
// properties.
test.each([
  ['an app that keeps its records to itself', 'morvik-post', { app: 'Hexrel', b: 'Hi' }],
  ['what is meant for its own app alone', 'morvik-post', { scope: 'local', b: 'Hi' }],
  ['a kind that nobody knows', 'constructor', {}],
])('the map does not show %s', (_, kind, record) => expect(happeningOf(kind, record)).toBeNull())

test('the words on the map contain no addresses or transaction ids, and are cut if they are long', () => {
  expect(plainWords(`1BoatSLRHtKNngkdXEeobR76b53LETtpyT paid   ${'ab'.repeat(32)}`)).toBe('… paid …')
  // The default limit of 74 includes the ellipsis: 73 letters and "…".
  expect(plainWords('o'.repeat(80))).toBe(`${'o'.repeat(73)}…`)
})
