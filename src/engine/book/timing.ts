// Plans when to sync the wallet's address books with the store that all devices of a phrase share.
import { later, now } from '#common/clock.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { BookStore } from '../records.ts'

const FIRST_SYNC_MS = 3_000
const NOTE_MAX = 160

/** Sets the store that keeps the books; null ends all syncing. */
export function setBookStore(wallet: MasterWallet, store: BookStore | null): void {
  wallet.bookStore = store
  callOff(wallet)
  if (store) wallet.bookSoon(FIRST_SYNC_MS)
}

/** Whether books are kept at all. */
export const bookOn = ({ bookStore, net, settings }: MasterWallet): boolean =>
  bookStore !== null && net === 'main' && settings.addressBook !== false

/** Plans a sync of the address books, unless one is already planned for that time or earlier. */
export function bookSoon(wallet: MasterWallet, delayMs = 15_000): void {
  if (!wallet.bookOn() || (wallet.bookTimer && wallet.bookDue <= now() + delayMs)) return
  wallet.bookTimer?.()
  wallet.bookDue = now() + delayMs
  wallet.bookTimer = later(delayMs, () => {
    wallet.bookTimer = null
    void wallet.syncBooks()
  })
}

export function callOff(wallet: MasterWallet): void {
  wallet.bookTimer?.()
  wallet.bookTimer = null
}

/** Writes a message to the log, after removing addresses and the names of address books from it. */
export function bookNote({ bookStore }: MasterWallet, where: string, message: string): void {
  const said = message
    .replace(/[0-9a-f]{64}/gi, '<name>')
    .replace(/\b[13][1-9A-HJ-NP-Za-km-z]{25,34}\b/g, '<address>')
    .slice(0, NOTE_MAX)
  try {
    bookStore?.note?.(where, said)
  } catch {
    // If the log fails, the sync must still go on.
  }
}

/** A text that stays the same as long as a wallet has no new keys or templates to store. */
export const bookSig = ({ keys, activeTemplates }: WalletSource): string =>
  `${keys.length}:${activeTemplates.length}:${keys.at(-1)?.address ?? ''}`
