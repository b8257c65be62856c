// A week in a city of 300 buildings, compared with a plain hash of 100,000 bytes. These are the built rules, as the
// page runs them.
import { runInThisContext } from 'node:vm'
import { builtAlone } from '../../scripts/script-text.ts'
import { type Figure, timed } from '../measure.ts'
import type { cityOf300, weeksLater } from './city-weeks.ts'

const WEEKS = 96
const ROUNDS = 20
const bytes = Uint8Array.from({ length: 100_000 }, (_, at) => at * 7)

function plainHash(): number {
  let hash = 2166136261
  for (let at = 0; at < bytes.length; at++) hash = Math.imul(hash ^ (bytes[at] ?? 0), 16777619)
  return hash >>> 0
}

async function measure(): Promise<Figure[]> {
  const script = await builtAlone('bench/worlds/city-weeks.ts')
  const rules: { cityOf300: typeof cityOf300; weeksLater: typeof weeksLater } = runInThisContext(
    `${script}; plainScript`,
  )
  const cities = rules.cityOf300()
  let living = Number.POSITIVE_INFINITY
  let hashing = Number.POSITIVE_INFINITY
  // They take turns, so that a busy machine slows both.
  for (let round = 0; round < ROUNDS; round++) {
    const city = cities()
    living = Math.min(living, await timed(() => rules.weeksLater(city, WEEKS)))
    hashing = Math.min(hashing, await timed(() => Array.from({ length: WEEKS }, plainHash)))
  }
  const value = living / hashing
  return [{ what: 'a week of 300 buildings, against hashing 100,000 bytes', value, atMost: 2 }]
}

export const aCityGrows = { name: 'a city grows', measure }
