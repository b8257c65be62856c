// Stores where the icons are on the wide desktop.
import { pick } from '#common/json.ts'
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

export interface Place {
  x: number
  y: number
}

export type Places = Readonly<Record<string, Place>>

const PLACES_KEY = 'quenrix.desktop'
/** Where the device notes which icons were placed by the desktop, and not by the user. */
const AUTO_KEY = 'quenrix.desktop.auto'
/** Where the device notes that the desktop has placed icons before. */
const PINNED_KEY = 'quenrix.desktop.pinned.v1'

export function readPlaces(): Places {
  const stored = readStoredJson(PLACES_KEY)
  if (typeof stored !== 'object' || stored === null || Array.isArray(stored)) return {}
  return Object.fromEntries(
    Object.entries(stored).flatMap(([id, place]: [string, unknown]) => {
      const x = pick(place, 'x')
      const y = pick(place, 'y')
      return Number.isFinite(x) && Number.isFinite(y) ? [[id, { x: Number(x), y: Number(y) }]] : []
    }),
  )
}

/** Stores the places; null forgets all of them. */
export const writePlaces = (places: Places | null): boolean =>
  places ? writeStoredJson(PLACES_KEY, places) : writeStored(PLACES_KEY, null)

export function readAutoPlaced(): ReadonlySet<string> {
  const stored = readStoredJson(AUTO_KEY)
  return new Set(Array.isArray(stored) ? stored.filter((id) => typeof id === 'string') : [])
}

export const writeAutoPlaced = (ids: ReadonlySet<string>): boolean => writeStoredJson(AUTO_KEY, [...ids])

export const wasPlacedBefore = (): boolean => readStored(PINNED_KEY) === '1'
export const setPlacedBefore = (): boolean => writeStored(PINNED_KEY, '1')
