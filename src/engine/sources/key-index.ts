// Which key belongs to an address.
import type { KeyEntry } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

/** The key of an address. When several wallets hold it, the first in their order that can sign for it answers. */
export const lookupKey = (wallet: MasterWallet, address: string): KeyEntry | undefined => indexOf(wallet).get(address)

/** Every address of every wallet once, in the order of wallets and keys. */
export const allAddresses = (wallet: MasterWallet): string[] => [...indexOf(wallet).keys()]

/** To be called after every change of keys: the next look-up sees them, and so do the phrase's other devices. */
export function invalidateKeys(wallet: MasterWallet): void {
  wallet.keyIndex = null
  takeFromWatched(wallet)
  wallet.bookSoon()
}

type Held = Pick<KeyEntry, 'address' | 'sourceId'>

/** What was listed for a wallet that only watches goes to the one that got the key: only that one can spend it. */
function takeFromWatched(wallet: MasterWallet): void {
  const watched = wallet.watchedSourceIds()
  if (watched.size === 0) return
  const ownerOf = ({ address, sourceId }: Held): KeyEntry | undefined => {
    const key = watched.has(sourceId) ? wallet.lookupKey(address) : undefined
    return key && !watched.has(key.sourceId) ? key : undefined
  }
  const moved = <Item extends Held>(list: Item[], partOf: (key: KeyEntry) => Partial<Item>): Item[] =>
    list.some(ownerOf)
      ? list.map((item) => {
          const key = ownerOf(item)
          return key ? { ...item, ...partOf(key) } : item
        })
      : list

  const sourceOf = ({ sourceId }: KeyEntry) => ({ sourceId })
  wallet.utxos = moved(wallet.utxos, ({ path, sourceId, compressed }) => ({
    path,
    sourceId,
    ...(compressed !== undefined && { compressed }),
  }))
  wallet.ordinals = moved(wallet.ordinals, sourceOf)
  wallet.tokens = moved(wallet.tokens, sourceOf)
  wallet.unknown = moved(wallet.unknown, sourceOf)
  wallet.sigils = moved(wallet.sigils, sourceOf)
}

function indexOf(wallet: MasterWallet): Map<string, KeyEntry> {
  if (wallet.keyIndex) return wallet.keyIndex
  const index = new Map<string, KeyEntry>()
  const watched = wallet.watchedSourceIds()
  for (const source of wallet.sources)
    for (const key of source.keys) {
      const first = index.get(key.address)
      // Money at an address that was only watched so far could not be spent otherwise.
      if (!first || (watched.has(first.sourceId) && !watched.has(source.id))) index.set(key.address, key)
    }
  wallet.keyIndex = index
  return index
}
