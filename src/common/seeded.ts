// Hashes and random numbers that follow from a text, the same on every device: faces, districts, stones, drawn cards.
// A hash depends on what it is fed, so each name says that: two forms differ as soon as a text holds an "é".

const BASIS = 2166136261
const PRIME = 16777619

/** FNV-1a, 32 bits, over whole numbers as they are. */
function fnv1a(values: Iterable<number>, start = BASIS): number {
  let hash = start
  for (const value of values) hash = Math.imul(hash ^ value, PRIME)
  return hash >>> 0
}

function* utf16Units(text: string): Iterable<number> {
  for (let at = 0; at < text.length; at++) yield text.charCodeAt(at)
}

function* codePoints(text: string): Iterable<number> {
  for (const character of text) yield character.codePointAt(0) ?? 0
}

const encoder = new TextEncoder()

/** Over the text's UTF-16 units, each taken whole. `start` is for the few who begin elsewhere. */
export const hashUtf16 = (text: string, start?: number): number => fnv1a(utf16Units(text), start)
export const hashUtf8 = (text: string): number => fnv1a(encoder.encode(text))
export const hashCodePoints = (text: string): number => fnv1a(codePoints(text))

/** The last mixing of MurmurHash3: neighbouring hashes end far apart. */
export function mixed(hash: number): number {
  let h = hash
  h = Math.imul(h ^ (h >>> 16), 2246822507)
  h = Math.imul(h ^ (h >>> 13), 3266489909)
  return (h ^ (h >>> 16)) >>> 0
}

/** A steady number from 0 up to 1 for a label under a seed: "abc" and "u" give 0.8256… */
export const unitOf = (seed: string, label: string): number => mixed(hashUtf16(`${seed}/${label}`)) / 2 ** 32

/** Gives the next number from 0 up to 1 at each call. */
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

export function xorshift32(seed: number): Draw {
  let state = seed >>> 0 || 1
  return () => {
    state ^= state << 13
    state ^= state >>> 17
    state ^= state << 5
    return (state >>> 0) / 2 ** 32
  }
}
