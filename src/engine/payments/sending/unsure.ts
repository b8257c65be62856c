// Sends that may have gone out although every way to the miners failed. Sent again as it was, each goes out as the same
// transaction, also when the app was closed in between: so it never pays twice.
import { Transaction } from '@bsv/sdk'
import { now } from '#common/clock.ts'
import type { SendRequest } from '#common/types/payments.ts'
import type { UnsureRow } from '#common/types/wallet.ts'
import { OUR_PAYS_MS, UNSURE_MAX, UNSURE_SAVED_MAX_BYTES } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { UnsureSend } from '../../records.ts'
import { dropOldest } from '../following/drop-oldest.ts'
import { saved, spentOutpoints } from './book.ts'

/** Writes such a send down before the user hears of it. */
export function keepUnsure(wallet: MasterWallet, payment: UnsureSend): void {
  wallet.unsureSends.set(payment.tx.id('hex'), payment)
  dropOldest(wallet.unsureSends, UNSURE_MAX, now() - OUR_PAYS_MS)
  saved(wallet)
}

/** It went out, or never will. */
export function settleUnsure(wallet: MasterWallet, { tx }: UnsureSend): void {
  wallet.unsureSends.delete(tx.id('hex'))
  wallet.snapshot()
}

/** The same send, when it may have gone out before and no other payment has used its coins. */
export function unsureBefore(wallet: MasterWallet, request: SendRequest): UnsureSend | null {
  const text = JSON.stringify(request)
  const isOpen = ({ tx }: UnsureSend) => !spentOutpoints(tx).some((outpoint) => wallet.spentByUs.has(outpoint))
  return [...wallet.unsureSends.values()].find((payment) => payment.request === text && isOpen(payment)) ?? null
}

/** For the wallet file. What carries a large file stays out of it. */
export const unsureRows = ({ unsureSends }: MasterWallet): UnsureRow[] =>
  [...unsureSends.values()]
    .filter(({ tx }) => tx.toUint8Array().length <= UNSURE_SAVED_MAX_BYTES)
    .map(({ tx, ...payment }) => ({ ...payment, tx: tx.toHexEF() }))

/** Takes up what the wallet file holds; a row that cannot be read is left out. */
export function takeUnsure(wallet: MasterWallet, rows: readonly UnsureRow[]): void {
  for (const { tx, ...payment } of rows)
    try {
      const transaction = Transaction.fromHexEF(tx)
      wallet.unsureSends.set(transaction.id('hex'), { ...payment, tx: transaction })
    } catch {
      // An older or a damaged file.
    }
}
