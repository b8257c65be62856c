// How long work takes, and how long it keeps the page from drawing.

/** Something measured, and what it may be at most. */
export interface Figure {
  what: string
  value: number
  atMost: number
  unit?: string
}

/** Milliseconds that the work takes. */
export async function timed(work: () => unknown): Promise<number> {
  const began = performance.now()
  await work()
  return performance.now() - began
}

/** The longest time for which the work let nothing else run. */
export async function longestHold(work: () => unknown): Promise<number> {
  let longest = 0
  let last = performance.now()
  let watching = true
  const look = () => {
    const time = performance.now()
    longest = Math.max(longest, time - last)
    last = time
    if (watching) setImmediate(look)
  }
  setImmediate(look)
  await work()
  watching = false
  look()
  return longest
}

export const ROUNDS = 5

/** The smallest figure of several rounds: a busy machine makes a figure larger, never smaller. */
export async function calmest(measure: () => Promise<number>): Promise<number> {
  let least = Number.POSITIVE_INFINITY
  for (let round = 0; round < ROUNDS; round++) least = Math.min(least, await measure())
  return least
}

/**
 * Measures many things in a row, several times, and returns the smallest figure for each: in every round, something
 * interrupts one of them.
 */
export async function calmestOfEach(measure: () => Promise<readonly number[]>): Promise<number[]> {
  let least: number[] = []
  for (let round = 0; round < ROUNDS; round++)
    least = (await measure()).map((value, at) => Math.min(value, least[at] ?? value))
  return least
}
