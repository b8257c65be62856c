// Writes the place of a piece in one way only: "<txid>_<output>" in lower case.
import type { Piece } from '#common/types/wallet.ts'

export const outpointKey = (outpoint: string | null | undefined): string =>
  (outpoint ?? '').toLowerCase().replace('.', '_')

/** The key of a piece's file and labels: the place where it was first inscribed. */
export const pieceOriginKey = ({ origin, outpoint }: Pick<Piece, 'origin' | 'outpoint'>): string =>
  outpointKey(origin || outpoint)
