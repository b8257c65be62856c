import { useEffect, useState } from 'react'
import type { Piece } from '#common/types/wallet.ts'
import { fetchPieceMeta, originsNeedingMeta } from './meta.ts'

/** Asks for the labels that these pieces lack, and draws the screen again whenever more are known: then `pieceMap` has them. */
export function usePieceMeta(pieces: readonly Piece[]): void {
  const [, setNews] = useState(0)
  useEffect(() => {
    let isWanted = true
    fetchPieceMeta(originsNeedingMeta(pieces), () => isWanted && setNews((last) => last + 1))
    return () => {
      isWanted = false
    }
  }, [pieces])
}
