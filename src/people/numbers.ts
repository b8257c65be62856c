// User numbers such as #0 and #1. Each one is a piece on chain that somebody holds.
import { NUMBERS_COLLECTION_ID } from '#chain/content/collections.ts'
import { as, count, either, listOf, MISFIT, number, or, record, words } from '#common/shape.ts'
import type { NumberHolder } from '#common/types/people.ts'
import type { Piece, PublicSource, WalletState } from '#common/types/wallet.ts'
import { askReader } from '#reader/answer.ts'

const SHOWN = 3

type Sources = Pick<WalletState, 'sources'>

const sourceOf = ({ sources }: Sources, sourceId: string): PublicSource | undefined =>
  sources.find(({ id }) => id === sourceId)

/** The address of a wallet's identity; null if the wallet has none. */
export const identityOf = (state: Sources, sourceId: string): string | null =>
  sourceOf(state, sourceId)?.keys.find(({ templateId }) => templateId === 'identity')?.address ?? null

/** Maps each address to the id of its wallet. If two wallets have the same address, the first one counts. */
export function addressSources({ sources }: Sources): Map<string, string> {
  const owners = new Map<string, string>()
  for (const { id, keys } of sources) for (const { address } of keys) if (!owners.has(address)) owners.set(address, id)
  return owners
}

const ascending = (numbers: readonly number[]): number[] => [...new Set(numbers)].sort((a, b) => a - b)

/**
 * The user numbers that belong to an address, in ascending order. If it is somebody's identity address, these are all
 * their numbers.
 */
export const numbersAt = (
  holders: readonly NumberHolder[] | null | undefined,
  address: string | null | undefined,
): number[] =>
  address && holders
    ? ascending(holders.filter(({ at, ids }) => at === address || ids.includes(address)).map(({ n }) => n))
    : []

/** Returns the user number under which an address votes; null if there is none. */
export const votingNumber = (address: string): Promise<{ number: number | null }> =>
  askReader(`/api/declare/me/${encodeURIComponent(address)}`, record({ number: or(count, null) }))

/** The user number that a piece stands for, by its name or its place in the collection; null for other pieces. */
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

/**
 * Returns the user numbers among the pieces, by wallet. Remembers the result for each list, since lists can be long.
 */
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
 * A wallet's user numbers, in ascending order. Uses the network's list, or the wallet's own pieces while that list is
 * not loaded. Empty for a wallet that the user only watches.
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

/** Writes a list of numbers, with at most three of them: [1, 2, 3, 4, 5] → "#1 #2 #3 +2". */
export function numbersText(numbers: readonly number[]): string {
  const shown = numbers.slice(0, SHOWN).map((n) => `#${n}`)
  return (numbers.length > SHOWN ? [...shown, `+${numbers.length - SHOWN}`] : shown).join(' ')
}

/** Reads a user number, which the reader may also send as text. */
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

/** Asks the reader which numbers an address holds. Returns them in ascending order. */
export const readOwnNumbers = async (address: string): Promise<number[]> =>
  (await askReader(`/api/owned/${address}`, Owned)).owned.sort((a, b) => a - b)
