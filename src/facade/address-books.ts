// Stores the wallet's address books on the reader, the network's server. An address book lists the keys that a wallet
// uses, so that the user's other devices find them, too. The engine encrypts and merges the books.
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { request } from '#common/request.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { BookStore, StoredBook } from '#engine/records.ts'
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

/** Syncs the wallet's address books with the user's other devices until the returned function is called. */
export function keepAddressBooks(engine: MasterWallet): () => void {
  engine.onBookLearned = (sourceIds) => {
    if (stillOpen(engine)) readInBackground(engine, sourceIds, 'Addresses from your other devices', { kind: 'auto' })
  }
  engine.setBookStore(readersBooks)
  return () => engine.setBookStore(null)
}
