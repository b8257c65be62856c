// How a game against the clock begins.

/** READY, then GO! from half a second before the start to half a second after; `time` is below 0 before it. */
export function startWord(time: number): 'READY' | 'GO!' | undefined {
  if (time < -500) return 'READY'
  return time < 500 ? 'GO!' : undefined
}
