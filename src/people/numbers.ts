// User numbers: #0, #1, #2 and so on, each a piece that somebody holds.
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { as, count, either, listOf, MISFIT, number, or, record, words } from '#common/shape.ts'
import type { NumberHolder } from '#common/types/people.ts'
import type { Piece, PublicSource, WalletState } from '#common/types/wallet.ts'
import { askReader } from '#reader/answer.ts'

const SHOWN = 3

type Sources = Pick<WalletState, 'sources'>

const sourceOf = ({ sources }: Sources, sourceId: string): PublicSource | undefined =>
  sources.find(({ id }) => id === sourceId)

/** The identity address of a wallet, or null. */
export const identityOf = (state: Sources, sourceId: string): string | null =>
  sourceOf(state, sourceId)?.keys.find(({ templateId }) => templateId === 'identity')?.address ?? null

/** Maps each address to the id of its wallet. If two wallets have the same address, the first one counts. */
export function addressSources({ sources }: Sources): Map<string, string> {
  const owners = new Map<string, string>()
  for (const { id, keys } of sources) for (const { address } of keys) if (!owners.has(address)) owners.set(address, id)
  return owners
}

const ascending = (numbers: readonly number[]): number[] => [...new Set(numbers)].sort((a, b) => a - b)

/** The numbers held at an address, and the numbers of the person whose identity address it is. Ascending. */
export const numbersAt = (
  holders: readonly NumberHolder[] | null | undefined,
  address: string | null | undefined,
): number[] =>
  address && holders
    ? ascending(holders.filter(({ at, ids }) => at === address || ids.includes(address)).map(({ n }) => n))
    : []

/** The user number under which the network counts the votes of an address; null if there is none. */
export const votingNumber = (address: string): Promise<{ number: number | null }> =>
  askReader(`/api/declare/me/${encodeURIComponent(address)}`, record({ number: or(count, null) }))

/** The user number that a piece claims to be; null if it claims none. */
export function numberOfPiece({
  name,
  collectionId,
  mintNumber,
}: Pick<Piece, 'name' | 'collectionId' | 'mintNumber'>): number | null {
  const named = /User Number (\d+)$/.exec(name ?? '')?.[1]
  const n = named ? Number(named) : collectionId?.toLowerCase() === NUMBERS_COLLECTION_ID ? mintNumber : null
  return Number.isSafeInteger(n) && Number(n) >= 0 ? n : null
}

const numbersSeen = new WeakMap<readonly Piece[], Map<string, number[]>>()

/** The user numbers among the pieces, by wallet. The result for each list is remembered: a list may be long, and never changes. */
function numbersAmong(pieces: readonly Piece[]): Map<string, number[]> {
  const seen = numbersSeen.get(pieces)
  if (seen) return seen
  const found = new Map<string, number[]>()
  for (const piece of pieces) {
    const n = numberOfPiece(piece)
    if (n === null) continue
    found.set(piece.sourceId, [...(found.get(piece.sourceId) ?? []), n])
  }
  numbersSeen.set(pieces, found)
  return found
}

/**
 * The user numbers of a wallet, ascending: from the network's list or, until that is loaded, from the wallet's own pieces. None for a
 * wallet that is only watched.
 */
export function numbersOf(
  state: Pick<WalletState, 'sources' | 'ordinals'>,
  sourceId: string,
  holders?: readonly NumberHolder[] | null,
): number[] {
  const source = sourceOf(state, sourceId)
  if (!source || source.kind === 'watch') return []
  if (holders) {
    const identity = identityOf(state, sourceId)
    const owners = addressSources(state)
    const held = holders.filter(
      ({ at, ids }) => owners.get(at) === sourceId || (identity !== null && ids.includes(identity)),
    )
    return ascending(held.map(({ n }) => n))
  }
  return ascending(numbersAmong(state.ordinals).get(sourceId) ?? [])
}

/** [1, 2, 3, 4, 5] → "#1 #2 #3 +2". */
export function numbersText(numbers: readonly number[]): string {
  const shown = numbers.slice(0, SHOWN).map((n) => `#${n}`)
  return (numbers.length > SHOWN ? [...shown, `+${numbers.length - SHOWN}`] : shown).join(' ')
}

/** A user number; some answers send it as text. */
export const UserNumber = as(either(number, words), (value) =>
  Number.isInteger(Number(value)) ? Number(value) : MISFIT,
)

const Owned = record({
  owned: listOf(
    either(
      UserNumber,
      as(record({ number: UserNumber }), (entry) => entry.number),
    ),
  ),
})

/** Asks the reader which numbers an address holds. Ascending. */
export const readOwnNumbers = async (address: string): Promise<number[]> =>
  (await askReader(`/api/owned/${address}`, Owned)).owned.sort((a, b) => a - b)
