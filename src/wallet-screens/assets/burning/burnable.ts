// What may burn. A user number is never destroyed, and neither is a piece of which nobody has said yet that it is none.

import { groupDigits } from '#common/texts/numbers.ts'
import type { BurnResult } from '#common/types/payments.ts'
import type { Piece } from '#common/types/wallet.ts'
import { outpointKey } from '#pieces/facts/keys.ts'
import type { AssetItem } from '../items/item.ts'
import { type CoinVerdict, coinVerdicts, isUnnamed, numberInName } from '../items/reader-facts.ts'

export interface Sorted {
  /** As the wallet writes them. */
  burn: string[]
  /** Real user numbers. */
  numbers: number
  /** Without a name, and nobody could say what they are. */
  unsure: number
}

const isProtected = ({ notReal, looksLikeNumber, name, realNumber }: AssetItem): boolean =>
  !notReal && (looksLikeNumber === true || numberInName(name) !== null || realNumber !== undefined)

/** Sorts the chosen outpoints. `items` are those of all pieces, whatever is on the screen; what is not named is asked about. */
export async function sortForBurning(
  chosen: ReadonlySet<string>,
  items: readonly AssetItem[],
  pieces: readonly Piece[],
  ask: (outpoints: readonly string[]) => Promise<ReadonlyMap<string, CoinVerdict>> = coinVerdicts,
): Promise<Sorted> {
  const numbers = new Set(items.filter((item) => chosen.has(item.key) && isProtected(item)).map(({ key }) => key))
  const nameless = pieces
    .filter((piece) => chosen.has(piece.outpoint) && !numbers.has(piece.outpoint) && isUnnamed(piece))
    .map(({ outpoint }) => outpoint)
  const verdicts = nameless.length > 0 ? await ask(nameless) : new Map<string, CoinVerdict>()
  const unsure = new Set<string>()
  for (const outpoint of nameless) {
    const verdict = verdicts.get(outpointKey(outpoint))?.verdict
    if (verdict === 'real') numbers.add(outpoint)
    if (verdict === undefined) unsure.add(outpoint)
  }
  return {
    burn: [...chosen].filter((outpoint) => !numbers.has(outpoint) && !unsure.has(outpoint)),
    numbers: numbers.size,
    unsure: unsure.size,
  }
}

const keptText = ({ numbers, unsure }: Sorted): string =>
  (numbers > 0 ? ` Kept ${numbers} real user ${numbers === 1 ? 'number' : 'numbers'}.` : '') +
  (unsure > 0 ? ` Kept ${unsure} that nobody could identify just now; try again later.` : '')

/** What is said when nothing may burn; nothing when nothing was chosen. */
export function nothingBurned({ numbers, unsure }: Sorted): string | null {
  if (unsure > 0) return `Nothing burned.${keptText({ burn: [], numbers, unsure })}`
  return numbers > 0 ? 'Nothing burned: a real user number is never burned.' : null
}

export const burnedText = ({ burned, gained, refused }: BurnResult, sorted: Sorted): string =>
  `Burned ${burned} and reclaimed ${groupDigits(gained)} satoshis.` +
  (refused.length > 0 ? ` ${refused.length} were Sigils, tokens or new land cards and could not be burned.` : '') +
  keptText(sorted)
