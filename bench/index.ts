// npm run bench: how fast the parts are, against what one would use instead. `npm run bench phrase` runs those whose name
// has that word. Both sides must give the same answer; the exit code says whether every part is as fast as it must be.
import { deepStrictEqual } from 'node:assert'
import { keysAndSignatures } from './curve.ts'
import { walkingAPhrase } from './discovery.ts'
import { signing250Coins } from './payments.ts'
import { reading10000Records } from './records.ts'

interface Comparison {
  name: string
  /** So many times as fast as theirs. */
  atLeast: number
  /** The longest time, in ms, for which ours may keep the page from drawing. */
  pageHeldAtMost?: number
  ours(): Promise<unknown>
  theirs(): Promise<unknown>
}

const comparisons: Comparison[] = [...keysAndSignatures, walkingAPhrase, signing250Coins, reading10000Records]

const ENOUGH_MS = 4_000
const ROUNDS = { least: 2, most: 10 }

async function timed(work: () => Promise<unknown>): Promise<{ answer: unknown; ms: number }> {
  const began = performance.now()
  const answer = await work()
  return { answer, ms: performance.now() - began }
}

/** The longest time for which the work let nothing else run. */
async function longestHold(work: () => Promise<unknown>): Promise<number> {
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

/** The best times of both sides, which take turns, so that a busy machine slows both. */
async function compare({ ours, theirs }: Comparison): Promise<{ mine: number; other: number }> {
  const began = performance.now()
  let [mine, other] = [Number.POSITIVE_INFINITY, Number.POSITIVE_INFINITY]
  for (let round = 0; round < ROUNDS.most; round++) {
    if (round >= ROUNDS.least && performance.now() - began > ENOUGH_MS) break
    const [first, second] = [await timed(ours), await timed(theirs)]
    deepStrictEqual(first.answer, second.answer)
    mine = Math.min(mine, first.ms)
    other = Math.min(other, second.ms)
  }
  return { mine, other }
}

const wanted = process.argv.slice(2).join(' ')
for (const comparison of comparisons.filter(({ name }) => name.includes(wanted))) {
  const { name, atLeast, pageHeldAtMost, ours } = comparison
  const { mine, other } = await compare(comparison)
  const held = pageHeldAtMost === undefined ? 0 : await longestHold(ours)
  const passed = other / mine >= atLeast && held <= (pageHeldAtMost ?? 0)
  if (!passed) process.exitCode = 1
  const figures = [
    `${(other / mine).toFixed(1)} times as fast (at least ${atLeast})`,
    `${mine.toFixed(1)} ms against ${other.toFixed(1)}`,
    ...(pageHeldAtMost === undefined ? [] : [`holds the page ${held.toFixed(0)} ms (at most ${pageHeldAtMost})`]),
  ]
  console.log(`${passed ? 'ok  ' : 'SLOW'} ${name}: ${figures.join(', ')}`)
}
