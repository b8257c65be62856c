// Remembers the user's answers to the questions about their identity on websites.
import { now } from '#common/clock.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

const DISMISSED_KEY = 'quenrix.whoOnSites.dismissed.v1'
const CHECKED_KEY = 'quenrix.whoOnSites.checked.v1'
const DISMISSED_KEPT = 200
const RECHECK_MS = 7 * 24 * 3_600_000

/**
 * An identity that must not be suggested again: "who:" and the address of a wallet's identity, or "yours:" and the
 * address of a Yours identity that is not a wallet here.
 */
export type Dismissal = `who:${string}` | `yours:${string}`

export function readDismissed(): string[] {
  const stored = readStoredJson(DISMISSED_KEY)
  return Array.isArray(stored) ? stored.map(String) : []
}

/** Remembers the entry, and returns the whole list. */
export function dismiss(entry: Dismissal): string[] {
  const all = [...new Set([...readDismissed(), entry])].slice(-DISMISSED_KEPT)
  writeStoredJson(DISMISSED_KEY, all)
  return all
}

/** The wallets that were checked for hidden Yours identities within the last week, and when. */
function recentlyChecked(): [sourceId: string, at: number][] {
  const stored = readStoredJson(CHECKED_KEY)
  const entries = typeof stored === 'object' && stored !== null ? Object.entries(stored) : []
  return entries.filter(([, at]) => typeof at === 'number' && now() - at < RECHECK_MS)
}

export const recentlyCheckedIds = (): string[] => recentlyChecked().map(([id]) => id)

export function rememberChecked(sourceIds: readonly string[]): void {
  const checked = [...recentlyChecked(), ...sourceIds.map((id) => [id, now()] as const)]
  writeStoredJson(CHECKED_KEY, Object.fromEntries(checked))
}
