// Brings the many ways of writing a text into one form: wide letters, other digits, accents left out, all kinds of dashes and
// blanks, invisible characters. Private details are looked for in that form, and hidden as they were written.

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

/** Turns a digit of any script into "0" to "9". Each script has its digits in a row, which begins at a multiple of 16, or 6 later. */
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
  /** Where a part of that text is in the text as it was written. */
  placeOf: (from: number, to: number) => [at: number, end: number]
}

export function fold(written: string): Folded {
  // Most texts are in that form already.
  if (!/[^\n\r\t -~]/.test(written)) return { text: written, placeOf: (from, to) => [from, to] }
  const starts: number[] = []
  const ends: number[] = []
  let text = ''
  let at = 0
  for (const sign of written) {
    const folded = foldSign(sign)
    const end = at + sign.length
    // An invisible character belongs to the one before it.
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
