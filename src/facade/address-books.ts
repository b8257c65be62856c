// Stores the wallet's address books on the reader, the network's server. An address book lists the keys that a wallet
// uses, so that the user's other devices find them, too. The engine encrypts and merges the books.
import { deadline, now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { BookStore, StoredBook } from '#engine/records.ts'
import { needingTheirFile } from '#engine/sources/in-use.ts'
import { readInBackground } from './reading/background-read.ts'
import { reportFailure } from './reporting.ts'
import { stillOpen } from './session.ts'

const READ_MS = 15_000
const WRITE_MS = 30_000

const bookAt = (name: string): string => `${hosts.reader}/api/book/${name}`

const refused = ({ status }: Response, why?: unknown) =>
  new Failure('refused', typeof why === 'string' && why ? why : `the reader answered ${status}`)

function storedBook(answer: unknown): StoredBook | null {
  const sealed = pick(answer, 'sealed')
  const ver = pick(answer, 'ver')
  return typeof sealed === 'string' && typeof ver === 'string' && sealed && ver ? { sealed, ver } : null
}

export const readersBooks: BookStore = {
  async get(name) {
    const answer = await request(bookAt(name), { signal: deadline(READ_MS) })
    if (answer.status === 404) return null
    if (!answer.ok) throw refused(answer)
    const book = storedBook(await answer.json())
    // A broken answer must not count as "no book": the keys in it would be missing until the next sync.
    if (!book) throw new Failure('busy', 'the reader did not give the book')
    return book
  },

  async put(name, sealed, prev) {
    const answer = await request(bookAt(name), {
      method: 'PUT',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ sealed, prev }),
      signal: deadline(WRITE_MS),
    })
    const said: unknown = await answer.json().catch(() => null)
    const conflict = answer.status === 409 ? storedBook(pick(said, 'conflict')) : null
    if (conflict) return { conflict }
    const ver = pick(said, 'ver')
    if (!answer.ok || typeof ver !== 'string' || !ver) throw refused(answer, pick(said, 'error'))
    return { ver }
  },

  async drop(name) {
    const answer = await request(bookAt(name), { method: 'DELETE', signal: deadline(READ_MS) })
    if (!answer.ok) throw refused(answer)
  },

  note: reportFailure,
}

/** Since when the books could not be stored, or when the user was last told so. */
const NOT_STORED_KEY = 'quenrix.books.notStored'
const TELL_AFTER_MS = 7 * 24 * 60 * 60_000

/**
 * Tells the user once a week if the books can't be stored any more, perhaps because the reader is gone for good. A new
 * phone that only has the phrase would then not find money at derived keys, such as payments from people.
 */
function tellIfNotStored(engine: MasterWallet, areStored: boolean): void {
  const since = Number(readStored(NOT_STORED_KEY))
  if (areStored) return void (since && writeStored(NOT_STORED_KEY, null))
  // Without a network, nobody knows: the books may all be stored.
  if (globalThis.navigator?.onLine === false) return
  if (since && now() - since < TELL_AFTER_MS) return
  writeStored(NOT_STORED_KEY, String(now()))
  if (since && needingTheirFile(engine).size > 0) announce('quenrix:told', { tone: 'bad', text: NOT_STORED })
}

const NOT_STORED =
  'Your recovery phrase alone would not find all your money on a new phone: the network has not stored your list of addresses for a week. Save a backup file, or send all your BSV to your own address.'

/** Syncs the wallet's address books with the user's other devices until the returned function is called. */
export function keepAddressBooks(engine: MasterWallet): () => void {
  engine.onBookLearned = (sourceIds) => {
    if (stillOpen(engine)) readInBackground(engine, sourceIds, 'Addresses from your other devices', { kind: 'auto' })
  }
  engine.onBooksSynced = (areStored) => tellIfNotStored(engine, areStored)
  engine.setBookStore(readersBooks)
  return () => engine.setBookStore(null)
}
