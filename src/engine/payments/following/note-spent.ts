// What the wallet remembers of a payment that it has just sent, until the chain's services have caught up.
import type { Transaction, TransactionInput } from '@bsv/sdk'
import { ORDINAL_DUST_CEILING } from '#chain/payments/spendable.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { now } from '#common/clock.ts'
import { liesAt } from '../../holdings/lists.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import { SPENT_BY_US_MS, SPENT_LATELY_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { addressesIn, addressOfCoin } from './addresses-in.ts'
import { dropUnfollowed } from './followed.ts'
import { noteOwnCoins } from './own-tokens.ts'

/**
 * Remembers that a payment has spent its inputs. With `follow`, the wallet later checks whether the payment reached the
 * chain, and undoes it if not.
 */
export function noteSpent(wallet: MasterWallet, tx: Transaction, follow = true): void {
  const at = now()
  const inputs = spentOutpoints(tx)
  for (const outpoint of inputs) wallet.spentByUs.set(outpoint, at)
  for (const [outpoint, time] of wallet.spentByUs) if (at - time > SPENT_BY_US_MS) wallet.spentByUs.delete(outpoint)

  const paid = tx.inputs.flatMap(plainInput)
  if (follow && inputs.length > 0) {
    const addrs = [...new Set(paid.map(({ address }) => address))].filter((address) => wallet.lookupKey(address))
    wallet.ourPays.set(tx.id('hex'), { at, inputs, addrs, taken: 0, mined: 0, checks: 0 })
    dropUnfollowed(wallet)
    noteOwnCoins(wallet, tx, at)
    wallet.payCheckSoon()
  }

  for (const { address, sats } of paid)
    if (sats > 0) wallet.spentLately.set(address, [...(wallet.spentLately.get(address) ?? []), { sats, at }])
  for (const [address, notes] of wallet.spentLately) {
    const young = notes.filter((note) => at - note.at <= SPENT_LATELY_MS)
    if (young.length === 0) wallet.spentLately.delete(address)
    else if (young.length < notes.length) wallet.spentLately.set(address, young)
  }
  wallet.touch(tx, at)
}

/** The address that an input spends from, and how much. Empty if the spent output is unknown, or is no plain coin. */
export function plainInput({
  sourceTransaction,
  sourceOutputIndex,
}: TransactionInput): { address: string; sats: number }[] {
  const output = sourceTransaction?.outputs[sourceOutputIndex]
  const address = output ? addressOfCoin(output.lockingScript.toUint8Array()) : null
  return address ? [{ address, sats: output?.satoshis ?? 0 }] : []
}

/**
 * Marks the wallet's addresses that a payment spends from or pays. The next read looks at them even if their balances
 * are the same.
 */
export function touch(wallet: MasterWallet, tx: Transaction, at: number): void {
  const isSpent = liesAt(new Set(spentOutpoints(tx)))
  const mark = (address: string, odd: boolean) => {
    wallet.touched.set(address, at)
    if (odd) wallet.oddTouch.set(address, at)
  }
  for (const coin of wallet.utxos) if (isSpent(coin)) mark(coin.address, coin.holds !== undefined)
  for (const list of [wallet.ordinals, wallet.sigils, wallet.unknown])
    for (const item of list) if (isSpent(item)) mark(item.address, true)

  for (const { lockingScript, satoshis = 0 } of tx.outputs) {
    const script = lockingScript.toUint8Array()
    const isMoney = satoshis > ORDINAL_DUST_CEILING && addressOfP2pkh(script) !== null
    for (const address of addressesIn(script)) if (wallet.lookupKey(address)) mark(address, !isMoney)
  }
}
