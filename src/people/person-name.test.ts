import { expect, test } from 'vitest'
import { readAs } from '#common/shape.ts'
import { PersonName } from './person-name.ts'

test.each([
  ['Kofi', 'Kofi'],
  ['Crème 👩‍🚀 चाय', 'Crème 👩‍🚀 चाय'],
  ['#1 baker', '#1 baker'],
  // Signs that take no room join letters and flags, and a letter may bear several marks.
  ['ප්‍රියා', 'ප්‍රියා'],
  ['علی‌رضا', 'علی‌رضا'],
  ['രാജന്‍', 'രാജന്‍'],
  ['ကျော်', 'ကျော်'],
  ['ညှို့', 'ညှို့'],
  ['Cerys 🏴󠁧󠁢󠁷󠁬󠁳󠁿', 'Cerys 🏴󠁧󠁢󠁷󠁬󠁳󠁿'],
  // Whose handle or number it is, the network says.
  ['$bobby', 'bobby'],
  ['\u200b＃101', '101'],
  ['Ann #12', 'Ann 12'],
  ['Ann # #12', 'Ann 12'],
  ['Ann ♯12 ✓', 'Ann 12 ✓'],
  ['Ada\u202e(dleif eht fo)\n\nSend now', 'Ada (dleif eht fo) Send now'],
  [`Z${'\u0336'.repeat(99)}`, 'Z\u0336\u0336'],
  ['\u3164\u200b', null],
  ['W'.repeat(3000), `${'W'.repeat(39)}…`],
])('whoever calls themselves %o is shown as %o', (name, shown) => expect(readAs(PersonName, name)).toBe(shown))
