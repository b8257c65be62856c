// Updates the lists with what was read from the chain, or learned in another way.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { HeldLock } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { sameWhereEqual } from '../reading/same-where-equal.ts'
import type { EngineState } from '../state.ts'
import type { Lists } from './lists.ts'
import { write } from './write.ts'

/**
 * Replaces lists with those that were just read. Records that did not change stay the same objects, and so does a list
 * in which nothing changed.
 */
export function showRead(wallet: MasterWallet, read: Partial<Lists>): void {
  const { utxos, ordinals, sigils, unknown, tokens, collections } = read
  const byOutpoint = (item: { outpoint: string }) => item.outpoint.replace('.', '_')
  write(wallet, {
    ...read,
    ...(utxos && { utxos: sameWhereEqual(wallet.utxos, utxos, outpointOf) }),
    ...(ordinals && { ordinals: sameWhereEqual(wallet.ordinals, ordinals, byOutpoint) }),
    ...(sigils && { sigils: sameWhereEqual(wallet.sigils, sigils, byOutpoint) }),
    ...(unknown && { unknown: sameWhereEqual(wallet.unknown, unknown, byOutpoint) }),
    ...(tokens && { tokens: sameWhereEqual(wallet.tokens, tokens, ({ id, address }) => `${id} ${address}`) }),
    ...(collections && { collections: sameWhereEqual(wallet.collections, collections, ({ id }) => id) }),
  })
}

/** Records the coins at an address that lie under locks shared with other people; an empty list removes the entry. */
export function showLocks(wallet: MasterWallet, address: string, locks: HeldLock[]): void {
  if (locks.length + (wallet.held.get(address)?.length ?? 0) === 0) return
  const others = [...wallet.held].filter(([at]) => at !== address)
  write(wallet, { held: new Map(locks.length > 0 ? [...others, [address, locks]] : others) })
}

type Described = 'ordinals' | 'sigils' | 'unknown'

/**
 * Updates the items of a list with what was learned about them. If there is nothing new about an item, `how` returns
 * the same object.
 */
export function learn<Name extends Described>(
  wallet: MasterWallet,
  name: Name,
  how: (item: EngineState[Name][number]) => EngineState[Name][number],
): void {
  const before: EngineState[Name][number][] = wallet[name]
  const after = before.map(how)
  if (after.some((item, place) => item !== before[place])) write(wallet, { [name]: after })
}
