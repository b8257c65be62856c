// A payment lost its coin to another one that is in no block yet: a miner who has both may still choose the first. Other coins pay
// in its place only together with one that makes the first impossible. So it is never paid twice.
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

/** Other coins may pay, when one of these is among them. Until they do, the first payment may still be mined. */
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
 * What a failed hand-over means for the next try. One that stood in for another already waits for a block: a third one would have
 * to make both impossible.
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
  // Another coin of the first payment, or the change of the one that took its coin: that is the user's own, from another device.
  const left = wallet.utxos.filter(liesAt(new Set(selection.chosen.map(outpointOf))))
  const change = await changeOf(wallet, error.rival)
  takeIn(wallet, change)
  const paying = payingCoins(wallet, payers).filter(liesAt(new Set(change.map(outpointOf))))
  const coins = spendable([...left, ...paying], wallet.protectedSet)
  return coins.length > 0 ? new PayWithOneOf(error, coins, payment) : isOpen
}

/** The coins of the wallet that a payment of another device made, as far as this one has not spent them. */
async function changeOf(wallet: MasterWallet, txid: string): Promise<Coin[]> {
  const raw = await wallet.woc.rawTx(txid, 'now').catch(() => null)
  const outputs = raw === null ? [] : readTxHex(raw).outputs
  return outputs.flatMap(({ script, sats }, vout) => {
    const key = wallet.lookupKey(addressOfP2pkh(fromHex(script)) ?? '')
    return key && !wallet.spentByUs.has(`${txid}_${vout}`) ? newCoin(key, { txid, vout, satoshis: sats }) : []
  })
}
