// A city as this device keeps it between saves on chain.
import { readStoredJson } from '#common/storage/storage.ts'
import type { LoggedAction } from '../../sim/actions/action.ts'
import type { Era } from '../../sim/rules/calendar.ts'
import type { Unanswered } from '../chain/save-record.ts'

export type CitySpeed = 'pause' | 'slow' | 'normal' | 'fast'

/** The newest save that is known to be on chain. */
export interface ChainBase {
  txid: string
  /** The tick that the save ends at. */
  to: number
  /** When the save was written, in Unix milliseconds. */
  at: number
}

interface Glance {
  name: string
  pop: number
  year: number
  month: number
  era: Era
  funds: number
}

export interface DeviceCityCopy {
  v: 1
  rules: string
  /** The city as `encodeSnapshot` writes it. */
  snap: string
  /** What was done since the last save on chain. */
  log: readonly LoggedAction[]
  /** The txids of the saves on chain that this copy takes into account, even if they did not check out. */
  seen: readonly string[]
  base: ChainBase | null
  /** A save that was being sent, or that got no answer. It may be on chain. */
  sending?: Unanswered | null
  speed: CitySpeed
  at: number
  sum: Glance
}

export interface CitySummary extends Glance {
  at: number
  onChain: boolean
  /** How many actions are not on chain. */
  unsaved: number
  /** Whether the city's clock has moved on since the last save on chain. */
  ranOn: boolean
}

export const keyOfCopy = (parcel: string): string => `vivevizu.city.${parcel}`
export const keyOfSummary = (parcel: string): string => `vivevizu.sum.${parcel}`
/** Where older versions of the app kept a copy, as plain text. */
export const keyOfOldCopy = (parcel: string): string => `vivevizu.${parcel}`

export const OLD_KEY = /^vivevizu\.(\d{1,7}\.\d{1,6})$/

export const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null

const isCopy = (value: unknown): value is DeviceCityCopy =>
  isRecord(value) && value.v === 1 && typeof value.snap === 'string' && Array.isArray(value.log)

/** Reads a stored copy, and fills in what older ones lack. Returns null if the value is not a copy. */
export function asCopy(value: unknown): DeviceCityCopy | null {
  if (!isCopy(value)) return null
  const { seen, base, at } = value
  return { ...value, seen: Array.isArray(seen) ? seen : [], base: base ?? null, at: typeof at === 'number' ? at : 0 }
}

export const oldCopyOf = (parcel: string): DeviceCityCopy | null => asCopy(readStoredJson(keyOfOldCopy(parcel)))

/** The tick is near the beginning of a snapshot, so there is no need to read all of it. */
const tickIn = (snap: string): number => Number(/"tick":(\d+)/.exec(snap)?.[1])

export const summaryOf = ({ sum, at, base, log, snap }: DeviceCityCopy): CitySummary => ({
  ...sum,
  at,
  onChain: base !== null,
  unsaved: log.length,
  ranOn: tickIn(snap) !== (base?.to ?? 0),
})

export const isWhollyOnChain = ({ onChain, unsaved, ranOn }: Partial<CitySummary>): boolean =>
  onChain === true && unsaved === 0 && ranOn === false

/** What a list of cities shows about a city, without opening it; null if this device knows nothing of the city. */
export function readCitySummary(parcel: string): CitySummary | null {
  const stored = readStoredJson(keyOfSummary(parcel))
  // This device wrote the summary, so its other fields are fine.
  if (isRecord(stored) && typeof stored.name === 'string') return stored as unknown as CitySummary
  const old = oldCopyOf(parcel)
  return old && summaryOf(old)
}
