// A list from the reader that many screens use. It counts as new for five minutes.
import { now } from '#common/clock.ts'
import { jsonOf } from '#common/json.ts'
import { newListeners } from '#common/listeners.ts'
import { readerFetch } from '#reader/reader.ts'

const KEPT_MS = 300_000

export interface SharedList<T> {
  /**
   * Returns the list. Reads it again first if it is older than five minutes, or if `force` is set. If reading fails,
   * returns the earlier list, or null if there is none.
   */
  load(force?: boolean): Promise<T | null>
  /** Returns the list as it was last read; null if it never was. */
  current(): T | null
  /** Calls the listener whenever the list was read again. Returns a function that removes the listener. */
  subscribe(listener: () => void): () => void
}

export function sharedList<T>(path: string, read: (body: unknown) => T): SharedList<T> {
  let list: T | null = null
  let loadedAt = Number.NEGATIVE_INFINITY
  let pending: Promise<T | null> | null = null
  const listeners = newListeners()

  const ask = async (): Promise<T | null> => {
    try {
      const answer = await readerFetch(path)
      if (!answer.ok) return list
      list = read(await jsonOf(answer))
      loadedAt = now()
      listeners.tell()
    } catch {
      // Keep the last list. The next call tries again.
    }
    return list
  }

  return {
    load(force = false) {
      if (!force && now() - loadedAt < KEPT_MS) return Promise.resolve(list)
      pending ??= ask().finally(() => {
        pending = null
      })
      return pending
    },
    current: () => list,
    subscribe: listeners.subscribe,
  }
}
