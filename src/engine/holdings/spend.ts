// Removes from the lists whatever has left the wallet.
import type { Transaction } from '@bsv/sdk'
import { outpointOf } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { liesAt, type Place } from './lists.ts'
import { unprotect } from './protect.ts'
import { writeOutputs } from './write.ts'

/** The outputs that a transaction spends, in input order. */
export const spentOutpoints = ({ inputs }: Transaction): string[] =>
  inputs.map(({ sourceTXID, sourceTransaction, sourceOutputIndex }) =>
    outpointOf({ txid: sourceTXID ?? sourceTransaction?.id('hex') ?? '', vout: sourceOutputIndex }),
  )

/** Removes a payment's inputs from the lists. Also caches its transaction, so that it need not be fetched. */
export function spend(wallet: MasterWallet, tx: Transaction): void {
  wallet.woc.primeTxCache([[tx.id('hex'), tx.toHex()]])
  spendOutputs(wallet, spentOutpoints(tx))
}

/** Removes spent outputs from the lists. A list that holds none of them stays the same object. */
export function spendOutputs(wallet: MasterWallet, outpoints: Iterable<string>): void {
  const isSpent = liesAt(new Set(outpoints))
  writeOutputs(wallet, <Item extends Place>(list: Item[]) =>
    list.some(isSpent) ? list.filter((item) => !isSpent(item)) : list,
  )
}

/**
 * Removes outputs from the lists because a service says that they are gone or never came. The next read looks at their
 * addresses again.
 */
export function letGo(wallet: MasterWallet, outpoints: Iterable<string>): void {
  const gone = new Set(outpoints)
  const isGone = liesAt(gone)
  const lists = [wallet.utxos, wallet.ordinals, wallet.sigils, wallet.unknown]
  for (const { address } of lists.flatMap((list) => list.filter(isGone))) lookAgain(wallet, address)
  spendOutputs(wallet, gone)
  unprotect(wallet, gone)
}

/** Makes the next read look at this address even if its balance is the same. */
export function lookAgain(wallet: MasterWallet, address: string): void {
  wallet.coinScans.delete(address)
  wallet.touched.set(address, now())
}
