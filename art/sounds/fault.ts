import { loudness } from './loudness.ts'
import { gainOf, type Pair, peakOf } from './synth.ts'

/** What a listener would complain about in a finished sound, or null. */
export function faultOf(sides: Pair): string | null {
  const peak = Math.max(...sides.map(peakOf))
  // Encoding adds up to a decibel to the peaks.
  if (!(peak <= gainOf(-1))) return 'clips'
  if (loudness(sides).loudest < -40) return 'is silent'
  if (sides.some((side) => Math.abs(side[0] ?? 0) + Math.abs(side.at(-1) ?? 0) > 0.001))
    return 'clicks where it begins or ends'
  return null
}
