// Fair whole numbers from streams of random words. Whoever plays hands the stream in.
import { fromHex, toHex } from '#common/bytes.ts'
import { hmac256, sha256 } from '#common/hashes.ts'
import { hash128, sfc32 } from '#common/seeded.ts'

/** Gives a whole number from 0 to n - 1, each equally likely. */
export type Below = (n: number) => number

const WORDS = 2 ** 32

/** Draws from unsigned 32-bit words; those of the last, unfinished round are thrown away, else low numbers came more often. */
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

/** Randomly ordered in place: from the last place down, each swaps with one of those up to it. */
export function shuffle<Item>(list: Item[], below: Below): Item[] {
  for (let i = list.length - 1; i > 0; i--) {
    const j = below(i + 1)
    ;[list[i], list[j]] = [list[j] as Item, list[i] as Item]
  }
  return list
}

/** The draws that follow from a seed of 32 bytes, written as hex: whoever has it deals the same cards. */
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

/** What is told of a seed before the deal, so that nobody can change it after. */
export const seedCommit = (seed: string): string => toHex(sha256(fromHex(seed)))

interface BlockDraws {
  readonly below: Below
  /** A fraction from 0 up to 1. */
  readonly unit: () => number
}

/** The draws that a block decides: the same for everybody who knows its hash. Each use has a label of its own. */
export function blockHashDraws(hash: string, label: string): BlockDraws {
  const word = sfc32(hash128(`${hash}:${label}`, true))
  // The first words still show how the text's hash was put together.
  for (let i = 0; i < 15; i++) word()
  return { below: belowFrom(word), unit: () => word() / WORDS }
}
