// The pin that an open wallet has on the network map. It says where, never who.

import { every, now } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { readerFetch } from '#reader/reader.ts'
import { mapDayWord } from './map-word.ts'

/** At the user's state, at the country only, or no pin. */
type MapPinLevel = 'state' | 'country' | 'off'

const KEY = 'quenrix.mapPlace'
const MAP_PIN_MS = 600_000
const LEAST_BETWEEN_MS = MAP_PIN_MS - 30_000

let lastSent = 0
let lastAsked = 0

export function mapPinLevel(): MapPinLevel {
  const stored = readStored(KEY)
  return stored === 'country' || stored === 'off' ? stored : 'state'
}

/** Keeps the choice and tells the network at once; "off" takes the pin away. */
export function setMapPinLevel(level: MapPinLevel): void {
  writeStored(KEY, level)
  void sendMapPin(level, true)
}

/**
 * Sends the pin now and then every ten minutes, unless the user wants none. Ends when the returned function is called.
 */
export function startMapPin(): () => void {
  const level = mapPinLevel()
  void sendMapPin(level, level !== 'off')
  return every(MAP_PIN_MS, () => void sendMapPin(mapPinLevel(), false))
}

async function sendMapPin(level: MapPinLevel, force: boolean): Promise<void> {
  if (!force && (level === 'off' || now() - lastSent < LEAST_BETWEEN_MS)) return
  lastAsked += 1
  const asked = lastAsked
  if (level !== 'off' && (await isTorOn())) return
  // A user who has chosen "off" in the meantime must not get a pin after all.
  if (asked !== lastAsked) return
  lastSent = now()
  const body = JSON.stringify({ id: mapDayWord(), level })
  // If this gets lost, the pin is sent again in ten minutes.
  await readerFetch('/api/network/here', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  }).catch(() => {})
}

async function isTorOn(): Promise<boolean> {
  try {
    return (await window.quenrix.update.torState()).on === true
  } catch {
    return false
  }
}
