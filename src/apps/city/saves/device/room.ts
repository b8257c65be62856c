// Makes room on a full device. Drops the cities that were played longest ago, but only those that are wholly on chain.
import { announce } from '#common/events.ts'
import { parseJson } from '#common/json.ts'
import { allStored, readStored, writeStored } from '#common/storage/storage.ts'
import {
  asCopy,
  type CitySummary,
  type DeviceCityCopy,
  isRecord,
  isWhollyOnChain,
  keyOfCopy,
  keyOfOldCopy,
  keyOfSummary,
  OLD_KEY,
  summaryOf,
} from './copy.ts'
import { dropStoredCity, openCityDatabase } from './database.ts'

/** The newest copy of each city that is not safely stored yet, by parcel. */
export const inFlight = new Map<string, DeviceCityCopy>()

export const MOST_TRIES = 8

type Place = 'db' | 'local'

const SUMMARY_KEY = keyOfSummary('')

/**
 * Reads which city an entry in local storage is about; null if it is about none. With the place "local", the city must
 * be kept in local storage. With "db", copies that older versions of the app made don't count.
 */
function cityAt(key: string, text: string, place: Place): { parcel: string; summary: Partial<CitySummary> } | null {
  const stored = parseJson(text)
  if (key.startsWith(SUMMARY_KEY)) {
    const parcel = key.slice(SUMMARY_KEY.length)
    const isThere = place === 'db' || readStored(keyOfCopy(parcel)) !== null
    return isRecord(stored) && isThere ? { parcel, summary: stored } : null
  }
  const [, parcel] = OLD_KEY.exec(key) ?? []
  const copy = parcel && place === 'local' ? asCopy(stored) : null
  return parcel && copy ? { parcel, summary: summaryOf(copy) } : null
}

/** The city to drop so that `parcel` has room, or null if none may be dropped. */
export function pickEvictionCity(parcel: string, place: Place): string | null {
  const summaries = Object.entries(allStored((key) => key.startsWith(SUMMARY_KEY)))
  const old = Object.entries(allStored((key) => OLD_KEY.test(key)))
  const cities = [...summaries, ...old]
    .flatMap(([key, text]) => cityAt(key, text, place) ?? [])
    .filter((city) => city.parcel !== parcel && !inFlight.has(city.parcel) && isWhollyOnChain(city.summary))
    .map((city) => ({ parcel: city.parcel, at: Number(city.summary.at) || 0 }))
  return cities.sort((one, other) => one.at - other.at)[0]?.parcel ?? null
}

function dropLocal(parcel: string): void {
  for (const key of [keyOfCopy(parcel), keyOfOldCopy(parcel), keyOfSummary(parcel)]) writeStored(key, null)
}

export async function evictDeviceCity(parcel: string): Promise<void> {
  const database = await openCityDatabase()
  if (database) await dropStoredCity(database, parcel)
  dropLocal(parcel)
  inFlight.delete(parcel)
  announce('vivevizu:kept')
}

/**
 * Stores a text about the city. If there is no room, drops other cities that are wholly on chain. Returns whether it
 * worked.
 */
export function storeWithRoom(parcel: string, key: string, text: string): boolean {
  for (let tries = 0; tries < MOST_TRIES; tries++) {
    if (writeStored(key, text)) return true
    const other = pickEvictionCity(parcel, 'local')
    if (other === null) return false
    dropLocal(other)
  }
  return false
}
