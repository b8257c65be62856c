// Loads everything on the network in a single request.
import { deadline } from '#common/clock.ts'
import { jsonOf } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerBase } from '../reader.ts'

/**
 * The answer consists of lists. The values at the same index of each list belong to one circle. The first circle
 * contains all others, and each circle comes after the one around it.
 */
export interface WholeMap {
  readonly count: number
  readonly id: readonly string[]
  readonly label: readonly string[]
  readonly parent: readonly number[]
  readonly n: readonly number[]
  readonly hue: readonly number[]
  readonly at: readonly (string | null)[]
  readonly tx: readonly (string | null)[]
}

const LIMIT_MS = 60_000
const LISTS = ['id', 'label', 'parent', 'n', 'hue', 'at', 'tx'] as const

export async function loadWhole(): Promise<WholeMap> {
  const answer = await request(`${readerBase()}/api/sumaris/whole`, { signal: deadline(LIMIT_MS) })
  const body: unknown = await jsonOf(answer)
  if (!answer.ok || !isWhole(body)) throw new Error('The answer is no map.')
  return body
}

function isWhole(body: unknown): body is WholeMap {
  if (typeof body !== 'object' || body === null) return false
  const { count, parent } = body as WholeMap
  return (
    Number.isInteger(count) &&
    count > 0 &&
    LISTS.every((name) => Array.isArray((body as WholeMap)[name])) &&
    // A circle that comes before the one around it would be missing on the map.
    parent.slice(1, count).every((at, i) => Number.isInteger(at) && at >= 0 && at <= i)
  )
}
