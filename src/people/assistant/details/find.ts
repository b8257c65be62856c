// Finds what is private in a text: mails, phone numbers, addresses and the like, and the words that the user listed.

export type DetailKind = 'url' | 'email' | 'bsv' | 'phone' | 'address' | 'zip' | 'cash' | 'at' | 'number' | 'word'

export interface PrivateDetail {
  at: number
  end: number
  text: string
  kind: DetailKind
}

/** What is private besides the patterns. */
export interface OwnWords {
  /** Names and places that the user listed. */
  words: readonly string[]
  /** The user's own numbers: "#42". */
  own: readonly string[]
}

const WORDS_MAX = 200

/** The first of these in an address decides how its stand-in ends. */
export const STREET_TYPES =
  'Street St Avenue Ave Road Rd Boulevard Blvd Drive Dr Lane Ln Court Ct Way Place Pl Terrace Ter Circle Cir Parkway Pkwy Highway Hwy Trail Trl'.split(
    ' ',
  )

const LATIN = '\\p{Script=Latin}'
/** Letters, digits and the underscore; and where a word begins and ends. */
const WORD = `[${LATIN}\\d_]`
const BEGIN = `(?<!${WORD})`
const END = `(?!${WORD})`

const DIRECTION = '(?:(?:North|South|East|West|NE|NW|SE|SW|N|S|E|W)\\.?\\s+)?'
const STREET = `(?:(?=\\p{Lu})${LATIN}[${LATIN}'’-]*\\.?\\s+){1,4}(?:${STREET_TYPES.join('|')})${END}\\.?`
const UNIT = `(?:,?\\s*(?:Apartment|Apt|Unit|Suite|Ste|#)\\.?\\s*[${LATIN}\\d-]+)?`

/** Of two that begin and end at the same place the earlier row holds. */
const DETAIL_PATTERNS: readonly [DetailKind, RegExp][] = [
  ['url', /\bhttps?:\/\/[^\s<>()"'`]+[^\s<>()"'`.,;:!?]/giu],
  // No name before the sign is longer; without an end a long text would take seconds.
  ['email', new RegExp(`[${LATIN}\\d._%+-]{1,256}@[${LATIN}\\d-]+(?:\\.[${LATIN}\\d-]+)*\\.${LATIN}{2,}`, 'gu')],
  ['bsv', /(?<![A-Za-z0-9])[13][1-9A-HJ-NP-Za-km-z]{25,34}(?![A-Za-z0-9])/gu],
  ['phone', /(?<![\d+])(?:\+?1[ .-]?)?(?:\([2-9]\d\d\)|[2-9]\d\d)[ .-]?\d{3}[ .-]\d{4}(?!\d)/gu],
  ['phone', /(?<![\d+])\+\d{1,3}(?:[ .-]?\d{2,4}){2,5}(?!\d)/gu],
  ['phone', /(?<!\+)\b[2-9]\d\d[2-9]\d{6}\b/gu],
  ['address', new RegExp(`${BEGIN}\\d{1,6}\\s+${DIRECTION}${STREET}${UNIT}`, 'gu')],
  ['zip', /(?<=\b[A-Z]{2}\s+)\d{5}(?:-\d{4})?\b/gu],
  // $BSV is the name of a coin.
  ['cash', new RegExp(`(?<![${LATIN}\\d_$])\\$(?![A-Z]{2,5}${END})${LATIN}[${LATIN}\\d_.-]{1,30}${WORD}`, 'gu')],
  ['at', new RegExp(`(?<![${LATIN}\\d_@.])@${WORD}{2,30}${END}`, 'gu')],
]

export const escaped = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

/** Any of the texts, the longer ones first. A blank in one is any white space: names break at the end of a line. */
export const anyOf = (texts: readonly string[]): string =>
  [...texts]
    .sort((a, b) => b.length - a.length)
    .map((text) => escaped(text).replace(/\s+/g, '\\s+'))
    .join('|')

/** The user's list: parted by lines, commas or semicolons. */
export function parseWordList(text: string): string[] {
  const words = text.normalize().split(/[\n,;]/)
  return [...new Set(words.map((word) => word.trim()).filter((word) => word.length >= 2))].slice(0, WORDS_MAX)
}

function* matches(text: string, kind: DetailKind, pattern: RegExp): Generator<PrivateDetail> {
  for (const { 0: found, index } of text.matchAll(pattern))
    yield { at: index, end: index + found.length, text: found, kind }
}

/** As above, with those that begin inside another. */
function* allMatches(text: string, kind: DetailKind, pattern: RegExp): Generator<PrivateDetail> {
  pattern.lastIndex = 0
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    yield { at: match.index, end: match.index + match[0].length, text: match[0], kind }
    pattern.lastIndex = match.index + 1
  }
}

/** In the order of the text, none over another. */
export function findPrivateDetails(text: string, { words, own }: OwnWords): PrivateDetail[] {
  const numbers = own.filter((number) => number.length >= 2)
  const found = [
    ...DETAIL_PATTERNS.flatMap(([kind, pattern]) => [...matches(text, kind, pattern)]),
    ...(numbers.length > 0
      ? allMatches(text, 'number', new RegExp(`(?<![\\w#])(?:${anyOf(numbers)})(?!\\w)`, 'gi'))
      : []),
    ...(words.length > 0
      ? allMatches(text, 'word', new RegExp(`(?<![\\p{L}\\p{N}])(?:${anyOf(words)})(?![\\p{L}\\p{N}])`, 'giu'))
      : []),
  ]
  found.sort((a, b) => a.at - b.at || b.end - a.end)
  const taken: PrivateDetail[] = []
  for (const detail of found) {
    const last = taken.at(-1)
    if (!last || detail.at >= last.end) taken.push({ ...detail })
    else if (detail.end > last.end) {
      // Half of the second one would be left: both are one detail.
      last.end = detail.end
      last.text = text.slice(last.at, last.end)
    }
  }
  return taken
}
