/*
 * Checks the rules by which messages become lines: who shares a face, what is cut or shown as a
 * picture, and how lists are merged, cleared of deleted messages and given reactions. Most tests
 * build their lines with `line`, which runs a made-up message through the real `toLine`. The
 * expected values therefore depend on that function, too.
 */
import { expect, test } from 'vitest'
import type { ChatMessage } from '#common/types/chat.ts'
import { goesOn, heardTo, mergeLines, settledTo, toLine, withoutGone, withReaction } from './line.ts'

const ME = '1Me'
/**
 * By default, somebody else writes with a name. The time 1000 is long past, so `settledTo` counts
 * such a line as old enough.
 */
const message = (fields: Partial<ChatMessage>): ChatMessage => ({
  id: 1,
  mid: '',
  room: 'global',
  from: '1Mira',
  pub: null,
  name: 'Mira',
  number: 7,
  ts: 1000,
  body: '',
  enc: '',
  ...fields,
})
const line = (fields: Partial<ChatMessage>, text: string | null = 'hello') => toLine(message(fields), text, ME)

// The line before has the time 1000. 1299 is 299 seconds later and still below the limit of 300;
// 1300 reaches it. The last two rows keep the time 1001, so only the sender can make the
// difference.
test.each([
  ['the same person, soon after', { ts: 1299 }, true],
  ['five minutes later', { ts: 1300 }, false],
  ['a stranger with the same name', { from: '1Stranger' }, false],
  ['nobody knows who', { anon: true }, false],
])('only lines that one person writes within five minutes share a face: %s', (_, fields, expected) => {
  expect(goesOn(line({ id: 2, ts: 1001, ...fields }), line({}))).toBe(expected)
})

test('two anonymous lines never share a face', () => {
  // Both senders are null here, so comparing them alone would find them equal.
  expect(goesOn(line({ anon: true, from: null }), line({ anon: true, from: null }))).toBe(false)
  expect(line({ anon: true, from: ME })).toMatchObject({ own: true, who: 'Anonymous', from: null, pic: null })
})

/**
 * 32 hex digits and a short ending, as `toLine` demands of a file's name.
 */
const REF = `chat/${'a'.repeat(32)}.png`
// The words "a picture" go only if the file is shown. In the third row the message is encrypted,
// so its file is left out and the words stay. In the last row, the address inside the text becomes
// the picture.
test.each([
  ['📎 a picture · look', { file: { ref: REF, mime: 'image/png', orig: null } }, 'look', 1],
  ['📎 a picture', { img: REF }, '', 1],
  ['📎 a picture', { enc: '1', file: { ref: REF, mime: 'image/png', orig: null } }, '📎 a picture', 0],
  [`gm ord://${'b'.repeat(64)}_0`, {}, 'gm', 1],
])('the message "%s" with %o is split into words and pictures', (text, fields, words, pics) => {
  const shown = line(fields, text)
  expect([shown.words, shown.pics.length]).toEqual([words, pics])
})

test("a stranger's endless word is cut, because it would stop the page for seconds", () => {
  // 4,000 characters and the "…" are left, so 4,001 in all.
  expect(line({}, 'ب'.repeat(45_000)).words?.length).toBeLessThan(5_000)
})

test('the last 80 lines are shown in order, each once and in its newest version', () => {
  const many = Array.from({ length: 85 }, (_, at) => line({ id: at + 1 }))
  const merged = mergeLines(mergeLines([], many.toReversed()), [line({ id: 80 }, 'changed'), line({ id: 90 })])
  expect(merged.map(({ id }) => id)).toEqual([...Array.from({ length: 79 }, (_, at) => at + 7), 90])
  expect(merged.find(({ id }) => id === 80)?.words).toBe('changed')
})

test("after a break, messages that others sent before the user's own last one are read, too", () => {
  const said = { ...line({ id: 9 }), sent: true as const }
  expect([heardTo([]), heardTo([line({ id: 4 }), said])]).toEqual([undefined, 4])
  // By now, the network has sent the user's own message, too.
  expect(heardTo(mergeLines([line({ id: 4 }), said], [line({ id: 9 })]))).toBe(9)
})

// Both lines are settled, so ids up to 2 are judged. An empty page removes both. A page with only
// 1 removes 2. A page that starts at 2 says nothing about 1, which stays.
test.each([
  ['all were deleted', [], []],
  ['the last one was deleted', [message({ id: 1 })], [1]],
  ['older ones are not on the page that was read', [message({ id: 2 })], [1, 2]],
])('only deleted messages leave the screen: %s', (_, page, left) => {
  const lines = [line({ id: 1 }), line({ id: 2 })]
  expect(withoutGone(lines, page, settledTo(lines)).map(({ id }) => id)).toEqual(left)
})

test('a reaction can be given and taken back, and an emoji that nobody uses any more disappears', () => {
  const given = withReaction(line({ reactions: { '🔥': ['1Kofi'] } }), '👍', ME, true)
  expect(given.reactions).toEqual({ '🔥': ['1Kofi'], '👍': [ME] })
  // When its last address goes, the emoji's key goes as well, so no button with a count of 0 is
  // left.
  expect(withReaction(given, '👍', ME, false).reactions).toEqual({ '🔥': ['1Kofi'] })
})
