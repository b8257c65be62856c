// Puts a pin on the network's map while a wallet is open, but not while the phone uses Tor. The pin shows roughly where
// the user is, but not who they are.

import { every, now } from '#common/clock.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import { readerFetch } from '#reader/reader.ts'
import { mapDayWord } from './map-word.ts'

/** How exact the pin is: it shows the user's state, only their country, or nothing. */
type MapPinLevel = 'state' | 'country' | 'off'

const KEY = 'quenrix.mapPlace'
const MAP_PIN_MS = 600_000
const LEAST_BETWEEN_MS = MAP_PIN_MS - 30_000

let lastSent = 0
let lastAsked = 0
/** The user chose "off", but the network has not heard it yet, so the pin may still be on the map. */
let isOffUnheard = false

export function mapPinLevel(): MapPinLevel {
  const stored = readStored(KEY)
  return stored === 'country' || stored === 'off' ? stored : 'state'
}

/**
 * Saves the user's choice, and sends it to the network at once. "off" removes the pin, and is the only choice that is
 * sent while the phone uses Tor.
 */
export function setMapPinLevel(level: MapPinLevel): void {
  writeStored(KEY, level)
  void sendMapPin(level, true)
}

/**
 * Sends the pin now, and then every ten minutes, unless the user has turned it off or the phone uses Tor. Returns a
 * function that stops this.
 */
export function startMapPin(): () => void {
  const level = mapPinLevel()
  void sendMapPin(level, level !== 'off')
  return every(MAP_PIN_MS, () => void sendMapPin(mapPinLevel(), false))
}

async function sendMapPin(level: MapPinLevel, force: boolean): Promise<void> {
  if (!force && (level === 'off' ? !isOffUnheard : now() - lastSent < LEAST_BETWEEN_MS)) return
  lastAsked += 1
  const asked = lastAsked
  if (level !== 'off' && (await isTorOn())) return
  // The user has made another choice in the meantime. Don't send the old one.
  if (asked !== lastAsked) return
  lastSent = now()
  const body = JSON.stringify({ id: mapDayWord(), level })
  // If this request fails, another one follows within 20 minutes.
  const isHeard = await readerFetch('/api/network/here', {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body,
  }).then(
    ({ ok }) => ok,
    () => false,
  )
  if (asked === lastAsked) isOffUnheard = level === 'off' && !isHeard
}

async function isTorOn(): Promise<boolean> {
  try {
    return (await window.quenrix.update.torState()).on === true
  } catch {
    return false
  }
}
