// A browser may take up to a minute to write what a page stores to the disk. If the browser or the computer crashes
// before that, notes of payments, letters, chips and drafts of that minute are lost. So the app also writes each change
// to a database, a second later and before each payment, and reads back from there what was lost.
import { later, within } from '../clock.ts'
import { Failure } from '../errors.ts'
import { answerOf, inDatabase } from './indexed-db.ts'
import { largeOnDisk, readLarge } from './large-notes.ts'
import { notOnDisk, onChange, readStored, TIMES_KEY, writeNote, writeStored } from './storage.ts'

const DATABASE = ['quenrix.stored', 'texts'] as const
const SOON_MS = 1_000
/**
 * How long to wait for a disk that does not answer: PATIENCE_MS before a payment, OPENING_MS before the wallet opens.
 * After that, the app goes on without the database. `storedOnDisk` waits for LONGEST_MS, and then fails.
 */
const PATIENCE_MS = 1_500
const OPENING_MS = 5_000
const LONGEST_MS = 15_000

interface Row {
  /**
   * The number of the write that stored this row. If it is higher than the browser's own count in `TIMES_KEY`, the
   * browser has lost that write.
   */
  times: number
  /** null if the text was removed. */
  text: string | null
}

const timesHere = (): number => Number(readStored(TIMES_KEY)) || 0

const lastOf = async (store: IDBObjectStore): Promise<number> => {
  const last: Row | undefined = await answerOf(store.get(TIMES_KEY))
  return last?.times ?? 0
}

async function write(): Promise<void> {
  if (notOnDisk.size === 0) return
  let keys: string[] = []
  try {
    await inDatabase(DATABASE, 'readwrite', async (store) => {
      // Every write needs a new number, also if another tab has written in the meantime, or the browser's store was
      // cleared.
      const times = Math.max(timesHere(), await lastOf(store)) + 1
      // If the browser's store can't hold the new number, the next start would take that for a loss.
      if (!writeNote(TIMES_KEY, String(times))) throw new Failure('refused', 'The browser has no room left.')
      keys = [...notOnDisk]
      notOnDisk.clear()
      // Read each text now, because another tab may have changed it since.
      for (const key of [...keys, TIMES_KEY]) store.put({ times, text: readStored(key) } satisfies Row, key)
    })
  } catch (error) {
    for (const key of keys) notOnDisk.add(key)
    throw error
  }
}

/**
 * Restores from the database what the browser's store has lost. Leaves alone what this page has stored since it was
 * loaded, because that is newer.
 */
async function bringBack(): Promise<void> {
  const kept = await inDatabase(DATABASE, 'readonly', async (store) => {
    const last = await lastOf(store)
    if (last <= timesHere()) return null
    const [keys, rows] = await Promise.all([answerOf(store.getAllKeys()), answerOf<Row[]>(store.getAll())])
    return { last, rows: rows.map((row, at) => ({ ...row, key: String(keys[at]) })) }
  })
  // Read the browser's number again: another tab may have stored a higher one while the database was being read.
  const here = timesHere()
  if (!kept || kept.last <= here) return
  const lost = kept.rows.filter(({ key, times }) => times > here && key !== TIMES_KEY && !notOnDisk.has(key))
  // Remove first, so that there is room for the rest.
  for (const { key, text } of lost) if (text === null) writeStored(key, null)
  for (const { key, text } of lost) if (text !== null) writeNote(key, text)
  writeNote(TIMES_KEY, String(kept.last))
}

/** Resolves when everything that the browser lost is restored; null if that has not begun, or has failed. */
let broughtBack: Promise<void> | null = null
let lastWrite: Promise<unknown> = Promise.resolve()
let isDue = false

// Does not report a failure: what could not be written goes with the next change.
const writeNow = () => void storedOnDisk().catch(() => {})

function writeSoon(): void {
  if (isDue) return
  isDue = true
  later(SOON_MS, () => {
    isDue = false
    writeNow()
  })
}

function begin(): Promise<void> {
  broughtBack ??= bringBack().then(
    () => {
      onChange(writeSoon)
      // A phone may end the app as soon as its user has left it.
      globalThis.window?.addEventListener('visibilitychange', writeNow)
      writeNow()
    },
    (error: unknown) => {
      broughtBack = null
      throw error
    },
  )
  return broughtBack
}

/**
 * Restores what the browser lost, such as notes of payments, and from then on writes each change to the database. Call
 * this before you open the wallet, because the wallet reads those notes. If the database can't be read, the app goes on
 * with what the browser has.
 */
export async function keepOnDisk(): Promise<void> {
  await within(OPENING_MS, Promise.allSettled([begin(), readLarge()]), undefined)
}

/** Resolves once everything that was stored until now is on the disk; rejects if that fails or takes too long. */
export async function storedOnDisk(): Promise<void> {
  // Bring back first what the browser lost: a write before that would hide the loss.
  const run = lastWrite.then(begin).then(write)
  lastWrite = run.catch(() => {})
  const isWritten = await within(
    LONGEST_MS,
    run.then(() => true),
    false,
  )
  if (!isWritten) throw new Failure('busy', 'The disk does not answer.')
}

/** Await this after writing the notes of a payment, and before the payment leaves. */
export async function notesOnDisk(): Promise<void> {
  await within(PATIENCE_MS, Promise.allSettled([storedOnDisk(), largeOnDisk()]), undefined)
}
