// A browser may take up to a minute to write to disk what a page has stored. If the browser dies before that, the page
// finds only what was written.
import { allStored } from '#common/storage/storage.ts'
import type { Network } from '../../../network/open.ts'
import { PASSWORD, startApp } from '../../../test/killable-app.ts'

type Stored = Record<string, string>

const MINUTE = 60_000

/** Copies of the store from the last minute, one for each request to a service. */
let moments: { at: number; stored: Stored }[] = []

function look(): void {
  const at = Date.now()
  moments = [...moments.filter((moment) => at - moment.at < MINUTE), { at, stored: allStored() }]
}

/**
 * Starts to make the copies for `storedBefore`. Call this again after a change of phones, because the other phone has a
 * store of its own.
 */
export function watchStore(): void {
  moments = []
  look()
}

const { fetch } = globalThis
globalThis.fetch = (...args) => {
  if (moments.length > 0) look()
  return fetch(...args)
}

/**
 * Returns what the browser had written to its disk when it died. `share` says how much of the last minute is lost, from
 * 0 to 1.
 */
export const storedBefore = (share: number): Stored =>
  moments[Math.floor((1 - share) * moments.length)]?.stored ?? allStored()

/** Starts the app again after the browser died, and opens the wallet with only what the browser had written. */
export async function openWithOnly(network: Network, written: Stored): Promise<void> {
  const starting = startApp(network)
  localStorage.clear()
  for (const [key, text] of Object.entries(written)) localStorage.setItem(key, text)
  await starting
  await window.quenrix.vault.unlock(PASSWORD)
}
