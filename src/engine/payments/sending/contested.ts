// Decides how to pay again if another payment has taken one of the coins. Until that payment is in a block, a miner may
// still choose ours. So the wallet only pays again with a coin that makes our first payment impossible, and nobody is
// paid twice.
import { outpointOf, spendable } from '#chain/payments/spendable.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex } from '#common/bytes.ts'
import { Contested, Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { liesAt } from '../../holdings/lists.ts'
import { newCoin, takeIn } from '../../holdings/take-in.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { SignedSend } from '../../records.ts'
import { payingCoins } from '../with-coins.ts'

/**
 * Thrown if the wallet may pay again, provided that it spends one of `coins`. Until it does, the `first` payment may
 * still be mined.
 */
export class PayWithOneOf extends Failure {
  readonly coins: ReadonlySet<string>
  readonly first: SignedSend

  constructor(cause: Contested, coins: readonly Coin[], first: SignedSend) {
    super(cause.code, cause.message, { cause })
    this.coins = new Set(coins.map(outpointOf))
    this.first = first
  }
}

/**
 * Returns the error to throw after a payment could not be sent. A `Contested` error becomes a `PayWithOneOf` if the
 * wallet may pay again right away. Otherwise, the user has to wait for a block. After a second try, that is always so:
 * a third payment would have to make both earlier ones impossible.
 */
export async function afterContest(
  wallet: MasterWallet,
  payment: SignedSend,
  { payers, isFirst }: { payers: readonly string[]; isFirst: boolean },
  error: unknown,
): Promise<unknown> {
  if (!(error instanceof Contested)) return error
  const { tx, selection } = payment
  const isOpen = new Failure('outcome-unknown', error.message, { cause: error, txid: tx.id('hex') })
  if (!isFirst) return isOpen
  // The payee must not be paid twice, so the new payment has to make the first one impossible. It does if it spends
  // another coin of the first one, or the change of the rival that took a coin from it. The wallet only has that change
  // if the rival came from another of the user's devices.
  const left = wallet.utxos.filter(liesAt(new Set(selection.chosen.map(outpointOf))))
  const change = await changeOf(wallet, error.rival)
  takeIn(wallet, change)
  const paying = payingCoins(wallet, payers).filter(liesAt(new Set(change.map(outpointOf))))
  const coins = spendable([...left, ...paying], wallet.protectedSet)
  return coins.length > 0 ? new PayWithOneOf(error, coins, payment) : isOpen
}

/** The wallet's coins that a payment from another device made, without those that this device has spent. */
async function changeOf(wallet: MasterWallet, txid: string): Promise<Coin[]> {
  const raw = await wallet.woc.rawTx(txid, 'now').catch(() => null)
  const outputs = raw === null ? [] : readTxHex(raw).outputs
  return outputs.flatMap(({ script, sats }, vout) => {
    const key = wallet.lookupKey(addressOfP2pkh(fromHex(script)) ?? '')
    return key && !wallet.spentByUs.has(`${txid}_${vout}`) ? newCoin(key, { txid, vout, satoshis: sats }) : []
  })
}
