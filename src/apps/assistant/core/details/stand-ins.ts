// Swaps private details for made-up ones of the same kind before a text leaves, and puts the real ones back into the
// answer.
import { ALONE, allMatches, anyOf, type DetailKind, findPrivateDetails, type OwnWords, STREET_TYPES } from './find.ts'
import { fold } from './fold.ts'

export interface DetailSwap {
  /** The real detail, as it was first found. */
  real: string
  /** What is sent in place of the real detail. */
  fake: string
  kind: DetailKind
}

/** Returns a number from 0 up to but not including 1. The platform's ordinary random numbers are good enough here. */
type Chance = () => number

const TRIES = 40
const PLACEHOLDER_NAMES = [
  ...['Milo', 'Juno', 'Remi', 'Nilo', 'Kira', 'Zuri', 'Enzo', 'Lumi', 'Tavi', 'Suki', 'Arlo', 'Yara', 'Timo', 'Noa'],
  ...['Ravi', 'Tova', 'Uma', 'Wren', 'Cleo', 'Elio', 'Fenna', 'Ilse', 'Jori', 'Kaya', 'Mika', 'Oona', 'Pema', 'Runa'],
  ...['Selma', 'Vesna', 'Ziva', 'Bodhi'],
]
const STREET_NAMES = 'Elm Maple Cedar Willow Birch Aspen Hazel Linden Juniper Laurel Sycamore Chestnut'.split(' ')
const AREA_CODES = '212 312 415 503 602 617 646 702 713 804 907 303'.split(' ')
const BASE58 = '123456789ABCDEFGHJKLMNPQRSTUVWXYZabcdefghijkmnopqrstuvwxyz'

const POOL_NAME = new RegExp(`(?<!\\p{L})(?:${PLACEHOLDER_NAMES.join('|')})(?=s?(?!\\p{L}))`, 'giu')
const STREET_TYPE = new RegExp(`\\b(?:${STREET_TYPES.join('|')})\\b\\.?`)

function candidate(kind: DetailKind, real: string, chance: Chance, tried: number): string {
  const upTo = (count: number) => Math.floor(chance() * count)
  const pick = (from: readonly string[] | string) => from[upTo(from.length)] ?? ''
  const figures = (count: number) => Array.from({ length: count }, () => upTo(10)).join('')
  const name = pick(PLACEHOLDER_NAMES)
  const low = name.toLowerCase()
  switch (kind) {
    case 'url':
      return `https://example.org/${low}-${figures(3)}`
    case 'email':
      return `${low}.${figures(2)}@example.com`
    case 'bsv':
      return `1${Array.from({ length: 33 }, () => pick(BASE58)).join('')}`
    case 'phone':
      // Numbers that belong to nobody.
      return `(${pick(AREA_CODES)}) 555-01${figures(2)}`
    case 'address':
      return `${1 + upTo(9800)} ${pick(STREET_NAMES)} ${STREET_TYPE.exec(real)?.[0] ?? 'St'}`
    case 'zip':
      return String(10_000 + upTo(89_999))
    case 'cash':
      return `$${low}${figures(2)}`
    case 'at':
      return `@${low}${figures(2)}`
    case 'number':
      return `#${1000 + upTo(90_000)}`
    case 'key':
      return `key-${figures(6)}`
    case 'word':
    case 'sum':
      return tried < TRIES / 2 ? name : `${name}${figures(2)}`
  }
}

/** Makes up a detail that is not in `taken` (in lower case), and neither contains the real one nor is part of it. */
export function makePlaceholder(
  kind: DetailKind,
  real: string,
  taken: ReadonlySet<string>,
  chance: Chance = Math.random,
): string {
  const hidden = real.toLowerCase()
  for (let tried = 0; tried < TRIES; tried++) {
    const fake = candidate(kind, real, chance, tried)
    const low = fake.toLowerCase()
    if (!taken.has(low) && !low.includes(hidden) && !hidden.includes(low)) return fake
  }
  return `${kind}-${Array.from({ length: 6 }, () => Math.floor(chance() * 10)).join('')}`
}

/** Gives the replacement the same capitals as the text that was found: PARIS, Paris or paris. */
export function matchCase(found: string, replacement: string): string {
  const capitals = found.toUpperCase()
  const small = found.toLowerCase()
  if (/\p{L}/u.test(found) && capitals === small) return replacement
  if (found === capitals && found !== small) return replacement.toUpperCase()
  const first = [...found][0] ?? ''
  return first === first.toLowerCase() ? replacement.toLowerCase() : replacement
}

/**
 * Two web or payment addresses count as different even if only their capitals differ. In all other details, capitals
 * do not matter.
 */
const keyOf = (text: string, kind: DetailKind): string =>
  kind === 'url' || kind === 'bsv'
    ? `exactly ${text}`
    : fold(text)
        .text.toLowerCase()
        .replace(/[\s.,_'-]+/g, ' ')

/** Returns the swap for a detail, and adds one if there is none yet. */
function swapFor(
  real: string,
  kind: DetailKind,
  { all, known, taken }: { all: DetailSwap[]; known: Map<string, DetailSwap>; taken: Set<string> },
  chance?: Chance,
): DetailSwap {
  const key = keyOf(real, kind)
  const before = known.get(key)
  if (before) return before
  const swap = { real, fake: makePlaceholder(kind, real, taken, chance), kind }
  all.push(swap)
  known.set(key, swap)
  taken.add(swap.fake.toLowerCase())
  return swap
}

/**
 * Returns the details that were hidden before and must stay hidden, even where the patterns would miss them: "97201"
 * after another word, or a word that is no longer on the user's list.
 */
const stayPrivate = (swaps: readonly DetailSwap[]): string[] => [
  ...new Set(swaps.filter(({ kind }) => !['url', 'bsv', 'sum'].includes(kind)).map(({ real }) => real)),
]

const NONE: readonly DetailSwap[] = []

interface Hidden {
  /** The text as it may leave the device. */
  text: string
  /** The swaps, including new ones. */
  swaps: readonly DetailSwap[]
  /** How many details were found. */
  count: number
}

/**
 * Replaces the private details of a text with stand-ins. If the text may already contain stand-ins, as an answer does,
 * pass their swaps as `said`. Don't put the real details back first: some of them might not be found again.
 */
export function hideDetails(
  text: string,
  swaps: readonly DetailSwap[],
  own: OwnWords,
  { said = NONE, chance }: { said?: readonly DetailSwap[]; chance?: Chance } = {},
): Hidden {
  const whole = text.normalize()
  const { pattern, byFake } = restorerOf(said)
  const standIns = said.length > 0 ? [...allMatches(whole, 'word', pattern)] : []
  const details = findPrivateDetails(whole, own, { at: standIns, texts: stayPrivate([...swaps, ...said]) })
  if (details.length === 0) return { text: whole, swaps, count: 0 }
  const all = [...swaps]
  const known = new Map(all.map((swap) => [keyOf(swap.real, swap.kind), swap]))
  const names = [...all.flatMap(({ real, fake }) => [real, fake]), ...own.words, ...(whole.match(POOL_NAME) ?? [])]
  const books = { all, known, taken: new Set(names.map((name) => name.toLowerCase())) }
  let hidden = ''
  let from = 0
  for (const detail of details) {
    const { real, kind } = byFake.get(detail.text.toLowerCase()) ?? {
      real: restoreDetails(detail.text, said),
      kind: detail.kind,
    }
    const swap = swapFor(real, kind, books, chance)
    hidden += whole.slice(from, detail.at) + (swap.kind === 'word' ? matchCase(detail.text, swap.fake) : swap.fake)
    from = detail.end
  }
  return { text: hidden + whole.slice(from), swaps: all.length > swaps.length ? all : swaps, count: details.length }
}

/**
 * Hides a whole text behind one stand-in. This is for the result of a sum with private figures, which could give them
 * away.
 */
export function hideWhole(text: string, swaps: readonly DetailSwap[]): { fake: string; swaps: readonly DetailSwap[] } {
  const taken = new Set(swaps.flatMap(({ real, fake }) => [real.toLowerCase(), fake.toLowerCase()]))
  const fake = makePlaceholder('sum', text, taken)
  return { fake, swaps: [...swaps, { real: text, fake, kind: 'sum' }] }
}

interface Restorer {
  pattern: RegExp
  byFake: ReadonlyMap<string, DetailSwap>
}

/**
 * The pattern for each list of swaps. It is kept, because an answer gets its real details back with every word that
 * arrives.
 */
const restorers = new WeakMap<readonly DetailSwap[], Restorer>()

function restorerOf(swaps: readonly DetailSwap[]): Restorer {
  const known = restorers.get(swaps)
  if (known) return known
  const restorer = {
    pattern: new RegExp(`${ALONE.before}(?:${anyOf(swaps.map(({ fake }) => fake))})${ALONE.after}`, 'giu'),
    byFake: new Map(swaps.map((swap) => [swap.fake.toLowerCase(), swap])),
  }
  restorers.set(swaps, restorer)
  return restorer
}

/** The text with its real details. */
export function restoreDetails(text: string, swaps: readonly DetailSwap[]): string {
  if (!text || swaps.length === 0) return text
  const { pattern, byFake } = restorerOf(swaps)
  return text.replace(pattern, (found) => {
    const swap = byFake.get(found.toLowerCase().replace(/\s+/g, ' '))
    if (!swap) return found
    return swap.kind === 'word' ? matchCase(found, swap.real) : swap.real
  })
}

/** Cuts a text at its stand-ins. Every second part is a stand-in. */
export const partedByStandIns = (text: string, swaps: readonly DetailSwap[]): string[] =>
  swaps.length === 0 ? [text] : text.split(new RegExp(`(${restorerOf(swaps).pattern.source})`, 'iu'))

/**
 * Returns an answer with its real details, to show it to the user. Stand-ins inside a web address stay, because opening
 * the link would tell its site the real name. Only an address that was hidden as a whole is put back.
 */
export function restoreAnswer(text: string, swaps: readonly DetailSwap[]): string {
  if (!text || swaps.length === 0) return text
  return text
    .split(/(https?:\/\/\S*)/i)
    .map((part, at) => (at % 2 === 0 ? restoreDetails(part, swaps) : restoreAddress(part, swaps)))
    .join('')
}

/** What may follow a web address that is put back. After anything else, the link could lead to another server. */
const GOES_ON = /^(?:[/?#)"'`<>]|[.,;:!?*_\]]*$)/

function restoreAddress(address: string, swaps: readonly DetailSwap[]): string {
  const low = address.toLowerCase()
  const swap = swaps.find(
    ({ kind, fake }) =>
      kind === 'url' && low.startsWith(fake.toLowerCase()) && GOES_ON.test(address.slice(fake.length)),
  )
  return swap ? swap.real + address.slice(swap.fake.length) : address
}
