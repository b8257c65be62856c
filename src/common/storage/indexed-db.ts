/** Resolves with the result of a request to the browser's database. */
export const answerOf = <Value>(request: IDBRequest<Value>): Promise<Value> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })

/**
 * Runs `work` in a single transaction of a database that has one store. Resolves when the transaction is on the disk.
 */
export async function inDatabase<Result>(
  [name, store]: readonly [name: string, store: string],
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => Promise<Result>,
): Promise<Result> {
  const request = indexedDB.open(name)
  request.onupgradeneeded = () => request.result.createObjectStore(store)
  const database = await answerOf(request)
  try {
    const transaction = database.transaction(store, mode, { durability: 'strict' })
    const through = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error)
    })
    const [result] = await Promise.all([work(transaction.objectStore(store)), through])
    return result
  } finally {
    database.close()
  }
}
