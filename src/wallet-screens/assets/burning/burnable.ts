// Decides which pieces may be burned. Keeps user numbers, names, deeds of land and pieces that were paid for. Also
// keeps a piece if nobody could say whether it is a user number.
import { groupDigits } from '#common/texts/numbers.ts'
import type { BurnResult } from '#common/types/payments.ts'
import type { Piece } from '#common/types/wallet.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import type { Worth } from '#pieces/facts/worth.ts'
import type { AssetItem } from '../items/item.ts'
import { type CoinVerdict, coinVerdicts, isUnnamed, numberInName } from '../items/reader-facts.ts'

export interface Sorted {
  /** Outpoints, as the wallet writes them. */
  burn: string[]
  kept: Readonly<Partial<Record<Worth, number>>>
  /** How many pieces are kept because nobody could say whether they are user numbers. */
  unsure: number
}

/** Returns why a piece must not be burned; null if the piece itself shows no reason. */
export function worthKeeping({ notReal, looksLikeNumber, name, realNumber, worth }: AssetItem): Worth | null {
  const isNumber = looksLikeNumber === true || numberInName(name) !== null || realNumber !== undefined
  return !notReal && isNumber ? 'number' : (worth ?? null)
}

/**
 * Sorts the chosen outpoints into those to burn and those to keep. `items` must hold all pieces, even those that a
 * filter hides.
 */
export async function sortForBurning(
  chosen: ReadonlySet<string>,
  items: readonly AssetItem[],
  pieces: readonly Piece[],
  ask: (outpoints: readonly string[]) => Promise<ReadonlyMap<string, CoinVerdict>> = coinVerdicts,
  askBought = (outpoints: string[]): Promise<readonly string[]> => window.quenrix.wallet.boughtPieces(outpoints),
): Promise<Sorted> {
  const worth = new Map(
    items.flatMap((item) => {
      const why = chosen.has(item.key) ? worthKeeping(item) : null
      return why ? [[item.key, why] as const] : []
    }),
  )
  const nameless = pieces
    .filter((piece) => chosen.has(piece.outpoint) && !worth.has(piece.outpoint) && isUnnamed(piece))
    .map(({ outpoint }) => outpoint)
  const verdicts = nameless.length > 0 ? await ask(nameless) : new Map<string, CoinVerdict>()
  const unsure = new Set<string>()
  for (const outpoint of nameless) {
    const verdict = verdicts.get(outpointKey(outpoint))?.verdict
    if (verdict === 'real') worth.set(outpoint, 'number')
    if (verdict === undefined) unsure.add(outpoint)
  }
  const left = [...chosen].filter((outpoint) => !worth.has(outpoint) && !unsure.has(outpoint))
  if (left.length > 0) for (const outpoint of await askBought(left)) worth.set(outpoint, 'bought')
  return {
    burn: left.filter((outpoint) => !worth.has(outpoint)),
    kept: countOf([...worth.values()]),
    unsure: unsure.size,
  }
}

function countOf(all: readonly Worth[]): Sorted['kept'] {
  const counts: Partial<Record<Worth, number>> = {}
  for (const worth of all) counts[worth] = (counts[worth] ?? 0) + 1
  return counts
}

const KEPT: readonly (readonly [worth: Worth, one: string, many: string])[] = [
  ['number', 'real user number', 'real user numbers'],
  ['name', 'name', 'names'],
  ['deed', 'deed of land', 'deeds of land'],
  ['bought', 'piece that was paid for', 'pieces that were paid for'],
]

/** Tells the user how many of the chosen pieces were kept, with one sentence for each kind. */
export const keptText = ({ kept, unsure }: Sorted): string =>
  KEPT.map(([worth, one, many]) => {
    const count = kept[worth] ?? 0
    return count > 0 ? ` Kept ${count} ${count === 1 ? one : many}.` : ''
  }).join('') + (unsure > 0 ? ` Kept ${unsure} that could not be identified just now. Try again later.` : '')

/** What the user is told if nothing may burn; empty if nothing was chosen. */
export function nothingBurned(sorted: Sorted): string | null {
  const kept = keptText(sorted)
  if (Object.keys(sorted.kept).join() === 'number' && sorted.unsure === 0)
    return 'Nothing burned: a real user number is never burned.'
  return kept && `Nothing burned.${kept}`
}

export function burnedText({ burned, gained, refused, bought = 0 }: BurnResult, sorted: Sorted): string {
  const kept = { ...sorted.kept, ...(bought > 0 && { bought: (sorted.kept.bought ?? 0) + bought }) }
  const stayed =
    refused.length > 0 ? ` ${refused.length} were Sigils, tokens or new land cards and could not be burned.` : ''
  return `Burned ${burned} and reclaimed ${groupDigits(gained)} satoshis.${stayed}${keptText({ ...sorted, kept })}`
}
