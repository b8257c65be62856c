// Books payments that went out, including those whose answer never arrived.
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { listOf } from '../../contents/saved-rows.ts'
import { keepOutline } from '../../history/kept-page.ts'
import { saveLists } from '../../holdings/lists.ts'
import { spend, spentOutpoints } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { NotedPayment } from '../../records.ts'
import { refuseAfterAll } from '../following/after-all.ts'
import { listChange } from './change.ts'
import { payeeOf } from './in-short.ts'
import { openPayments, takenUnsaved } from './journal.ts'

export function bookSent(wallet: MasterWallet, payment: NotedPayment): void {
  wallet.noteSpent(payment.tx)
  book(wallet, payment, payeeOf(payment))
}

/**
 * Books a payment that went out, and whose inputs are already noted as spent. `to` is the address that a plain send
 * pays. Returns the satoshis of the change, without the extra change output of some purchases (`cushion`).
 */
export function book(wallet: MasterWallet, { tx, change }: Pick<NotedPayment, 'tx' | 'change'>, to?: string): number {
  spend(wallet, tx)
  keepOutline(wallet, tx.id('hex'))
  // In a plain send, the change comes after the first output.
  const back = change ? wallet.registerChange(tx, change.address, change.from ?? 1) : 0
  if (!change) wallet.noteSent(tx)
  if (change?.cushion !== undefined) listChange(wallet, tx, change.address, [change.cushion])
  // If the payment went to another wallet in the app, list it there, so that the money stays in sight.
  if (to) listChange(wallet, tx, to, [0])
  return back
}

/** Books payments that the miners took, but that were not in the wallet file yet when the app ended. */
export function bookTaken(wallet: MasterWallet): void {
  const { contents } = wallet
  for (const payment of takenUnsaved(wallet)) {
    wallet.journal.delete(payment.tx.id('hex'))
    bookSent(wallet, payment)
    if (payment.payee) contents.payees = [payment.payee, ...listOf(contents.payees)]
  }
}

/**
 * Call this before coins pay for anything. Asks whether earlier payments without an answer went out, and books those
 * that did. Returns which of the coins they have spent, and which they may have spent. `isSilent` means that the
 * network gave no answer a moment ago: then it is not asked about these payments. Throws if a payment that was given up
 * went out after all.
 */
export async function askWhatSpends(
  wallet: MasterWallet,
  coins: readonly Coin[],
  isSilent = false,
): Promise<{ gone: string[]; unknown: string[] }> {
  const asked = new Set(coins.map(outpointOf))
  await refuseAfterAll(wallet, asked)
  const found = { gone: [] as string[], unknown: [] as string[] }
  const open = openPayments(wallet).flatMap((payment) => {
    const spends = spentOutpoints(payment.tx).filter((outpoint) => asked.has(outpoint))
    return spends.length > 0 ? [{ payment, spends }] : []
  })
  const has = ({ tx }: NotedPayment) => (isSilent ? null : wallet.networkHas(tx.id('hex'), 'now'))
  const answers = await Promise.all(open.map(({ payment }) => has(payment)))
  for (const [place, { payment, spends }] of open.entries()) {
    const isOut = answers[place]
    if (isOut) bookSent(wallet, payment)
    if (isOut !== false) found[isOut ? 'gone' : 'unknown'].push(...spends)
  }
  if (found.gone.length > 0) saveLists(wallet)
  return found
}
