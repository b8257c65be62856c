// Updates the lists when a wallet inside the app is removed, put back, or gets its keys.
import type { KeyEntry } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { leaveOutSpent } from '../payments/spent.ts'
import type { Held, Lists } from './lists.ts'
import { lookAgain } from './spend.ts'
import { write, writeOutputs } from './write.ts'

/** Removes the items that do not pass `stays` from the lists. */
export function keepOnly(wallet: MasterWallet, stays: (item: { sourceId: string }) => boolean): void {
  writeOutputs(wallet, (list) => (list.every(stays) ? list : list.filter(stays)))
  write(wallet, {
    tokens: wallet.tokens.filter(stays),
    held: new Map([...wallet.held].filter(([, locks]) => locks.every(stays))),
  })
}

/**
 * Removes from the lists everything that one wallet holds. The returned function puts back what has not been read again
 * or spent in the meantime.
 */
export function takeOutHoldings(wallet: MasterWallet, sourceId: string): () => void {
  const isIts = (item: { sourceId: string }) => item.sourceId === sourceId
  const { utxos, ordinals, sigils, unknown, tokens, held }: Lists = wallet
  // Another wallet in the app may have the same addresses: let the next read look for their coins again.
  for (const { address } of utxos.filter(isIts)) lookAgain(wallet, address)
  keepOnly(wallet, (item) => !isIts(item))

  return () => {
    /** Puts the removed wallet's items back, except at addresses that were read in the meantime. */
    const withIts = <Item extends Pick<Held, 'address' | 'sourceId'>>(now: Item[], then: Item[]): Item[] => {
      const read = new Set(now.map(({ address }) => address))
      return [...now, ...then.filter((item) => isIts(item) && !read.has(item.address))]
    }
    write(wallet, {
      utxos: leaveOutSpent(wallet, withIts(wallet.utxos, utxos)),
      ordinals: withIts(wallet.ordinals, ordinals),
      sigils: withIts(wallet.sigils, sigils),
      unknown: withIts(wallet.unknown, unknown),
      tokens: withIts(wallet.tokens, tokens),
      held: new Map([...held, ...wallet.held]),
    })
  }
}

/** Moves what a watch-only wallet holds to the wallet that now has the keys, because only that wallet can spend it. */
export function moveFromWatched(wallet: MasterWallet): void {
  const watched = wallet.watchedSourceIds()
  if (watched.size === 0) return
  const ownerOf = ({ address, sourceId }: Pick<Held, 'address' | 'sourceId'>): KeyEntry | undefined => {
    const key = watched.has(sourceId) ? wallet.lookupKey(address) : undefined
    return key && !watched.has(key.sourceId) ? key : undefined
  }
  const moved = <Item extends Pick<Held, 'address' | 'sourceId'>>(
    list: Item[],
    partOf: (key: KeyEntry) => Partial<Item>,
  ): Item[] =>
    list.some(ownerOf)
      ? list.map((item) => {
          const key = ownerOf(item)
          return key ? { ...item, ...partOf(key) } : item
        })
      : list

  const sourceOf = ({ sourceId }: KeyEntry) => ({ sourceId })
  write(wallet, {
    utxos: moved(wallet.utxos, ({ path, sourceId, compressed }) => ({
      path,
      sourceId,
      ...(compressed !== undefined && { compressed }),
    })),
    ordinals: moved(wallet.ordinals, sourceOf),
    tokens: moved(wallet.tokens, sourceOf),
    unknown: moved(wallet.unknown, sourceOf),
    sigils: moved(wallet.sigils, sourceOf),
  })
}
