// Finds what is private in a text: mails, phone numbers, addresses and the like, and the words that the user listed.
import { bankNumbersIn } from './bank.ts'
import { fold } from './fold.ts'
import { PRIVATE_KEY, phrasesIn } from './keys.ts'

/** "key": private keys, recovery phrases, card and account numbers; "sum": the result of a sum with private figures. */
export type DetailKind = (typeof DETAIL_KINDS)[number]
export const DETAIL_KINDS = [
  'url',
  'email',
  'bsv',
  'phone',
  'address',
  'zip',
  'cash',
  'at',
  'number',
  'word',
  'key',
  'sum',
] as const

interface PrivateDetail {
  at: number
  end: number
  text: string
  kind: DetailKind
}

/** What this user keeps private, besides what the patterns find. */
export interface OwnWords {
  /** Names and places that the user listed. */
  words: readonly string[]
  /** The user's own numbers: "#42". */
  own: readonly string[]
}

const WORDS_MAX = 200

/** The kinds of streets. The stand-in for an address ends in the same kind as the address, or else in "St". */
export const STREET_TYPES =
  'Street St Avenue Ave Road Rd Boulevard Blvd Drive Dr Lane Ln Court Ct Way Place Pl Terrace Ter Circle Cir Parkway Pkwy Highway Hwy Trail Trl'.split(
    ' ',
  )

const LATIN = '\\p{Script=Latin}'
/** A Latin letter, a digit or the underscore; and where a word begins and ends. */
const WORD = `[${LATIN}\\d_]`
const BEGIN = `(?<![${LATIN}\\d])`
const END = `(?!${WORD})`

/** What may stand between the groups of a phone number. */
const GAP = '[ ./-]{0,3}'
const AREA = '[2-9]\\d\\d'
/**
 * The beginning of dates and times such as 12.06.2026, 01.02.-08.02. and 08.30-12.00, but not of the phone numbers
 * 06.12.34.56.78 and 06-20-123-4567.
 */
const DATE = '\\d\\d[./-]\\d\\d([./-])(?!\\d{3}(?!\\d)|\\d{5}|\\d\\d\\1\\d\\d\\1\\d\\d(?!\\1?\\d))'
/** The end of a date such as 05/06/2026, from the month on. */
const DATE_END = '(?<=\\b\\d\\d?[/-])\\d\\d[/-](?:19|20)\\d\\d(?!\\d)'

/** Also "bob (at) mail (dot) example". */
const AT = '(?: ?@ ?| ?[([]at[)\\]] ?)'
const DOT = '(?:\\.| ?[([]dot[)\\]] ?)'
const LABELS = `(?:(?:[${LATIN}\\d-]+${DOT})+(?:xn--[a-z\\d-]+|${LATIN}{2,})|(?:[\\p{L}\\p{M}\\d-]+${DOT})+\\p{L}[\\p{L}\\p{M}]+)`
const MAIL_SIGNS = "\\d._%+!#$&'*~-"

const DIRECTION = '(?:North|South|East|West|NE|NW|SE|SW|N|S|E|W)'
/** "14", "221B", "12-14". */
const HOUSE = '\\d{1,6}[A-Za-z]?(?:[/-]\\d{1,6}[A-Za-z]?)?,?\\s+'
const STREET_NAME = `(?:(?:(?=\\p{Lu})${LATIN}[${LATIN}'-]*\\.?|\\d{1,3}(?:st|nd|rd|th))\\s+){1,4}`
const STREET_TYPE = [...STREET_TYPES, ...STREET_TYPES.map((type) => type.toUpperCase())]
  .concat(STREET_TYPES.map((type) => type.toLowerCase()))
  .join('|')
const UNIT = `(?:,?\\s*(?:Apartment|Apt|Unit|Suite|Ste|#)\\.?\\s*[${LATIN}\\d-]+)?`

/**
 * The patterns for each kind of private detail, which are matched against the folded text. If two match at exactly the
 * same place, the earlier one counts.
 */
const DETAIL_PATTERNS: readonly [DetailKind, RegExp][] = [
  // Brackets belong to a web address if both are there, and so does an apostrophe inside a word.
  [
    'url',
    /(?:(?:https?|ftp):\/\/|\bwww\.)(?:[^\s<>()"'`]|\([^\s<>()"'`]*\)|'(?=\w))*(?:[^\s<>()"'`.,;:!?]|\([^\s<>()"'`]*\))/giu,
  ],
  // The part before the @ has a limited length. Otherwise, a long text would take seconds.
  ['email', new RegExp(`"[^"\\n]{1,64}"@${LABELS}`, 'gu')],
  ['email', new RegExp(`[${LATIN}\\d_][${LATIN}${MAIL_SIGNS}]{0,64}${AT}${LABELS}`, 'gu')],
  [
    'email',
    new RegExp(`[\\p{L}\\p{M}${MAIL_SIGNS}]{0,64}(?!${LATIN})[\\p{L}\\p{M}][${MAIL_SIGNS}]{0,64}${AT}${LABELS}`, 'gu'),
  ],
  ['key', PRIVATE_KEY],
  ['bsv', /(?<![A-Za-z0-9])[13][1-9A-HJ-NP-Za-km-z]{25,34}(?![A-Za-z0-9])/gu],
  [
    'phone',
    new RegExp(
      `(?<![\\d+])(?:\\+?1${GAP})?(?:\\(${AREA}\\)|${AREA})${GAP}\\d{3}[ ./-]{1,3}\\d{4}(?: ?(?:x|ext\\.?) ?\\d{1,5})?(?!\\d)`,
      'gu',
    ),
  ],
  ['phone', new RegExp(`(?<![\\d+])(?:\\+?1${GAP})?(?:\\(${AREA}\\) ?|${AREA}[ ./-])\\d{7}(?!\\d)`, 'gu')],
  ['phone', /(?<![\d+])\+\d{1,3}(?:[ .-]?\d{2,4}){2,5}(?!\d)/gu],
  // +33 6 12 34 56 78, +44 (0)20 7946 0958 and, without the country's code, 06 12 34 56 78, but not dates.
  ['phone', /(?<![\d+])\+\d(?:[ ./()-]{0,3}\d){6,14}(?!\d)/gu],
  [
    'phone',
    new RegExp(
      `(?<![\\p{L}\\d+]|(?<!\\p{L})[.,])(?!${DATE}|${DATE_END})0\\d(?:[ ./()-]{0,2}\\d){6,14}(?![\\p{L}\\d])`,
      'gu',
    ),
  ],
  ['phone', /(?<![\p{L}\d+])1?[2-9]\d\d[2-9]\d{6}(?![\p{L}\d])/gu],
  [
    'address',
    new RegExp(
      `${BEGIN}${HOUSE}(?:${DIRECTION}\\.?\\s+)?${STREET_NAME}(?:${STREET_TYPE})${END}\\.?(?:\\s${DIRECTION}${END})?${UNIT}`,
      'gu',
    ),
  ],
  // An address in small letters only counts after words such as "at" or "near": "a 3 hour drive" is not an address.
  [
    'address',
    new RegExp(
      `(?<=\\b(?:at|is|to|on|from|near|address|home)[: ]{1,2})\\d{1,6}[a-z]? (?!(?:minute|hour|day|mile|block)s?\\b)(?:[a-z'-]+ ){1,2}(?:${STREET_TYPES.join('|').toLowerCase()})\\b`,
      'gu',
    ),
  ],
  ['zip', /(?<=\b[A-Z]{2},?\s{1,3})\d{5}(?:-\d{4})?(?![\p{L}\d])/gu],
  // Handles such as "$bob", but not "$BSV", which is a coin.
  ['cash', new RegExp(`(?<![${LATIN}\\d$])\\$(?![A-Z]{2,5}${END})${LATIN}[${LATIN}\\d_.-]+${WORD}`, 'gu')],
  // Names such as "@bob". This also finds ".@bob", with which some messages begin, and all of "@bob.tanner".
  ['at', new RegExp(`(?<![${LATIN}\\d@]|[${LATIN}\\d]\\.)@(?:${WORD}|[\\p{L}\\p{M}]){2,}(?:[.-]${WORD}+)*`, 'gu')],
]

const escaped = (text: string): string => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')

const longestFirst = (texts: readonly string[]): string[] => [...texts].sort((a, b) => b.length - a.length)

/**
 * A pattern that matches any of the texts, the longest first. A space also matches a line break, because a line may end
 * inside a name.
 */
export const anyOf = (texts: readonly string[]): string =>
  longestFirst(texts)
    .map((text) => escaped(text).replace(/\s+/g, '\\s+'))
    .join('|')

/**
 * Returns the words on the user's list, which are separated by line breaks, commas or semicolons. Leaves out single
 * characters, and whatever comes after the first 200 words.
 */
export function parseWordList(text: string): string[] {
  const words = text.normalize().split(/[\n,;，；、،؛]/)
  return [...new Set(words.map((word) => word.trim()).filter((word) => word.length >= 2))].slice(0, WORDS_MAX)
}

/** Scripts that don't separate words, or that join little words to the front of others. */
const JOINED = ['Han', 'Hiragana', 'Katakana', 'Hangul', 'Thai', 'Lao', 'Khmer', 'Myanmar', 'Arabic', 'Hebrew']
const IS_JOINED = new RegExp(`^[${JOINED.map((script) => `\\p{Script=${script}}`).join('')}]`, 'u')
const IS_LATIN = new RegExp(`^[${LATIN}\\d]$`, 'u')

/**
 * Where a Latin word begins and ends among letters of any script. An "s" may follow, because many write "Anns boat".
 */
export const ALONE = { before: `(?<![${LATIN}\\p{N}])`, after: `(?=s?(?![${LATIN}\\p{N}]))` }

/** A listed word without the marks of a list: "1. Juno", "• Juno", "(Juno)". */
const plainWord = (word: string): string =>
  fold(word)
    .text.replace(/^\s*\d+[.)]\s+/, '')
    .replace(/^[^\p{L}\p{N}]+|[\s.,:_'")\]-]+$/gu, '')

/**
 * Patterns for what may stand before and after a listed word. Languages that don't use Latin letters often add endings
 * to names, so anything may follow a name in such a language.
 */
function edgesOf(word: string): readonly [before: string, after: string] {
  const signs = [...word]
  const first = signs[0] ?? ''
  const last = signs.at(-1) ?? ''
  const isGrown = /\p{L}/u.test(first) && !IS_JOINED.test(first)
  const before = IS_LATIN.test(first) ? ALONE.before : isGrown ? '(?<!\\p{L})' : ''
  return [before, IS_LATIN.test(last) ? ALONE.after : '']
}

/**
 * Patterns that find the words with or without a space or dash between their parts: "Ann Lee", "ann-lee", "annlee".
 * Words that need the same surroundings share one pattern.
 */
function wordPatterns(words: readonly string[]): RegExp[] {
  const byEdges = new Map<string, string[]>()
  for (const word of longestFirst(words)) {
    const parts = word.split(/[\s.,_'-]+/).filter(Boolean)
    const edges = edgesOf(parts.join('')).join('…')
    byEdges.set(edges, [...(byEdges.get(edges) ?? []), parts.map(escaped).join("[\\s.,_'-]*")])
  }
  return [...byEdges].map(([edges, all]) => new RegExp(edges.split('…').join(`(?:${all.join('|')})`), 'giu'))
}

function* matches(text: string, kind: DetailKind, pattern: RegExp): Generator<PrivateDetail> {
  for (const { 0: found, index } of text.matchAll(pattern))
    yield { at: index, end: index + found.length, text: found, kind }
}

/** Like `matches`, but also finds matches that begin inside another one. */
export function* allMatches(text: string, kind: DetailKind, pattern: RegExp): Generator<PrivateDetail> {
  pattern.lastIndex = 0
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    yield { at: match.index, end: match.index + match[0].length, text: match[0], kind }
    pattern.lastIndex = match.index + 1
  }
}

interface Known {
  /** Details that were found already, with their places in the text. */
  at?: readonly PrivateDetail[]
  /** Texts that are private wherever they appear. */
  texts?: readonly string[]
}

/** The private details of a text, in order, without overlaps. */
export function findPrivateDetails(written: string, { words, own }: OwnWords, known: Known = {}): PrivateDetail[] {
  const { text, placeOf } = fold(written)
  const numbers = own.filter((number) => number.length >= 2).map((number) => number.replace('#', ''))
  const listed = [...words.map(plainWord), ...(known.texts ?? []).map((real) => fold(real).text)].filter((text) =>
    /[\p{L}\p{N}]/u.test(text),
  )
  const found = [
    ...DETAIL_PATTERNS.flatMap(([kind, pattern]) => [...matches(text, kind, pattern)]),
    ...(numbers.length > 0
      ? allMatches(
          text,
          'number',
          new RegExp(`(?<![\\w#])(?:#|(?:user|number|no\\.?) )[ #]?(?:${anyOf(numbers)})(?![\\p{L}\\d])`, 'giu'),
        )
      : []),
    ...wordPatterns(listed).flatMap((pattern) => [...allMatches(text, 'word', pattern)]),
    ...[...phrasesIn(text), ...bankNumbersIn(text)].map((secret) => ({ ...secret, kind: 'key' as const })),
  ].map((detail) => {
    const [at, end] = placeOf(detail.at, detail.end)
    return { ...detail, at, end, text: written.slice(at, end) }
  })
  const all = [...(known.at ?? []), ...found].sort((a, b) => a.at - b.at || b.end - a.end)
  const taken: PrivateDetail[] = []
  for (const detail of all) {
    const last = taken.at(-1)
    if (!last || detail.at >= last.end) taken.push({ ...detail })
    else if (detail.end > last.end) {
      // The two details overlap, so hide them as one. Otherwise, half of the second one would be sent.
      last.end = detail.end
      last.text = written.slice(last.at, last.end)
    }
  }
  return taken
}
