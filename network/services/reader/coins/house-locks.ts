// The house's keys for what coins are traded with: the pot of the launches, and each coin's pool.
import type { Transaction } from '@bsv/sdk'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '#chain/scripts/sign-input.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { type Bytes, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { hash160, sha256 } from '#common/hashes.ts'
import { HOUSE_KEY } from '../house.ts'

/** Public, like all keys here. */
const keyFor = (use: string): Bytes => sha256(joinBytes(HOUSE_KEY, utf8(use)))

/** The public keys, hex, of the seats #0, #1 and #2. */
export const SEAT_KEYS: readonly string[] = [0, 1, 2].map((seat) => toHex(publicKeyOf(keyFor(`seat ${seat}`))))
/** The seats that earn a part of every pool. */
export const FOUNDERS = SEAT_KEYS.slice(1)

const TWO = OP.ONE + 1

/** The pot's lock, as hex. Any two of the three seats open it. */
export const POT = toHex(
  writeScript(TWO, ...[0, 1, 2].map((seat) => publicKeyOf(keyFor(`seat ${seat}`))), TWO + 1, OP.CHECKMULTISIG),
)

/** Opens an output in the pot, with the keys of #0 and #1. */
export function unlockPot(transaction: Transaction, index: number, spent: { satoshis: number; subscript: Uint8Array }) {
  const preimage = inputPreimage(transaction, index, spent, SCOPE.ALL)
  return unlockingScript(OP.FALSE, ...[0, 1].map((seat) => signPreimage(keyFor(`seat ${seat}`), preimage, SCOPE.ALL)))
}

/** Guards the coins that people sell back to a pot. */
export const DESK_KEY = keyFor('desk of the pots')

export const poolKey = (token: string): Bytes => keyFor(`pool of ${token}`)

/** Hex. */
export const poolLock = (token: string): string => toHex(p2pkhOfHash(hash160(publicKeyOf(poolKey(token)))))

/** The public key, hex, that stands for the house in a pool's first record. */
export const housePub = (): string => toHex(publicKeyOf(HOUSE_KEY))
