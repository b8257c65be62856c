// The lists of what the wallet holds. Anyone may read them; only this folder writes them.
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

/** Returns a function that tells whether an item lies at one of these outputs. */
export function liesAt(outpoints: ReadonlySet<string>): (item: Place) => boolean {
  const txids = new Set([...outpoints].map((outpoint) => outpoint.split('_')[0]))
  return (item) => txids.has(item.txid) && outpoints.has(outpointOf(item))
}

/** Writes the lists into the wallet file and tells the screens. */
export function saveLists(wallet: MasterWallet): void {
  wallet.snapshot()
  wallet.changed()
}
