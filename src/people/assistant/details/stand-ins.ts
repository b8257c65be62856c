// Private details travel as made-up ones of the same kind, and come back as the real ones.
import { anyOf, type DetailKind, findPrivateDetails, type OwnWords, STREET_TYPES } from './find.ts'

export interface DetailSwap {
  /** As it was first found. */
  real: string
  /** What travels in its place. */
  fake: string
  kind: DetailKind
}

/** A number from 0 up to, not including, 1. Nothing here needs more than the platform's ordinary chance. */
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

const ALONE = { before: '(?<![\\p{L}\\p{N}])', after: '(?![\\p{L}\\p{N}])' }
const POOL_NAME = new RegExp(`(?<!\\p{L})(?:${PLACEHOLDER_NAMES.join('|')})(?!\\p{L})`, 'giu')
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
    case 'word':
      return tried < TRIES / 2 ? name : `${name}${figures(2)}`
  }
}

/** A made-up detail that nobody can take for another one, or for a part of the real one. `taken`: in lower case. */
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

/** PARIS for a name found in capitals, paris for one in small letters. */
export function matchCase(found: string, replacement: string): string {
  if (/\p{L}/u.test(found) && found === found.toUpperCase()) return replacement.toUpperCase()
  const first = [...found][0] ?? ''
  return first === first.toLowerCase() ? replacement.toLowerCase() : replacement
}

/** Web and payment addresses that differ in a letter's size are two; everything else is one, however it is written. */
const keyOf = (text: string, kind: DetailKind): string =>
  kind === 'url' || kind === 'bsv' ? `exactly ${text}` : text.toLowerCase().replace(/\s+/g, ' ')

/** The text as it may leave the device, and the list of swaps with those that are new. */
export function hideDetails(
  text: string,
  swaps: readonly DetailSwap[],
  own: OwnWords,
  chance?: Chance,
): { text: string; swaps: readonly DetailSwap[] } {
  const whole = text.normalize()
  const details = findPrivateDetails(whole, own)
  if (details.length === 0) return { text: whole, swaps }
  const all = [...swaps]
  const known = new Map(all.map((swap) => [keyOf(swap.real, swap.kind), swap]))
  const taken = new Set(
    [...all.flatMap(({ real, fake }) => [real, fake]), ...own.words, ...(whole.match(POOL_NAME) ?? [])].map((name) =>
      name.toLowerCase(),
    ),
  )
  let [hidden, from] = ['', 0]
  for (const detail of details) {
    const key = keyOf(detail.text, detail.kind)
    let swap = known.get(key)
    if (!swap) {
      const fake = makePlaceholder(detail.kind, detail.text, taken, chance)
      swap = { real: detail.text, fake, kind: detail.kind }
      all.push(swap)
      known.set(key, swap)
      taken.add(fake.toLowerCase())
    }
    hidden += whole.slice(from, detail.at) + (detail.kind === 'word' ? matchCase(detail.text, swap.fake) : swap.fake)
    from = detail.end
  }
  return { text: hidden + whole.slice(from), swaps: all }
}

interface Restorer {
  pattern: RegExp
  byFake: ReadonlyMap<string, DetailSwap>
}

/** An answer is put back at every word that arrives, always by the same list. */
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

/** The text cut around its stand-ins: they are every second part. */
export const partedByStandIns = (text: string, swaps: readonly DetailSwap[]): string[] =>
  swaps.length === 0 ? [text] : text.split(new RegExp(`(${restorerOf(swaps).pattern.source})`, 'iu'))

/**
 * An answer with its real details, as it is shown. Whoever wrote it chose where its links lead: one press on an address with a
 * real name in it would hand the name over. So inside web addresses the stand-ins stay, but for an address that is one itself.
 */
export function restoreAnswer(text: string, swaps: readonly DetailSwap[]): string {
  if (!text || swaps.length === 0) return text
  return text
    .split(/(https?:\/\/\S*)/i)
    .map((part, at) => (at % 2 === 0 ? restoreDetails(part, swaps) : restoreAddress(part, swaps)))
    .join('')
}

function restoreAddress(address: string, swaps: readonly DetailSwap[]): string {
  const low = address.toLowerCase()
  const swap = swaps.find(
    ({ kind, fake }) =>
      kind === 'url' && low.startsWith(fake.toLowerCase()) && !/^[\p{L}\p{N}]/u.test(address.slice(fake.length)),
  )
  return swap ? swap.real + address.slice(swap.fake.length) : address
}
