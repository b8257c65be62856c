// Hashes and random numbers that are made from a text, and so are the same on every device. Faces, districts, stones
// and drawn cards depend on them. `hashUtf8`, `hashCodePoints` and `hashUtf16` read a text in different units, so "🦊"
// gives a different result in each.

const BASIS = 2166136261
const PRIME = 16777619

/** The FNV-1a hash, 32 bits, of a list of whole numbers. */
function fnv1a(values: Iterable<number>): number {
  let hash = BASIS
  for (const value of values) hash = Math.imul(hash ^ value, PRIME)
  return hash >>> 0
}

const encoder = new TextEncoder()

export const hashUtf8 = (text: string): number => fnv1a(encoder.encode(text))
export const hashCodePoints = (text: string): number => fnv1a(Array.from(text, (one) => one.codePointAt(0) ?? 0))

/** The FNV-1a hash of a text's UTF-16 units. `start` replaces the usual first value. */
export function hashUtf16(text: string, start = BASIS): number {
  // Worlds are drawn with this, many thousand texts at a time, so it allocates nothing.
  let hash = start
  for (let at = 0; at < text.length; at++) hash = Math.imul(hash ^ text.charCodeAt(at), PRIME)
  return hash >>> 0
}

/** The last mixing step of MurmurHash3: neighbouring hashes end up far apart. */
export function mixed(hash: number): number {
  let h = hash
  h = Math.imul(h ^ (h >>> 16), 2246822507)
  h = Math.imul(h ^ (h >>> 13), 3266489909)
  return (h ^ (h >>> 16)) >>> 0
}

/** A number from 0 up to 1 that is always the same for a seed and a label: "abc" and "u" give 0.8256… */
export const hashUnit = (seed: string, label: string): number => mixed(hashUtf16(`${seed}/${label}`)) / 2 ** 32

/** Returns the next number from 0 up to 1 at each call. */
export type Draw = () => number

export function mulberry32(seed: number): Draw {
  let state = seed | 0
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let t = Math.imul(state ^ (state >>> 15), state | 1)
    t ^= t + Math.imul(t ^ (t >>> 7), t | 61)
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32
  }
}

/** `forZero` replaces a seed of 0, which would only ever give 0. */
export function xorshift32(seed: number, forZero = 1): Draw {
  let state = seed >>> 0 || forZero
  return () => {
    state ^= state << 13
    state ^= state >>> 17
    state ^= state << 5
    return (state >>> 0) / 2 ** 32
  }
}

type Words = readonly [number, number, number, number]

/**
 * The cyrb128 hash of a text's UTF-16 units: 128 bits as four unsigned words. Set `folded` for the casino, which uses
 * another version of this hash.
 */
export function hash128(text: string, folded = false): Words {
  let h1 = 1779033703
  let h2 = 3144134277
  let h3 = 1013904242
  let h4 = 2773480762
  for (let at = 0; at < text.length; at++) {
    const unit = text.charCodeAt(at)
    h1 = h2 ^ Math.imul(h1 ^ unit, 597399067)
    h2 = h3 ^ Math.imul(h2 ^ unit, 2869860233)
    h3 = h4 ^ Math.imul(h3 ^ unit, 951274213)
    h4 = h1 ^ Math.imul(h4 ^ unit, 2716044179)
  }
  h1 = Math.imul(h3 ^ (h1 >>> 18), 597399067)
  h2 = Math.imul(h4 ^ (h2 >>> 22), 2869860233)
  h3 = Math.imul(h1 ^ (h3 >>> 17), 951274213)
  h4 = Math.imul(h2 ^ (h4 >>> 19), 2716044179)
  const first = h1 ^ h2 ^ h3 ^ h4
  const into = folded ? first : h1
  return [first >>> 0, (h2 ^ into) >>> 0, (h3 ^ into) >>> 0, (h4 ^ into) >>> 0]
}

/**
 * Returns the next unsigned 32-bit word at each call (sfc32). Some versions add 1 to the fourth word before they use
 * it, not after: to match those, start with that word 1 higher.
 */
export function sfc32(seed: Words): () => number {
  let [a, b, c, d] = seed
  return () => {
    const t = (a + b + d) | 0
    d = (d + 1) | 0
    a = b ^ (b >>> 9)
    b = (c + (c << 3)) | 0
    c = (((c << 21) | (c >>> 11)) + t) | 0
    return t >>> 0
  }
}
