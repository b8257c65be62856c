// Makes all random numbers of the rules: the same text gives the same numbers in the same order on every device.
import { hash128, sfc32 } from '#common/seeded.ts'

/** Returns the next unsigned 32-bit number on each call. The order of the calls is part of the rules. */
export type Generator = () => number

export function seededRandom(text: string): Generator {
  const [a, b, c, d] = hash128(text)
  return sfc32([a, b, c, d + 1])
}
