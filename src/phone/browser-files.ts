// The app's folder in a browser, kept in IndexedDB. If the page is closed while a file is being moved, the file is
// still there, under its old name or its new one.
import { Failure } from '#common/errors.ts'
import { answerOf } from '#common/storage/indexed-db.ts'
import type { Files } from './files.ts'

const STORE = 'data'

export function browserFiles(): Files {
  const reading = <Result>(ask: (store: IDBObjectStore) => IDBRequest<Result>) =>
    inTransaction('readonly', (store) => answerOf(ask(store)))
  const writing = (change: (store: IDBObjectStore) => void | Promise<void>) =>
    inTransaction('readwrite', async (store) => change(store))

  const read = async (name: string): Promise<string | null> => {
    const text: unknown = await reading((store) => store.get(name))
    if (text === undefined) return null
    if (typeof text !== 'string') throw new Failure('damaged', `The file ${name} in this browser holds no text.`)
    return text
  }

  return {
    read,
    async write(name, text) {
      await writing((store) => void store.put(text, name))
      askToKeepStorage()
    },
    async size(name) {
      const text = await read(name)
      return text === null ? null : text.length
    },
    // 0, because a finished write is on the disk already.
    writtenAt: async () => 0,
    measure: (text) => text.length,
    rename: (from, to) =>
      writing(async (store) => {
        const text: unknown = await answerOf(store.get(from))
        if (text === undefined) throw new Failure('not-found', `The file ${from} does not exist.`)
        if (from === to) return
        // Lets the page draw between reading and writing megabytes. The transaction stays open, because it has a
        // request.
        await answerOf(store.count())
        store.put(text, to)
        store.delete(from)
      }),
    remove: (name) => writing((store) => void store.delete(name)),
    list: async () => (await reading((store) => store.getAllKeys())).map(String),
  }
}

let opened: Promise<IDBDatabase> | null = null

/** The page's connection to the database. Browsers may close it at any time; the next call then opens another one. */
function database(): Promise<IDBDatabase> {
  opened ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('quenrix.files', 1)
    request.onupgradeneeded = () => request.result.createObjectStore(STORE)
    request.onerror = () => reject(request.error)
    request.onsuccess = () => {
      const forget = () => {
        opened = null
      }
      request.result.onclose = forget
      request.result.onversionchange = () => {
        request.result.close()
        forget()
      }
      resolve(request.result)
    }
  }).catch((error: unknown) => {
    opened = null
    throw error
  })
  return opened
}

async function openTransaction(mode: IDBTransactionMode): Promise<IDBTransaction> {
  // "strict": a write counts as finished only once its bytes are on the disk.
  const begin = async () => (await database()).transaction(STORE, mode, { durability: 'strict' })
  try {
    return await begin()
  } catch (error) {
    if (!(error instanceof DOMException && error.name === 'InvalidStateError')) throw error
    opened = null
    return begin()
  }
}

/** Does the work in one transaction: if the promise resolves, all of it is saved; if it rejects, nothing is. */
async function inTransaction<Result>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => Promise<Result>,
): Promise<Result> {
  const transaction = await openTransaction(mode)
  const finished = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve()
    transaction.onabort = () => reject(failureOf(transaction.error))
  })
  finished.catch(() => {})
  try {
    const result = await work(transaction.objectStore(STORE))
    await finished
    return result
  } catch (error) {
    try {
      transaction.abort()
    } catch {
      // The transaction had already ended.
    }
    throw error instanceof DOMException ? failureOf(error) : error
  }
}

function failureOf(error: DOMException | null): Error {
  if (error?.name === 'QuotaExceededError')
    return new Failure('refused', 'This browser has no room left for the file. Free some space and try again.', {
      cause: error,
    })
  return error ?? new Failure('refused', 'The browser stopped before the file was written.')
}

let asked = false

/** Asks the browser not to delete the wallet when it needs room. */
function askToKeepStorage(): void {
  if (asked) return
  asked = true
  // If the browser refuses, there is nothing else we could do.
  globalThis.navigator?.storage?.persist?.().catch(() => {})
}
