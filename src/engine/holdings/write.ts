// Writes the wallet's lists. Nobody outside this folder may import it: what others need has a name of its own here, such as
// `takeIn` or `spend`.
import type { MasterWallet } from '../master-wallet.ts'
import type { Held, Lists } from './lists.ts'

export function write(wallet: MasterWallet, lists: Partial<Lists>): void {
  Object.assign(wallet, lists)
}

/** Writes each list of single outputs as `how` gives it. */
export const writeOutputs = (wallet: MasterWallet, how: <Item extends Held>(list: Item[]) => Item[]): void =>
  write(wallet, {
    utxos: how(wallet.utxos),
    ordinals: how(wallet.ordinals),
    sigils: how(wallet.sigils),
    unknown: how(wallet.unknown),
  })
