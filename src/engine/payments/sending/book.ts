// Writes payments that went out into the wallet's lists.
import type { Transaction } from '@bsv/sdk'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/** The outputs that a transaction spends, in input order. */
export const spentOutpoints = ({ inputs }: Transaction): string[] =>
  inputs.map(({ sourceTXID, sourceTransaction, sourceOutputIndex }) =>
    outpointOf({ txid: sourceTXID ?? sourceTransaction?.id('hex') ?? '', vout: sourceOutputIndex }),
  )

interface Place {
  txid: string
  vout: number
}

/** Tells whether something lies at one of these outputs. Most of a long list is answered by its txid alone. */
export function liesAt(outpoints: ReadonlySet<string>): (item: Place) => boolean {
  const txids = new Set([...outpoints].map((outpoint) => outpoint.split('_')[0]))
  return (item) => txids.has(item.txid) && outpoints.has(outpointOf(item))
}

/** Takes outputs off every list; a list without them stays the same. */
export function dropOutputs(wallet: MasterWallet, gone: ReadonlySet<string>): void {
  const isGone = liesAt(gone)
  const left = <Item extends Place>(list: Item[]): Item[] =>
    list.some(isGone) ? list.filter((item) => !isGone(item)) : list
  wallet.utxos = left(wallet.utxos)
  wallet.ordinals = left(wallet.ordinals)
  wallet.sigils = left(wallet.sigils)
  wallet.unknown = left(wallet.unknown)
}

/** What a payment spent leaves the lists, and its transaction need never be asked for. */
export function bookSpent(wallet: MasterWallet, tx: Transaction): void {
  wallet.woc.primeTxCache([[tx.id('hex'), tx.toHex()]])
  dropOutputs(wallet, new Set(spentOutpoints(tx)))
}

/** Writes the lists into the wallet file and tells the screens. */
export function saved(wallet: MasterWallet): void {
  wallet.snapshot()
  wallet.changed()
}
