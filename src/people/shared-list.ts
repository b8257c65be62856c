// A list from the reader that many screens show. They share one request, and what it brings counts for five minutes.
import { now } from '#common/clock.ts'
import { jsonOf } from '#common/json.ts'
import { newListeners } from '#common/listeners.ts'
import { readerFetch } from '#reader/reader.ts'

const KEPT_MS = 300_000

export interface SharedList<T> {
  /**
   * Returns the list. If it is older than five minutes, or with `force`, it is read again first. If that fails, the last good list is
   * returned, or null if there is none.
   */
  load(force?: boolean): Promise<T | null>
  /** The last good list, without reading anything. */
  current(): T | null
  /** Calls the listener at every new list until the returned function is called. */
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
      // Keep the last good list; the next call asks again.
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
