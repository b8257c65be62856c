// Proves where in a room a prize is hidden, without telling the spot. People who learn the spot and the salt later can
// check the proof.
import { toHex, utf8 } from '#common/bytes.ts'
import { sha256 } from '#common/hashes.ts'

const TAG = 'quenrix-hunt-1'

interface PrizePlace {
  /** The prize's id. */
  id: string
  /** The room's name. */
  place: string
  x: number
  y: number
  z: number
  salt: string
}

/** 64 hexadecimal digits. */
export const placeProof = ({ id, place, x, y, z, salt }: PrizePlace): string =>
  toHex(sha256(utf8([TAG, id, place, ...[x, y, z].map((at) => at.toFixed(2)), salt].join('|'))))
