/*
 * Checks the emoji table, its search and the list of recent picks. That list lives in
 * localStorage, which is cleared after each test so that no picks carry over.
 */
import { afterEach, expect, test } from 'vitest'
import '../../../../test/page-in-node.ts'
import { EMOJI_COUNT, EMOJI_GROUPS, emojiNameOf, findEmoji, readRecentEmoji, rememberEmoji } from './table.ts'

afterEach(() => localStorage.clear())

test('every group has all its emoji of Unicode 15, and no emoji or name is there twice', () => {
  expect(EMOJI_GROUPS.map(({ list }) => list.length)).toEqual([529, 157, 128, 85, 218, 261, 223, 269])
  const all = EMOJI_GROUPS.flatMap(({ list }) => list)
  // Place 0 of an entry is the emoji and place 1 its name. A set drops repeats, so a repeated one
  // would lower its size.
  for (const place of [0, 1]) expect(new Set(all.map((emoji) => emoji[place])).size).toBe(EMOJI_COUNT)
  expect(['🏴󠁧󠁢󠁥󠁮󠁧󠁿', '👨‍👩‍👦', '#️⃣'].map(emojiNameOf)).toEqual(['flag England', 'family man, woman, boy', 'keycap #'])
})

// Colons, underscores, capitals and double spaces don't matter. A query of nothing but colons and
// spaces counts as no search, hence null instead of an empty list.
test.each([
  [':thumbs_up:', ['👍']],
  ['ok  HAND', ['👌']],
  ['flag united', ['🇦🇪', '🇬🇧', '🇺🇳', '🇺🇸']],
  ['no such thing', []],
  ['::', null],
  [' : ', null],
])('a search for "%s" finds %o', (query, found) => {
  expect(findEmoji(query)?.map(([emoji]) => emoji) ?? null).toEqual(found)
})

test('the last 24 emoji that the user picked are kept, each once, and broken entries are left out', () => {
  localStorage.setItem('quenrix.emoji.recent.v1', '[1, "🔥", null]')
  expect(readRecentEmoji()).toEqual(['🔥'])
  const picks = EMOJI_GROUPS[2]?.list.slice(0, 24).map(([emoji]) => emoji) ?? []
  // The 24 different picks push out the stored 🔥. Picking 🍇 once more moves it to the front, and
  // its earlier place is dropped.
  for (const emoji of [...picks, '🍇']) rememberEmoji(emoji)
  expect(readRecentEmoji()).toEqual(['🍇', ...picks.filter((emoji) => emoji !== '🍇').reverse()])
})
