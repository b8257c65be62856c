// Coins set aside for payments that were signed but not sent. Somebody else may still hand such a payment to the
// miners, days later. So its coins stay set aside until it is sent, cancelled, or seen on the chain.
import { Transaction } from '@bsv/sdk'
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { count, number, record, text } from '#common/shape.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import type { HeldPayment, KeptPayment } from '#common/types/payments.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { KeptRow } from '#common/types/wallet-file.ts'
import { Change, Coins, fitting } from '../contents/saved-rows.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { noteUnsent } from '../payments/following/after-all.ts'

const rowsOf = ({ contents }: MasterWallet): readonly KeptRow[] => contents.kept ?? []

const write = (wallet: MasterWallet, rows: KeptRow[]): void => {
  wallet.contents.kept = rows
}

/** Notes a prepared payment in the wallet file, so that its coins stay set aside after the app was closed. */
export function keepPrepared(
  wallet: MasterWallet,
  { reference, fee }: HeldPayment,
  paid: Pick<KeptPayment, 'to' | 'satoshis'>,
): void {
  const entry = wallet.prepared.get(reference)
  if (!entry) throw new Failure('not-found', 'No prepared transaction under that reference.')
  const { tx, chosen, change } = entry
  write(wallet, [{ reference, fee, ...paid, at: now(), tx: tx.toHexEF(), chosen, change }, ...rowsOf(wallet)])
}

/**
 * Removes the note that keeps a signed payment's coins set aside. Call this after the payment was sent or cancelled.
 */
export const forgetKept = (wallet: MasterWallet, reference: string): void =>
  write(
    wallet,
    rowsOf(wallet).filter((row) => row.reference !== reference),
  )

/**
 * Cancels a payment that was signed but not sent, and frees its coins. Whoever received it can still send it, so the
 * next payment will spend one of the same coins: then only one of the two can count.
 */
export function cancelKept(wallet: MasterWallet, reference: string): void {
  const row = rowsOf(wallet).find((one) => one.reference === reference)
  const txid = wallet.prepared.get(reference)?.tx.id('hex')
  forgetKept(wallet, reference)
  if (!row || !txid) return
  const { satoshis: sent, at: paidAt, chosen } = row
  const addrs = [...new Set(chosen.map(({ address }) => address))]
  noteUnsent(wallet, { txid, sent, why: 'let go', paidAt, inputs: chosen.map(outpointOf), addrs })
  wallet.snapshot()
}

/** Newest first. */
export const keptPayments = (wallet: MasterWallet): KeptPayment[] =>
  rowsOf(wallet).flatMap(({ reference, fee, to, satoshis, at }) => {
    const tx = wallet.prepared.get(reference)?.tx
    return tx ? [{ reference, fee, to, satoshis, at, txid: tx.id('hex'), rawTx: tx.toHex() }] : []
  })

/** The outpoints of all coins set aside for signed payments that can be passed on by radio. */
export const keptCoins = (wallet: MasterWallet): Set<string> =>
  new Set(rowsOf(wallet).flatMap(({ chosen }) => chosen.map(outpointOf)))

const Kept = record({ reference: text, tx: text, to: text, satoshis: count, at: number, chosen: Coins, change: Change })

/**
 * Restores the signed but unsent payments from the wallet file, except those that can't be read. A payment stays even
 * if its wallet was removed: whoever received it can still send it.
 */
export function restoreKept(wallet: MasterWallet): void {
  const read = fitting(wallet.contents.kept, Kept).filter(({ reference, tx, chosen, change, at }) => {
    try {
      wallet.prepared.set(reference, { tx: Transaction.fromHexEF(tx), chosen, change, owned: [], at })
      return true
    } catch {
      return false
    }
  })
  if (wallet.contents.kept !== undefined) write(wallet, read)
}

/**
 * Finds signed payments that somebody else has handed to the miners, and notes that they went out. Only asks about
 * those with coins that the wallet no longer lists.
 */
export async function settleKept(wallet: MasterWallet): Promise<void> {
  const listed = new Set(wallet.utxos.map(outpointOf))
  const moved = rowsOf(wallet).filter(({ chosen }) => chosen.some((coin) => !listed.has(outpointOf(coin))))
  for (const { reference } of moved) {
    const tx = wallet.prepared.get(reference)?.tx
    if (!tx || !(await wallet.networkHas(tx.id('hex'), 'later'))) continue
    wallet.noteSpent(tx)
    forgetKept(wallet, reference)
    wallet.discardPrepared(reference)
    wallet.snapshot()
    wallet.changed()
  }
}

/**
 * If a payment failed for lack of coins while some are set aside for unsent payments, returns an error that also says
 * how much those are worth. Returns any other error as it is.
 */
export function keptCouldPay(wallet: MasterWallet, error: unknown, isAsked: (coin: Coin) => boolean): unknown {
  if (codeOf(error) !== 'short-of-coins' || !(error instanceof Failure)) return error
  const coins = rowsOf(wallet).flatMap(({ chosen }) => chosen.filter(isAsked))
  if (coins.length === 0) return error
  const kept = bsvDecimalText(satoshisIn(coins))
  return new Failure(
    error.code,
    `${error.message} ${kept} BSV is set aside for a payment that you signed but did not send: send it or let it go first.`,
    { cause: error },
  )
}
