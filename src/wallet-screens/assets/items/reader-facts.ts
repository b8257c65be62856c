// Asks the reader which user numbers, deeds and names are the real ones. If it does not answer, these facts are
// missing.
import { DEEDS_COLLECTION_ID, NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { codeOf } from '#common/errors.ts'
import { as, bookOf, count, either, listOf, MISFIT, maybe, oneOf, or, record, text } from '#common/shape.ts'
import type { Piece } from '#common/types/wallet.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import { askReader, jsonPost } from '#reader/answer.ts'

const Numeral = either(
  count,
  as(text, (digits) => (/^\d+$/.test(digits) ? Number(digits) : MISFIT)),
)
const Movable = record({ movable: listOf(record({ outpoint: text, number: Numeral })) })
const Verdict = record({
  verdict: oneOf('real', 'old', 'duplicate', 'not-a-number'),
  number: maybe(Numeral),
  realHolder: or(text, null),
})
const CoinVerdicts = record({ verdicts: bookOf(Verdict) })
const DeedVerdicts = record({ verdicts: bookOf(record({ verdict: text })) })
const Resolved = record({ outpoint: maybe(text) })

export type CoinVerdict = Exclude<ReturnType<typeof Verdict>, typeof MISFIT>

interface SeenNumber {
  outpoint: string
  number: number
  /** The address that holds the number. */
  address: string
}

/** What the reader knows about the wallet's pieces, by outpoint. Only `names` has names as its keys. */
export interface ReaderFacts {
  numbers: ReadonlyMap<string, SeenNumber>
  coins: ReadonlyMap<string, CoinVerdict>
  deeds: ReadonlyMap<string, string>
  /** Each name in lower case, with the outpoint that owns it. */
  names: ReadonlyMap<string, string>
}

export const NO_FACTS: ReaderFacts = { numbers: new Map(), coins: new Map(), deeds: new Map(), names: new Map() }

const NUMBER_NAME = /User Number (\d+)$/
const VYK_NAME = /^[a-z\d-]+\.vyk$/i
const DEED_COLLECTION = /quenrix[- ]deeds|grand velmora/i

/** The number in a name such as "User Number 12"; null for other names. */
export const numberInName = (name: string | null): number | null => {
  const digits = name ? NUMBER_NAME.exec(name)?.[1] : undefined
  return digits === undefined ? null : Number(digits)
}

/** Whether the piece has neither a name nor a collection. It could be a user number. */
export const isUnnamed = ({ name, collectionId }: Pick<Piece, 'name' | 'collectionId'>): boolean =>
  !name && !collectionId

export const isInNumbers = ({ collectionId }: Pick<Piece, 'collectionId'>): boolean =>
  collectionId?.length === NUMBERS_COLLECTION_ID.length && collectionId.toLowerCase() === NUMBERS_COLLECTION_ID

/** Returns up to `most` different values that `pick` finds in the pieces. */
function some<Value>(pieces: readonly Piece[], most: number, pick: (piece: Piece) => Value | null): Value[] {
  const found = new Set<Value>()
  for (const piece of pieces) {
    if (found.size >= most) break
    const value = pick(piece)
    if (value !== null) found.add(value)
  }
  return [...found]
}

function chunks<Value>(values: readonly Value[], size: number): Value[][] {
  return Array.from({ length: Math.ceil(values.length / size) }, (_, at) => values.slice(at * size, (at + 1) * size))
}

/**
 * Calls `ask` for one group after the other, and puts the answers together. If `ask` fails for a group, skips that
 * group, and calls `onSilent` if asking again later may help.
 */
async function together<Asked, Answer>(
  groups: readonly Asked[],
  ask: (group: Asked) => Promise<Iterable<readonly [string, Answer]>>,
  onSilent = () => {},
): Promise<Map<string, Answer>> {
  const found = new Map<string, Answer>()
  const skip = (error: unknown) => {
    if (codeOf(error) !== 'refused') onSilent()
    return []
  }
  for (const group of groups) for (const [key, answer] of await ask(group).catch(skip)) found.set(key, answer)
  return found
}

async function seenNumbers(pieces: readonly Piece[], onSilent: () => void): Promise<Map<string, SeenNumber>> {
  const own = await window.quenrix.wallet.identityAddress().then(
    ({ address }) => [address].filter(Boolean),
    () => [],
  )
  const addresses = some(pieces, 16, (piece) =>
    isUnnamed(piece) || isInNumbers(piece) || numberInName(piece.name) !== null ? piece.address : null,
  )
  const ask = async (address: string) => {
    const { movable } = await askReader(`/api/wallet/${encodeURIComponent(address)}`, Movable)
    return movable.map((coin) => [outpointKey(coin.outpoint), { ...coin, address }] as const)
  }
  return together([...new Set([...own, ...addresses])], ask, onSilent)
}

/**
 * Asks the reader whether coins are real user numbers. Returns its answers by outpoint; coins without an answer are
 * missing.
 */
export function coinVerdicts(outpoints: readonly string[], onSilent?: () => void): Promise<Map<string, CoinVerdict>> {
  const ask = async (asked: readonly string[]) => {
    const { verdicts } = await askReader(`/api/coins/verdicts?outpoints=${asked.join(',')}`, CoinVerdicts)
    return [...verdicts].map(([outpoint, verdict]) => [outpointKey(outpoint), verdict] as const)
  }
  return together(chunks(outpoints.map(outpointKey), 30), ask, onSilent)
}

const mayBeCoin = (piece: Piece): string | null =>
  isUnnamed(piece) || isInNumbers(piece) || /^User Number \d+$/.test(piece.name ?? '') ? piece.outpoint : null

/** The id of the parcel of land that a deed is for; null if the piece is not a deed or names no parcel. */
export function parcelOf({ collectionId, collectionName, name, attributes }: Piece): string | null {
  const isDeed =
    collectionId === DEEDS_COLLECTION_ID ||
    DEED_COLLECTION.test(`${collectionId ?? ''} ${collectionName ?? ''}`) ||
    /\bdeed\b/i.test(name ?? '')
  if (!isDeed) return null
  const said = attributes.find((attribute) => /parcel/i.test(attribute.name))?.value
  return /\b\d+\.\d+\b/.exec(said ?? name ?? '')?.[0] ?? null
}

function deedVerdicts(pieces: readonly Piece[], onSilent: () => void): Promise<Map<string, string>> {
  const cards = some(pieces, 200, (piece) => (parcelOf(piece) === null ? null : piece)).map((piece) => ({
    outpoint: outpointKey(piece.outpoint),
    p: 'morvik-deed',
    parcel: parcelOf(piece),
  }))
  const ask = async (items: typeof cards) => {
    const { verdicts } = await askReader('/api/pieces/verdicts', DeedVerdicts, jsonPost({ items }))
    return [...verdicts].map(([outpoint, { verdict }]) => [outpointKey(outpoint), verdict] as const)
  }
  return together(chunks(cards, 50), ask, onSilent)
}

function namePlaces(pieces: readonly Piece[], onSilent: () => void): Promise<Map<string, string>> {
  const names = some(pieces, 30, ({ name }) => (name && VYK_NAME.test(name) ? name.toLowerCase() : null))
  const ask = async (name: string) => {
    const { outpoint } = await askReader(`/api/name/resolve/${encodeURIComponent(name)}`, Resolved)
    return outpoint ? [[name, outpointKey(outpoint)] as const] : []
  }
  return together(names, ask, onSilent)
}

/**
 * Asks the reader about user numbers, deeds and names at the same time. Calls `tell` with each part of the facts once
 * it is complete, unless it is empty. Returns false if the reader should be asked again later.
 */
export async function readFacts(
  pieces: readonly Piece[],
  tell: (news: Partial<ReaderFacts>) => void,
): Promise<boolean> {
  let isWhole = true
  const onSilent = () => {
    isWhole = false
  }
  const told = async <Name extends keyof ReaderFacts>(name: Name, asked: Promise<ReaderFacts[Name]>) => {
    const found = await asked
    if (found.size > 0) tell({ [name]: found })
  }
  await Promise.all([
    told('numbers', seenNumbers(pieces, onSilent)),
    told('coins', coinVerdicts(some(pieces, 120, mayBeCoin), onSilent)),
    told('deeds', deedVerdicts(pieces, onSilent)),
    told('names', namePlaces(pieces, onSilent)),
  ])
  return isWhole
}
