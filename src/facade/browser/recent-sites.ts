import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const KEY = 'quenrix.recentApps'
const KEPT = 8
/** Longer addresses are not stored: the notes of payments need the room. */
const ADDRESS_MAX = 2_000

/** Web pages that were opened, newest first. */
function recentSites(): string[] {
  const stored = readStoredJson(KEY)
  return Array.isArray(stored) ? stored.filter((site) => typeof site === 'string').slice(0, KEPT) : []
}

export function noteSite(address: string): void {
  if (address.length > ADDRESS_MAX) return
  writeStoredJson(KEY, [address, ...recentSites().filter((site) => site !== address)].slice(0, KEPT))
}
