// The files that the app keeps in its browser, as a test reads them or puts them there before the app starts.
import type { Page } from 'playwright-core'

type Files = Partial<Record<string, string>>

/** The page can be any at the app's address. Files that are undefined are left as they are. */
export const writeFiles = (page: Page, files: Files): Promise<void> =>
  page.evaluate(
    (given) =>
      new Promise<void>((resolve, reject) => {
        const opening = indexedDB.open('quenrix.files', 1)
        // Make the store exactly as the app does, since the app has not been here yet.
        opening.onupgradeneeded = () => opening.result.createObjectStore('data')
        opening.onerror = () => reject(opening.error)
        opening.onsuccess = () => {
          const change = opening.result.transaction('data', 'readwrite')
          for (const [name, text] of Object.entries(given))
            if (text !== undefined) change.objectStore('data').put(text, name)
          change.onabort = () => reject(change.error)
          change.oncomplete = () => {
            opening.result.close()
            resolve()
          }
        }
      }),
    files,
  )

export const readFiles = (page: Page): Promise<Files> =>
  page.evaluate(
    () =>
      new Promise<Files>((resolve, reject) => {
        const opening = indexedDB.open('quenrix.files')
        opening.onerror = () => reject(opening.error)
        opening.onsuccess = () => {
          const store = opening.result.transaction('data').objectStore('data')
          const names = store.getAllKeys()
          const texts = store.getAll()
          store.transaction.oncomplete = () => {
            opening.result.close()
            resolve(Object.fromEntries(names.result.map((name, i) => [String(name), texts.result[i]])))
          }
        }
      }),
  )

/** Everything that the browser keeps for the app on this device. */
export const storedIn = (page: Page): Promise<string[]> =>
  page.evaluate(async () => {
    const texts = [JSON.stringify(localStorage), JSON.stringify(sessionStorage)]
    for (const { name = '' } of await indexedDB.databases()) {
      const database = await new Promise<IDBDatabase>((resolve, reject) => {
        const opening = indexedDB.open(name)
        opening.onsuccess = () => resolve(opening.result)
        opening.onerror = () => reject(opening.error)
      })
      for (const store of database.objectStoreNames) {
        const reading = database.transaction(store).objectStore(store).getAll()
        await new Promise((resolve) => {
          reading.onsuccess = resolve
        })
        texts.push(JSON.stringify(reading.result))
      }
      database.close()
    }
    return texts
  })
