// Lists the caches of notes from the time when Ombrick, the notes service, was an app in Quenrix. The wallet has kept
// the keys of these caches.
import { pick } from '#common/json.ts'
import type { WalletGroup } from '#common/types/facade.ts'

export interface NotesCache {
  name: string
  /** The key that opens the cache. Treat it like a password. */
  key: string
  write?: unknown
}

const isCache = (entry: unknown): entry is NotesCache =>
  typeof pick(entry, 'name') === 'string' && typeof pick(entry, 'key') === 'string'

/** Returns the caches; an empty list if they can't be read. */
export async function listOmbrickCaches(): Promise<NotesCache[]> {
  const wallet: Partial<WalletGroup> | undefined = window.quenrix?.wallet
  const list: unknown = await wallet?.ombrickList?.().catch(() => null)
  return Array.isArray(list) ? list.filter(isCache) : []
}
