// The page's database of cities, with one entry for each plot. If there is no database, local storage has to do.
import { later } from '#common/clock.ts'
import type { Envelope } from './envelope.ts'

const NAME = 'quenrix-vivevizu'
const STORE = 'cities'
const OPENING_MS = 8_000

let opening: Promise<IDBDatabase | null> | null = null
let opened: IDBDatabase | null = null

/** The database if it is already open, for callers that have no time to wait. */
export const openedCityDatabase = (): IDBDatabase | null => opened

/** Opens the database. Returns null if that fails or takes too long. The page then doesn't try again. */
export function openCityDatabase(): Promise<IDBDatabase | null> {
  opening ??= open()
  return opening
}

function forget(): void {
  opened = null
  opening = null
}

const open = (): Promise<IDBDatabase | null> =>
  new Promise((resolve) => {
    let isSettled = false
    const settle = (database: IDBDatabase | null) => {
      cancel()
      if (isSettled) database?.close()
      else opened = database
      isSettled = true
      resolve(database)
    }
    const cancel = later(OPENING_MS, () => settle(null))
    try {
      const request = indexedDB.open(NAME, 1)
      request.onupgradeneeded = () => {
        if (!request.result.objectStoreNames.contains(STORE)) request.result.createObjectStore(STORE)
      }
      request.onerror = () => settle(null)
      request.onsuccess = () => {
        const { result } = request
        result.onclose = forget
        result.onversionchange = () => {
          result.close()
          forget()
        }
        settle(result)
      }
    } catch {
      settle(null)
    }
  })

/** What is stored for a parcel; null if there is nothing, or if it can't be read. */
export const storedCity = (database: IDBDatabase, parcel: string): Promise<unknown> =>
  new Promise((resolve) => {
    try {
      const request = database.transaction(STORE, 'readonly').objectStore(STORE).get(parcel)
      request.onsuccess = () => resolve(request.result ?? null)
      request.onerror = () => resolve(null)
    } catch {
      resolve(null)
    }
  })

/**
 * Starts writing at once. A `strict` write is on the disk when this resolves, which matters if the page may be closing.
 */
export const storeCity = (database: IDBDatabase, parcel: string, envelope: Envelope, strict: boolean): Promise<void> =>
  new Promise((resolve, reject) => {
    const writing = database.transaction(STORE, 'readwrite', { durability: strict ? 'strict' : 'default' })
    writing.oncomplete = () => resolve()
    writing.onabort = () => reject(writing.error ?? new DOMException('The write was cut short.', 'AbortError'))
    writing.objectStore(STORE).put(envelope, parcel)
    if (strict) writing.commit?.()
  })

export const dropStoredCity = (database: IDBDatabase, parcel: string): Promise<void> =>
  new Promise((resolve) => {
    try {
      const writing = database.transaction(STORE, 'readwrite')
      writing.oncomplete = () => resolve()
      writing.onabort = () => resolve()
      writing.objectStore(STORE).delete(parcel)
    } catch {
      resolve()
    }
  })
