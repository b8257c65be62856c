/*
 * Runs the phrase check over a table of texts, each with the typing flag and the expected
 * complaint, where null means no complaint. The cases start from one valid phrase and damage a
 * single word, or cut it short.
 */
import { expect, test } from 'vitest'
import { phraseTrouble } from './phrase-check.ts'

/**
 * Some words occur twice, such as “thank” at places 3 and 11. A plain replace changes only the
 * first one, which is why those cases expect “Word 3”.
 */
const GOOD = 'legal winner thank year wave sausage worth useful legal winner thank yellow'

const cases: [text: string, typing: boolean, trouble: RegExp | null][] = [
  ['', false, null],
  [GOOD, false, null],
  [` ${GOOD.toUpperCase().replaceAll(' ', '\n')} `, false, null],
  // While the user types, an unfinished word or phrase is not a mistake.
  ['legal winn', true, null],
  ['legal winn', false, /Word 2, “winn”, is not a recovery phrase word/],
  ['legal winner', false, /^2 words so far\. Needs to be 12, 15, 18, 21 or 24\.$/],
  [GOOD.replace('thank', 'thnak'), true, /Word 3, “thnak”.* Is it “thank”\?/],
  [GOOD.replace('thank', 'thankk'), true, /Is it “thank”\?/],
  [GOOD.replace('sausage', 'saus'), true, /Word 6, “saus”.* Is it “sausage”\?/],
  // "give" and "five" are as near, but make no valid phrase.
  [GOOD.replace('wave', 'wive'), true, /Word 5, “wive”.* Is it “wave”\?/],
  [GOOD.replace('thank', 'tank'), false, /together they are not a valid phrase/],
  [GOOD.replace('thank', 'xyzzy'), true, /Word 3, “xyzzy”, is not a recovery phrase word\.$/],
]
test.each(cases)('the phrase %j (still typing: %s) has the trouble: %s', (text, typing, trouble) => {
  if (trouble) expect(phraseTrouble(text, typing)).toMatch(trouble)
  else expect(phraseTrouble(text, typing)).toBeNull()
})
