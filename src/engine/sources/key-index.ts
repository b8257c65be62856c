// Finds the key that belongs to an address.
import type { KeyEntry } from '#common/types/wallet.ts'
import { moveFromWatched } from '../holdings/wallets.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** The key of an address. If several wallets hold it, the first one that can sign for it counts. */
export const lookupKey = (wallet: MasterWallet, address: string): KeyEntry | undefined => indexOf(wallet).get(address)

/** Every address of every wallet, without duplicates, in the order of wallets and keys. */
export const allAddresses = (wallet: MasterWallet): string[] => [...indexOf(wallet).keys()]

/** Call this after every change of keys, so that the next lookup and the user's other devices know of it. */
export function invalidateKeys(wallet: MasterWallet): void {
  wallet.keyIndex = null
  moveFromWatched(wallet)
  wallet.bookSoon()
}

function indexOf(wallet: MasterWallet): Map<string, KeyEntry> {
  if (wallet.keyIndex) return wallet.keyIndex
  const index = new Map<string, KeyEntry>()
  const watched = wallet.watchedSourceIds()
  for (const source of wallet.sources)
    for (const key of source.keys) {
      const first = index.get(key.address)
      // A wallet that has the key takes precedence over one that only watches the address. Otherwise the money there
      // could not be spent.
      if (!first || (watched.has(first.sourceId) && !watched.has(source.id))) index.set(key.address, key)
    }
  wallet.keyIndex = index
  return index
}
