// How a game against the clock begins.

/** READY until half a second before the start, then GO! until half a second after it. `time` is 0 at the start. */
export function startWord(time: number): 'READY' | 'GO!' | undefined {
  if (time < -500) return 'READY'
  return time < 500 ? 'GO!' : undefined
}
