// Notes of payments that are too large for the browser's store. They lie in memory, and in a database for the next
// start.
import { answerOf, inDatabase } from './indexed-db.ts'
import { isStoreReplaced } from './storage.ts'

const DATABASE = ['quenrix.large', 'notes'] as const

/** By txid. */
const notes = new Map<string, unknown>()
let lastWrite: Promise<void> = Promise.resolve()

/** If the database can't be written, the notes are only in memory. */
function write(change: (store: IDBObjectStore) => IDBRequest): void {
  if (isStoreReplaced()) return
  lastWrite = lastWrite
    .then(() => inDatabase(DATABASE, 'readwrite', async (store) => void change(store)))
    .catch(() => {})
}

/** The caller checks its shape. */
export const largeNote = (txid: string): unknown => notes.get(txid)

export function keepLarge(txid: string, note: object): void {
  notes.set(txid, note)
  write((store) => store.put(note, txid))
}

/** Removes every note for which `isNeeded` returns false. */
export function dropLarge(isNeeded: (txid: string) => boolean): void {
  for (const txid of notes.keys())
    if (!isNeeded(txid)) {
      notes.delete(txid)
      write((store) => store.delete(txid))
    }
}

/** Resolves when every change until now is on the disk, or has failed. */
export const largeOnDisk = (): Promise<void> => lastWrite

/** Reads what the last start left in the database. */
export async function readLarge(): Promise<void> {
  await lastWrite
  const [txids, found] = await inDatabase(DATABASE, 'readonly', (store) =>
    Promise.all([answerOf(store.getAllKeys()), answerOf<unknown[]>(store.getAll())]),
  )
  for (const [at, txid] of txids.entries()) notes.set(String(txid), found[at])
}
