// A browser writes what a page stores to the disk up to a minute later. If the browser or its computer dies before that, the minute is
// lost: notes of payments, letters, chips, drafts. So the app writes each change to a database of its own a second later, and before
// money leaves.
import { later, within } from '../clock.ts'
import { Failure } from '../errors.ts'
import { answerOf } from './indexed-db.ts'
import { notOnDisk, onChange, readStored, TIMES_KEY, writeNote, writeStored } from './storage.ts'

const DATABASE = 'quenrix.stored'
const STORE = 'texts'
const SOON_MS = 1_000
/** A disk that hangs keeps nobody from paying, nor from their wallet. */
const PATIENCE_MS = 1_500
const OPENING_MS = 5_000
const LONGEST_MS = 15_000

interface Row {
  /** The count in `TIMES_KEY` when it was written. A browser that lost something has an older count. */
  times: number
  /** null when it was removed. */
  text: string | null
}

/** Does the work in one transaction; resolves once that is on the disk. */
async function inDatabase<Result>(
  mode: IDBTransactionMode,
  work: (store: IDBObjectStore) => Result | Promise<Result>,
): Promise<Result> {
  const request = indexedDB.open(DATABASE)
  request.onupgradeneeded = () => request.result.createObjectStore(STORE)
  const database = await answerOf(request)
  try {
    const transaction = database.transaction(STORE, mode, { durability: 'strict' })
    const through = new Promise<void>((resolve, reject) => {
      transaction.oncomplete = () => resolve()
      transaction.onabort = () => reject(transaction.error)
    })
    const [result] = await Promise.all([work(transaction.objectStore(STORE)), through])
    return result
  } finally {
    database.close()
  }
}

const timesHere = (): number => Number(readStored(TIMES_KEY)) || 0

async function write(): Promise<void> {
  if (notOnDisk.size === 0) return
  const changes = [...notOnDisk]
  notOnDisk.clear()
  const times = timesHere() + 1
  try {
    // Without its count, the browser's store would seem to have lost something at every start.
    if (!writeNote(TIMES_KEY, String(times))) throw new Failure('refused', 'The browser has no room left.')
    await inDatabase('readwrite', (store) => {
      for (const [key, text] of [...changes, [TIMES_KEY, null] as const]) store.put({ times, text } satisfies Row, key)
    })
  } catch (error) {
    for (const [key, text] of changes) if (!notOnDisk.has(key)) notOnDisk.set(key, text)
    throw error
  }
}

/** Gives the browser's store what it lost, exactly as it was last written here. What this page has stored since it loaded is newer. */
async function bringBack(): Promise<void> {
  const here = timesHere()
  const lost = await inDatabase('readonly', async (store) => {
    const last: Row | undefined = await answerOf(store.get(TIMES_KEY))
    if (!last || last.times <= here) return []
    const [keys, rows] = await Promise.all([answerOf(store.getAllKeys()), answerOf<Row[]>(store.getAll())])
    return rows.map((row, at) => ({ ...row, key: String(keys[at]) })).filter(({ times }) => times > here)
  })
  const wanted = lost.filter(({ key }) => key !== TIMES_KEY && !notOnDisk.has(key))
  // It all had room together, once what was removed is gone.
  for (const { key, text } of wanted) if (text === null) writeStored(key, null)
  for (const { key, text } of wanted) if (text !== null) writeNote(key, text)
  if (lost.length > 0) writeNote(TIMES_KEY, String(Math.max(...lost.map(({ times }) => times))))
}

/** The last write, or what must come before the first one; null until then. */
let turn: Promise<void> | null = null
let isDue = false

function writeSoon(): void {
  if (isDue) return
  isDue = true
  later(SOON_MS, () => {
    isDue = false
    // What could not be written goes with the next change.
    storedOnDisk().catch(() => {})
  })
}

/**
 * Brings back what the browser lost, once for each page, and keeps the disk in step from then on. Where the database cannot be read, the
 * page has what the browser itself wrote.
 */
export async function keepOnDisk(): Promise<void> {
  turn ??= bringBack().then(() => {
    onChange(writeSoon)
    writeSoon()
  })
  const begun = turn
  await within(
    OPENING_MS,
    begun.catch(() => {
      if (turn === begun) turn = null
    }),
    undefined,
  )
}

/** Resolves once everything that was stored until now is on the disk; rejects if it cannot be written. */
export async function storedOnDisk(): Promise<void> {
  if (!turn) return
  const run = turn.then(write)
  turn = run.catch(() => {})
  const isWritten = await within(
    LONGEST_MS,
    run.then(() => true),
    false,
  )
  if (!isWritten) throw new Failure('busy', 'The disk does not answer.')
}

/** To be awaited when the notes of a payment are written, before it leaves. */
export const notesOnDisk = (): Promise<void> =>
  within(
    PATIENCE_MS,
    storedOnDisk().catch(() => {}),
    undefined,
  )
