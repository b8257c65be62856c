// Loads where wallets are open, nodes run and machines mine. The reader only tells the state or country.
import { deadline } from '#common/clock.ts'
import { jsonOf } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readerBase } from '../reader.ts'

export interface Place {
  readonly name: string
  /** Degrees east and north. */
  readonly lon: number
  readonly lat: number
  /** How many wallets, nodes and machines are at this place. */
  readonly wallets: number
  readonly nodes: number
  readonly machines: number
}

export const KINDS = ['wallets', 'nodes', 'machines'] as const
export type Kind = (typeof KINDS)[number]

/** Singular and plural. */
export const KIND_WORDS: Readonly<Record<Kind, readonly [string, string]>> = {
  wallets: ['open wallet', 'open wallets'],
  nodes: ['node', 'nodes'],
  machines: ['mining machine', 'mining machines'],
}

export const allAt = ({ wallets, nodes, machines }: Place): number => wallets + nodes + machines

const LIMIT_MS = 25_000

/** Loads all places. Those with the most wallets, nodes and machines come first. */
export async function loadPlaces(): Promise<Place[]> {
  const answer = await request(`${readerBase()}/api/network/map`, { signal: deadline(LIMIT_MS) })
  const body: unknown = await jsonOf(answer)
  const rows = (body as { places?: unknown } | null)?.places
  if (!answer.ok || !Array.isArray(rows)) throw new Error('The answer holds no places.')
  return rows
    .flatMap(placeIn)
    .filter((place) => allAt(place) > 0)
    .sort((a, b) => allAt(b) - allAt(a))
}

function placeIn(row: unknown): Place[] {
  const { name, lon, lat, ...counts } = (row ?? {}) as Record<string, unknown>
  if (typeof name !== 'string' || typeof lon !== 'number' || typeof lat !== 'number') return []
  const count = (kind: Kind) => Math.max(0, Math.floor(Number(counts[kind]) || 0))
  return [
    {
      name: name.slice(0, 60),
      lon,
      lat,
      wallets: count('wallets'),
      nodes: count('nodes'),
      machines: count('machines'),
    },
  ]
}
