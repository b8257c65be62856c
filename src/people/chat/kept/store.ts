// The storage for encrypted copies of chat pages on this device.
import { answerOf } from '#common/storage/indexed-db.ts'

interface KeptChatPage {
  /** A hash of the page's path. */
  k: string
  /** Unix seconds. */
  at: number
  box: string
}

interface KeptStore {
  get(k: string): Promise<KeptChatPage | null>
  put(page: KeptChatPage): Promise<void>
  del(k: string): Promise<void>
  /** All pages, without their encrypted content. */
  all(): Promise<{ k: string; at: number }[]>
}

const NAME = 'quenrix-varnok'
const STORE = 'kept'

function open(): Promise<IDBDatabase> {
  const request = indexedDB.open(NAME, 1)
  request.onupgradeneeded = () => {
    if (!request.result.objectStoreNames.contains(STORE)) request.result.createObjectStore(STORE, { keyPath: 'k' })
  }
  return answerOf(request)
}

function indexedKeptStore(): KeptStore {
  let opened: Promise<IDBDatabase> | null = null
  const within = async (mode: IDBTransactionMode): Promise<IDBObjectStore> => {
    opened ??= open().then((database) => {
      // The browser may close the database at any time. Open it again when it is needed next.
      database.onclose = () => {
        opened = null
      }
      return database
    })
    opened.catch(() => {
      opened = null
    })
    return (await opened).transaction(STORE, mode).objectStore(STORE)
  }
  return {
    get: async (k) => (await answerOf<KeptChatPage | undefined>((await within('readonly')).get(k))) ?? null,
    put: async (page) => void (await answerOf((await within('readwrite')).put(page))),
    del: async (k) => void (await answerOf((await within('readwrite')).delete(k))),
    async all() {
      const store = await within('readonly')
      return new Promise((resolve, reject) => {
        const found: { k: string; at: number }[] = []
        const request = store.openCursor()
        request.onerror = () => reject(request.error)
        request.onsuccess = () => {
          const cursor = request.result
          if (!cursor) return resolve(found)
          const { k, at }: KeptChatPage = cursor.value
          found.push({ k, at })
          cursor.continue()
        }
      })
    },
  }
}

/** Stores the copies in memory if the browser has no IndexedDB. They are lost when the app is closed. */
function memoryKeptStore(): KeptStore {
  const pages = new Map<string, KeptChatPage>()
  return {
    get: async (k) => pages.get(k) ?? null,
    put: async (page) => void pages.set(page.k, page),
    del: async (k) => void pages.delete(k),
    all: async () => [...pages.values()].map(({ k, at }) => ({ k, at })),
  }
}

let store: KeptStore | null = null

/** Returns the storage for this device. Every call returns the same one. */
export function keptStore(): KeptStore {
  store ??= typeof indexedDB === 'undefined' ? memoryKeptStore() : indexedKeptStore()
  return store
}
