// Reads the pieces that a very large wallet's state leaves out: those after the first two thousand of a collection.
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

// The pieces that are missing in each list. Kept for the home screen and the assets page, which show the same list.
const rests = new WeakMap<readonly Piece[], readonly Piece[]>()

/**
 * Returns `pieces` at first, and a moment later also the missing pieces of the wallets in `sourceIds`. `left` counts
 * the missing pieces of all wallets together.
 */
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
      // The wallet was locked, so there is nothing to show.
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
