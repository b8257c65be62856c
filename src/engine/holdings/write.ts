// Writes the wallet's lists. Except for tests, only this folder may import this file. Everybody else calls functions
// that say what happened, such as `takeIn` or `spend`.
import type { MasterWallet } from '../master-wallet.ts'
import type { Held, Lists } from './lists.ts'

export function write(wallet: MasterWallet, lists: Partial<Lists>): void {
  Object.assign(wallet, lists)
  const { utxos = [], ordinals = [], sigils = [], unknown = [], tokens = [] } = lists
  for (const list of [utxos, ordinals, sigils, unknown, tokens])
    for (const { address } of list) wallet.activityAt.add(address)
}

/** Replaces the lists of coins, inscriptions, Sigils and unknown outputs with what `how` returns for each. */
export const writeOutputs = (wallet: MasterWallet, how: <Item extends Held>(list: Item[]) => Item[]): void =>
  write(wallet, {
    utxos: how(wallet.utxos),
    ordinals: how(wallet.ordinals),
    sigils: how(wallet.sigils),
    unknown: how(wallet.unknown),
  })
