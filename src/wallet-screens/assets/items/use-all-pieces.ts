// Reads the rest of large collections: the wallet hands its screens only the first two thousand pieces of each.
import { startTransition, useEffect, useMemo, useState } from 'react'
import type { Piece, WalletState } from '#common/types/wallet.ts'

const PAGE = 5_000

type Left = WalletState['ordinalsMore']

async function readLeft(left: NonNullable<Left>): Promise<Piece[]> {
  const found: Piece[] = []
  for (const [collection, count] of Object.entries(left)) {
    for (let at = 0; at < count; at += PAGE)
      found.push(...(await window.quenrix.wallet.ordinalsPage(collection, at, PAGE)))
  }
  return found
}

// The pieces that a list leaves out, of all wallets. They are kept, since the home and the full view show the same
// list.
const rests = new WeakMap<readonly Piece[], readonly Piece[]>()

/** Returns `pieces` and, a moment later, those that the wallet left out as well. `left` counts them; `sourceIds` are the shown wallets. */
export function useAllPieces(pieces: readonly Piece[], left: Left, sourceIds: readonly string[]): readonly Piece[] {
  const [, setRead] = useState<readonly Piece[] | null>(null)
  useEffect(() => {
    if (!left || rests.has(pieces)) return
    let isWanted = true
    readLeft(left).then(
      (rest) => {
        if (!isWanted) return
        rests.set(pieces, rest)
        startTransition(() => setRead(pieces))
      },
      // The wallet was locked in the meantime, and shows nothing any more.
      () => {},
    )
    return () => {
      isWanted = false
    }
  }, [pieces, left])
  const rest = left && rests.get(pieces)
  const shown = sourceIds.join()
  return useMemo(() => {
    const ids = new Set(shown.split(','))
    return rest ? [...pieces, ...rest.filter(({ sourceId }) => ids.has(sourceId))] : pieces
  }, [pieces, rest, shown])
}
