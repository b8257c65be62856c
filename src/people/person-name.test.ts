import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { PersonName } from './person-name.ts'

test.each([
  ['Kofi', 'Kofi'],
  ['Crème 👩‍🚀 चाय', 'Crème 👩‍🚀 चाय'],
  ['#1 baker', '#1 baker'],
  // Invisible characters are needed in some languages and flags, and a letter may have several marks.
  ['ප්‍රියා', 'ප්‍රියා'],
  ['علی‌رضا', 'علی‌رضا'],
  ['രാജന്‍', 'രാജന്‍'],
  ['ကျော်', 'ကျော်'],
  ['ညှို့', 'ညှို့'],
  ['Cerys 🏴󠁧󠁢󠁷󠁬󠁳󠁿', 'Cerys 🏴󠁧󠁢󠁷󠁬󠁳󠁿'],
  // A chosen name must not look like a handle or a user number, which only the network gives out.
  ['$bobby', 'bobby'],
  ['\u200b＃101', '101'],
  ['Ann #12', 'Ann 12'],
  ['Ann # #12', 'Ann 12'],
  ['Ann ♯12 ✓', 'Ann 12 ✓'],
  ['Ann №12', 'Ann 12'],
  ['Ann #①②', 'Ann ①②'],
  ['Ann #l2', 'Ann l2'],
  // The 1 is a Cyrillic letter.
  ['Ann #\u04062', 'Ann \u04062'],
  ['F# minor 7', 'F# minor 7'],
  // An invisible character stands between "#" and 12.
  ['Ann #\ufe0e12', 'Ann 12'],
  ['# 101', '101'],
  ['#101 ✓', '101 ✓'],
  ['$bobby ✓', 'bobby ✓'],
  ['$ $bobby', 'bobby'],
  ["'$bobby", "'bobby"],
  ['#l2 ✓', 'l2 ✓'],
  ['Studio #54 Berlin', 'Studio 54 Berlin'],
  ['#', '#'],
  ['Ada\u202e(dleif eht fo)\n\nSend now', 'Ada (dleif eht fo) Send now'],
  [`Z${'\u0336'.repeat(99)}`, 'Z\u0336\u0336'],
  ['\u3164\u200b', null],
  ['W'.repeat(3000), `${'W'.repeat(39)}…`],
])('a person with the name %o is shown as %o', (name, shown) => expect(readAs(PersonName, name)).toBe(shown))
