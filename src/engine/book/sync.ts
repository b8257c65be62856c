// Shares each wallet's address book, a list of its keys, with the user's other devices. A wallet made from a single
// private key has one, too: a device that only has this key would not find payments to keys that were derived from it.
import {
  type AddressBook,
  BOOK_MAX_KEYS,
  bookAdds,
  bookFrom,
  bookName,
  keysFromBook,
  mergeBooks,
  openBook,
  sealBook,
} from '#chain/discovery/address-book.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { now, within } from '#common/clock.ts'
import { messageOf } from '#common/errors.ts'
import type { KeyEntry, ReadProgress, WalletSource } from '#common/types/wallet.ts'
import { BOOK_AGAIN_MS, BOOK_PULL_MS, BOOK_WAIT_MS } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { countBucket, durationBucket } from '../reading/rough-figures.ts'
import type { BookRecord, StoredBook } from '../records.ts'
import { keysWorthKeeping } from '../sources/in-use.ts'
import { bookSig, callOff } from './timing.ts'

const TRIES = 3
/** The longest time that `keepKeys` waits for the address books to be stored. */
const KEYS_WAIT_MS = 4_000

/**
 * Syncs the address books of all wallets. If a sync is already running, another one follows it, so that no new key is
 * missed.
 */
export function syncBooks(wallet: MasterWallet): Promise<void> {
  const { bookRun } = wallet
  if (bookRun) {
    wallet.bookNext ??= bookRun.then(() => {
      wallet.bookNext = null
      return wallet.syncBooks()
    })
    return wallet.bookNext
  }
  wallet.bookRun = syncAll(wallet).finally(() => {
    wallet.bookRun = null
  })
  return wallet.bookRun
}

/**
 * Stores the address books now. Returns false if the book of the wallet that the user is on was not stored in time: a
 * new phone that only has the phrase would then not find money at new keys. Returns true if address books are turned
 * off, because waiting would not help.
 */
export async function keepKeys(wallet: MasterWallet): Promise<boolean> {
  const source = wallet.identitySource()
  if (!wallet.bookOn() || !source) return true
  await within(KEYS_WAIT_MS, wallet.syncBooks(), undefined)
  return wallet.books.get(source.id)?.sig === bookSig(source)
}

async function syncAll(wallet: MasterWallet): Promise<void> {
  const grown: string[] = []
  let nextMs = BOOK_PULL_MS
  for (const source of wallet.sources) {
    if (!wallet.bookOn()) break
    try {
      if (await wallet.syncBook(source)) grown.push(source.id)
    } catch (error) {
      wallet.bookNote('book: not kept', messageOf(error))
      nextMs = BOOK_AGAIN_MS
    }
  }
  // Plan the next sync even if nothing changes on this device: another device may have found new keys by then.
  wallet.bookSoon(nextMs)
  wallet.onBooksSynced?.(nextMs === BOOK_PULL_MS)
  if (grown.length === 0) return
  wallet.invalidateKeys()
  try {
    wallet.onBookLearned?.(grown)
  } catch (error) {
    console.error('[quenrix] telling the keys of an address book:', error)
  }
}

/** Syncs one wallet's book; returns whether the wallet gained keys or templates. */
export async function syncBook(wallet: MasterWallet, source: WalletSource): Promise<boolean> {
  const material = wallet.material.get(source.id)
  const { bookStore: store } = wallet
  if (!store || !material?.identity) return false
  const { identity } = material
  const record = recordOf(wallet, source.id, identity)
  if (now() - record.pulledAt < BOOK_PULL_MS && record.sig === bookSig(source)) return false

  let grew = false
  const take = async (stored: StoredBook | null): Promise<AddressBook | null> => {
    const book = stored && (await openBook(identity, stored.sealed))
    if (stored && !book)
      wallet.bookNote(
        'book: unreadable',
        "a book under this phrase's name that it does not open; this device's goes in its place",
      )
    if (book && (await takeKeys(wallet, source, material, book))) grew = true
    return book
  }

  let stored = await store.get(record.name)
  record.pulledAt = now()
  let book = await take(stored)
  record.ver = stored?.ver ?? null
  for (let attempt = 0; attempt < TRIES; attempt++) {
    // Remember which keys go into this book. Those that are found while it is being stored go into the next one.
    const sig = bookSig(source)
    const own = bookFrom(keysWorthKeeping(wallet, source.keys, BOOK_MAX_KEYS), source.activeTemplates)
    if (book && !bookAdds(book, own)) {
      record.sig = sig
      return grew
    }
    // The user may have turned books off meanwhile.
    if (!wallet.bookOn()) return grew
    const sealed = await sealBook(identity, book ? mergeBooks(own, book) : own)
    const answer = await store.put(record.name, sealed, record.ver)
    if ('ver' in answer) {
      record.ver = answer.ver
      record.sig = sig
      return grew
    }
    stored = answer.conflict
    book = await take(stored)
    record.ver = stored.ver
  }
  return grew
}

/**
 * Syncs the address book of a wallet that is about to be removed from the app. Never throws, and waits at most
 * `BOOK_WAIT_MS`.
 */
export async function syncBeforeLeaving(wallet: MasterWallet, sourceId: string): Promise<void> {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source || !wallet.bookOn()) return
  const synced = wallet.syncBook(source).catch((error) => wallet.bookNote('book: not kept', messageOf(error)))
  await within(BOOK_WAIT_MS, synced, undefined)
}

function recordOf(wallet: MasterWallet, sourceId: string, identity: Uint8Array): BookRecord {
  const known = wallet.books.get(sourceId)
  if (known) return known
  const record: BookRecord = { name: bookName(identity), ver: null, pulledAt: 0, sig: '' }
  wallet.books.set(sourceId, record)
  return record
}

/**
 * Adds to a wallet the keys and templates that only its address book has. Leaves out keys that don't come from the
 * wallet's own secret. Returns whether anything was added.
 */
async function takeKeys(
  wallet: MasterWallet,
  source: WalletSource,
  material: KeyMaterial,
  book: AddressBook,
): Promise<boolean> {
  const held = new Set(source.keys.map(({ address }) => address))
  const { keys, dropped } = await keysFromBook(material, source.id, book, held)
  // Some of these keys may have been added in the meantime.
  const here = new Set(source.keys.map(({ address }) => address))
  const added = keys.filter(({ address }) => !here.has(address))
  const templates = book.templates.filter((template) => !source.activeTemplates.includes(template))
  if (added.length > 0) source.keys = [...source.keys, ...added]
  if (templates.length > 0) source.activeTemplates = [...source.activeTemplates, ...templates]
  if (dropped > 0) wallet.bookNote('book: keys that did not match', countBucket(dropped))
  if (added.length > 0) wallet.bookNote('book: took', countBucket(added.length))
  return added.length > 0 || templates.length > 0
}

/** Deletes the stored books of the app's wallets, because the user has turned them off. A failure is only logged. */
export async function dropBooks(wallet: MasterWallet): Promise<void> {
  callOff(wallet)
  const { bookStore: store } = wallet
  for (const { id } of store ? wallet.sources : []) {
    const { identity } = wallet.material.get(id) ?? {}
    if (!store || !identity) continue
    try {
      await store.drop(wallet.books.get(id)?.name ?? bookName(identity))
    } catch (error) {
      wallet.bookNote('book: not let go', messageOf(error))
    }
  }
  wallet.books.clear()
}

/**
 * Returns the keys that other devices have found for a phrase that is being added. Returns null if there is no list of
 * them, or if it could not be read. The caller then has to search the whole chain.
 */
export async function bookFor(
  wallet: MasterWallet,
  material: KeyMaterial,
  sourceId: string,
  onProgress?: (progress: ReadProgress) => void,
): Promise<{ keys: KeyEntry[]; templates: string[] } | null> {
  const { bookStore: store } = wallet
  const { root, identity } = material
  if (!wallet.bookOn() || !store || !root || !identity) return null
  const tell = (phase: ReadProgress['phase'], found: number, message: string) =>
    onProgress?.({ phase, templateId: 'book', scanned: 0, found, message })
  try {
    tell('querying', 0, 'Asking for the address list your other devices keep')
    const started = now()
    const name = bookName(identity)
    const stored = await within(BOOK_WAIT_MS, store.get(name), null)
    if (!stored) return null
    const book = await openBook(identity, stored.sealed)
    if (!book) {
      wallet.bookNote('book: unreadable', "a book under this phrase's name that it does not open")
      return null
    }
    tell('deriving', book.keys.length, 'Checking each address in it against your phrase')
    const { keys, dropped } = await keysFromBook(material, sourceId, book)
    const said = {
      keys: countBucket(keys.length),
      dropped: countBucket(dropped),
      took: durationBucket(now() - started),
    }
    wallet.bookNote('book: opened', JSON.stringify(said))
    wallet.books.set(sourceId, { name, ver: stored.ver, pulledAt: now(), sig: '' })
    return { keys, templates: book.templates }
  } catch (error) {
    wallet.bookNote('book: not read', messageOf(error))
    return null
  }
}
