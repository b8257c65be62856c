// Folds a text into one plain form: ordinary letters, digits, dashes and spaces, without accents or invisible
// characters. Private details are looked for in this form, but hidden in the text as it was written.

/** Accents, vowel points, and characters that can't be seen. */
const UNSEEN = /\p{Script=Inherited}|(?=\p{Script=Hebrew})\p{Mn}|\p{Cf}/gu
const LETTERS: Readonly<Record<string, string>> = {
  ß: 'ss',
  ẞ: 'SS',
  ı: 'i',
  ł: 'l',
  Ł: 'L',
  ø: 'o',
  Ø: 'O',
  đ: 'd',
  Đ: 'D',
  æ: 'ae',
  Æ: 'AE',
  œ: 'oe',
  Œ: 'OE',
  '‘': "'",
  '’': "'",
  ʼ: "'",
  '−': '-',
}

/**
 * Turns a digit of any script into "0" to "9". The code of a script's zero is a multiple of 16, or 6 more than that.
 */
function figureOf(sign: string): string {
  const code = sign.codePointAt(0) ?? 0
  const place = code % 16
  return String(/\p{Nd}/u.test(String.fromCodePoint(code - place)) ? place : place - 6)
}

const known = new Map<string, string>()

function foldSign(sign: string): string {
  const before = known.get(sign)
  if (before !== undefined) return before
  const folded = sign
    .normalize('NFKD')
    .replace(UNSEEN, '')
    .normalize()
    .replace(/[ßẞıłŁøØđĐæÆœŒ‘’ʼ−]/g, (letter) => LETTERS[letter] ?? letter)
    .replace(/\p{Pd}/gu, '-')
    .replace(/\p{Zs}/gu, ' ')
    .replace(/(?!\d)\p{Nd}/gu, figureOf)
  known.set(sign, folded)
  return folded
}

interface Folded {
  text: string
  /** Where a part of the folded text is in the original text. */
  placeOf: (from: number, to: number) => [at: number, end: number]
}

export function fold(written: string): Folded {
  // A text of plain ASCII characters needs no change.
  if (!/[^\n\r\t -~]/.test(written)) return { text: written, placeOf: (from, to) => [from, to] }
  const starts: number[] = []
  const ends: number[] = []
  let text = ''
  let at = 0
  for (const sign of written) {
    const folded = foldSign(sign)
    const end = at + sign.length
    // Count an invisible character as part of the one before it.
    if (folded === '' && ends.length > 0) ends[ends.length - 1] = end
    for (let unit = 0; unit < folded.length; unit++) {
      starts.push(at)
      ends.push(end)
    }
    text += folded
    at = end
  }
  return { text, placeOf: (from, to) => [starts[from] ?? at, ends[to - 1] ?? at] }
}
