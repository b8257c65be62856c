// Writes the place of a piece in one way only: "<txid>_<output>" in lower case.
import type { Piece } from '#common/types/wallet.ts'

export const outpointKey = (outpoint: string | null | undefined): string =>
  (outpoint ?? '').toLowerCase().replace('.', '_')

/** Returns the outpoint at which a piece was first inscribed. Its file and labels are found with it. */
export const pieceOriginKey = ({ origin, outpoint }: Pick<Piece, 'origin' | 'outpoint'>): string =>
  outpointKey(origin || outpoint)
