// What lies at the wallet's outputs. Everybody reads these lists; only this folder writes them.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { EngineState } from '../state.ts'

export type Lists = Pick<
  EngineState,
  'utxos' | 'ordinals' | 'sigils' | 'unknown' | 'tokens' | 'collections' | 'protectedSet' | 'held'
>

export interface Place {
  txid: string
  vout: number
}

/** An output that one of the wallet's keys holds. */
export interface Held extends Place {
  address: string
  sourceId: string
}

/** For this folder alone: what others need has a name of its own here, such as `takeIn` or `spend`. */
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

/** Tells whether something lies at one of these outputs. Most of a long list is answered by its txid alone. */
export function liesAt(outpoints: ReadonlySet<string>): (item: Place) => boolean {
  const txids = new Set([...outpoints].map((outpoint) => outpoint.split('_')[0]))
  return (item) => txids.has(item.txid) && outpoints.has(outpointOf(item))
}

/** Writes the lists into the wallet file and tells the screens. */
export function saved(wallet: MasterWallet): void {
  wallet.snapshot()
  wallet.changed()
}
