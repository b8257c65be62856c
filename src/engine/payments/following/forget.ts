// Undoes a payment that did not get onto the chain.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { UnsentPayment } from '#common/types/wallet.ts'
import { letGo, lookAgain } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { strikeUndone } from '../sending/journal.ts'
import { noteUnsent } from './after-all.ts'

/**
 * Takes back what the wallet noted of a payment: frees its coins, drops the outputs that it made, and tells the user.
 */
export function forgetPayment(wallet: MasterWallet, txid: string, why: UnsentPayment['why']): void {
  const payment = wallet.ourPays.get(txid)
  if (!payment) return
  wallet.ourPays.delete(txid)
  strikeUndone(txid)
  for (const outpoint of payment.inputs) wallet.spentByUs.delete(outpoint)
  for (const address of payment.addrs) {
    const left = (wallet.spentLately.get(address) ?? []).filter(({ at }) => at !== payment.at)
    if (left.length > 0) wallet.spentLately.set(address, left)
    else wallet.spentLately.delete(address)
  }

  const lists = [wallet.utxos, wallet.ordinals, wallet.sigils, wallet.unknown]
  const made = lists.flatMap((list) => list.filter((item) => item.txid === txid))
  const isMade = (outpoint: string) => outpoint.startsWith(`${txid}_`)
  letGo(wallet, [...made.map(outpointOf), ...[...wallet.protectedSet].filter(isMade)])
  for (const notes of [wallet.ownCoins, wallet.sigilsTold])
    for (const outpoint of notes.keys()) if (isMade(outpoint)) notes.delete(outpoint)
  for (const [key, move] of wallet.tokenMoves) if (move.txid === txid) wallet.tokenMoves.delete(key)
  for (const address of payment.addrs) lookAgain(wallet, address)

  const sent = wallet.justSent.get(txid)?.sent ?? 0
  const { at: paidAt, inputs, addrs } = payment
  wallet.justSent.delete(txid)
  wallet.woc.forgetTx(txid)
  wallet.woc.outlines.delete(txid)
  noteUnsent(wallet, { txid, sent, why, paidAt, inputs, addrs })
  wallet.changed()

  // Also forget the payments that spent outputs of this one: without it, they can't be on the chain.
  for (const [other, { inputs }] of [...wallet.ourPays]) if (inputs.some(isMade)) wallet.forgetPayment(other, why)
}
