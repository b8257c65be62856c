// One way to write where a piece lies: "<txid>_<output>" in lower case, however it came.
import type { Piece } from '#common/types/wallet.ts'

export const outpointKey = (outpoint: string | null | undefined): string =>
  (outpoint ?? '').toLowerCase().replace('.', '_')

/** Its file and its labels are known by where it was first inscribed. */
export const pieceOriginKey = ({ origin, outpoint }: Pick<Piece, 'origin' | 'outpoint'>): string =>
  outpointKey(origin || outpoint)
