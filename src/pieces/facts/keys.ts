// Writes the place of a piece in one way only: "<txid>_<output>" in lower case.
import type { Piece } from '#common/types/wallet.ts'

export const outpointKey = (outpoint: string | null | undefined): string =>
  (outpoint ?? '').toLowerCase().replace('.', '_')

/**
 * Returns the key of a piece's file and labels: the outpoint at which the piece was first inscribed or, if that is
 * unknown, where it is now.
 */
export const pieceOriginKey = ({ origin, outpoint }: Pick<Piece, 'origin' | 'outpoint'>): string =>
  outpointKey(origin || outpoint)
