// Fair whole numbers, drawn from random words, from a seed, or from a block's hash.
import { fromHex, toHex } from '#common/bytes.ts'
import { hmac256, sha256 } from '#common/hashes.ts'
import { hash128, sfc32 } from '#common/seeded.ts'

/** Returns a whole number from 0 to n - 1, each equally likely. */
export type Below = (n: number) => number

const WORDS = 2 ** 32

/**
 * Makes fair draws from random 32-bit words. The highest words are thrown away, because they would make low numbers a
 * little more likely.
 */
export function belowFrom(word: () => number): Below {
  return (n) => {
    if (!Number.isInteger(n) || n < 1) throw new RangeError('below wants a whole number of 1 or more')
    if (n === 1) return 0
    const limit = Math.floor(WORDS / n) * n
    let drawn = word()
    while (drawn >= limit) drawn = word()
    return drawn % n
  }
}

/** Shuffles a list in place. The network shuffles the shared table's cards in the same steps, so don't change them. */
export function shuffle<Item>(list: Item[], below: Below): Item[] {
  for (let i = list.length - 1; i > 0; i--) {
    const j = below(i + 1)
    ;[list[i], list[j]] = [list[j] as Item, list[i] as Item]
  }
  return list
}

/** Returns draws that depend only on a seed of 32 bytes in hex. Everybody who has the seed deals the same cards. */
export function seededBelow(seed: string): Below {
  const key = fromHex(seed)
  const message = new DataView(new ArrayBuffer(4))
  let digest = new DataView(new ArrayBuffer(0))
  let at = 0
  let count = 0
  return belowFrom(() => {
    if (at + 4 > digest.byteLength) {
      message.setUint32(0, count++)
      digest = new DataView(hmac256(key, new Uint8Array(message.buffer)).buffer)
      at = 0
    }
    at += 4
    return digest.getUint32(at - 4)
  })
}

/** The hash of a seed. It is published before the deal, so that nobody can change the seed afterwards. */
export const seedCommit = (seed: string): string => toHex(sha256(fromHex(seed)))

interface BlockDraws {
  readonly below: Below
  /** A fraction from 0 to just below 1. */
  readonly unit: () => number
}

/** Returns draws that follow from a block's hash, so they are the same for everybody. Each use needs its own label. */
export function blockHashDraws(hash: string, label: string): BlockDraws {
  const word = sfc32(hash128(`${hash}:${label}`, true))
  // Skip the first words, because they are not random enough yet.
  for (let i = 0; i < 15; i++) word()
  return { below: belowFrom(word), unit: () => word() / WORDS }
}
