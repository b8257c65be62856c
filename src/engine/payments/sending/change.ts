// Books the change of a payment, and notes what the payment sent away.
import type { Transaction } from '@bsv/sdk'
import { outpointOf, satoshisIn, spendable } from '#chain/payments/spendable.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { now } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { newCoin, takeIn } from '../../holdings/take-in.ts'
import { JUST_SENT_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { plainInput } from '../following/note-spent.ts'

/** Once the wallet has this many coins of about the wanted size, change is no longer split. */
const SPLIT_UNTIL_HELD = 8

interface ChangePlan {
  /** How many outputs of `pieceSatoshis` to split off the change. */
  pieces: number
  pieceSatoshis: number
}

/** How to split large change, so that later payments don't have to wait for each other's change. */
export function changePlan(wallet: MasterWallet, change: number): ChangePlan {
  const size = Math.max(0, Math.floor(wallet.settings.changeSplit.pieceSatoshis))
  const most = Math.max(0, Math.floor(wallet.settings.changeSplit.maxPieces))
  if (!size || !most || change <= 2 * size) return { pieces: 0, pieceSatoshis: size }
  const held = spendable(wallet.utxos, wallet.protectedSet).filter(
    ({ satoshis }) => satoshis >= size / 2 && satoshis <= 2 * size,
  ).length
  const pieces = Math.max(0, Math.min(most, Math.floor(change / size) - 1, SPLIT_UNTIL_HELD - held))
  return { pieces, pieceSatoshis: size }
}

/**
 * Notes what a payment sent away, and lists its change: the outputs from `fromIndex` on that pay `changeAddress`.
 * Returns the satoshis that came back.
 */
export function registerChange(
  wallet: MasterWallet,
  tx: Transaction,
  changeAddress: string,
  fromIndex: number,
): number {
  wallet.noteSent(tx, changeAddress)
  const outputs = tx.outputs.map((_, index) => index).slice(fromIndex)
  return listChange(wallet, tx, changeAddress, outputs)
}

/**
 * Lists those of the given outputs that pay the change address, without waiting for the chain. Returns their satoshis.
 */
export function listChange(
  wallet: MasterWallet,
  tx: Transaction,
  changeAddress: string,
  outputs: readonly number[],
): number {
  const key = wallet.lookupKey(changeAddress)
  if (!key) return 0
  const txid = tx.id('hex')
  const coins = outputs.flatMap((vout): Coin[] => {
    const output = tx.outputs[vout]
    if (!output?.satoshis || addressOfP2pkh(output.lockingScript.toUint8Array()) !== changeAddress) return []
    // If a payment is booked late, its change may already be spent.
    if (wallet.spentByUs.has(outpointOf({ txid, vout }))) return []
    const coin = newCoin(key, { txid, vout, satoshis: output.satoshis })
    return [{ ...coin, standard: true, pendingChange: true, createdAt: now() }]
  })
  takeIn(wallet, coins)
  return satoshisIn(coins)
}

/** Remembers what a payment sent to others, and to whom, for at least an hour while the wallet is open. */
export function noteSent(wallet: MasterWallet, tx: Transaction, changeAddress?: string): void {
  const at = now()
  let sent = 0
  let counterparty: string | null = null
  for (const { lockingScript, satoshis = 0 } of tx.outputs) {
    const address = addressOfP2pkh(lockingScript.toUint8Array())
    if (address !== null && (address === changeAddress || wallet.lookupKey(address))) continue
    sent += satoshis
    counterparty ??= address
  }
  const from = [...new Set(tx.inputs.flatMap(plainInput).map(({ address }) => address))]
  wallet.justSent.set(tx.id('hex'), { at, sent, counterparty, from })
  for (const [txid, note] of wallet.justSent) if (at - note.at > JUST_SENT_MS) wallet.justSent.delete(txid)
}
