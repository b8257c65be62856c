// Signs many payments. One transaction first makes a coin for each of them.
import type { Transaction } from '@bsv/sdk'
import { inputSatoshis, outputSatoshis } from '#chain/payments/fee.ts'
import { satoshisIn } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { breather, now } from '#common/clock.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { Coin, KeyEntry } from '#common/types/wallet.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { NotedPayment } from '../../records.ts'
import { scriptWish, unsureBefore } from '../sending/unsure.ts'
import { feeAllowance, payFromOne } from './one-coin-payment.ts'
import { splitCoins } from './split-coins.ts'

/** Satoshis that each payment's coin holds on top of the outputs and the expected fee. */
const SPARE = 60
const SPARE_WITHOUT_CHANGE = 1

export interface Child {
  /** The payment's place in the list. */
  index: number
  payment: NotedPayment
  /** Whether an earlier run may already have sent this payment. */
  isAgain: boolean
  /** Lets other payments take the coin of this payment. */
  release: () => void
}

interface Children {
  signed: Child[]
  /** The payments that could not be signed. */
  refused: { index: number; error: unknown }[]
  /** The transaction that made the coins; null when none was needed. */
  split: string | null
  /** The fee of the transaction that made the coins, in satoshis. */
  fee: number
}

interface Order {
  fromSourceIds?: readonly string[]
  asked?: Asked
  noChange?: boolean
  /** Called before coins are made. */
  onSplit: () => void
}

/**
 * Signs a transaction for each list of outputs. If an earlier run may already have sent the same payment, returns the
 * transaction of that run instead.
 */
export async function signChildren(
  wallet: MasterWallet,
  payments: readonly (readonly ScriptOutput[])[],
  { fromSourceIds, asked, noChange = false, onSplit }: Order,
): Promise<Children> {
  const wishes = payments.map((outputs) => scriptWish(outputs))
  const before = new Set<NotedPayment>()
  const signed = wishes.flatMap((wish, index): Child[] => {
    const payment = unsureBefore(wallet, wish, before)
    if (!payment) return []
    before.add(payment)
    return [{ index, payment, isAgain: true, release: () => {} }]
  })
  const known = new Set(signed.map(({ index }) => index))
  const fresh = payments.flatMap((outputs, index) => (known.has(index) ? [] : [{ index, outputs }]))
  if (fresh.length === 0) return { signed, refused: [], split: null, fee: 0 }

  onSplit()
  const feePerKb = wallet.feePerKb()
  const spare = noChange ? SPARE_WITHOUT_CHANGE : SPARE
  const amounts = fresh.map(({ outputs }) => satoshisIn(outputs) + feeAllowance(outputs, feePerKb, !noChange) + spare)
  const besides = new Set(signed.flatMap(({ payment }) => spentOutpoints(payment.tx)))
  const { tx: parent, home, fee, release } = await splitCoins(wallet, { amounts, besides, fromSourceIds, asked })
  const refused: Children['refused'] = []
  const breathe = breather()
  for (const [vout, { index, outputs }] of fresh.entries()) {
    await breathe()
    const free = release[vout] ?? (() => {})
    try {
      const tx = await payFromOne(wallet, { parent, vout, key: home }, outputs, { feePerKb, change: !noChange })
      const payment = paymentOf(tx, coinOf(parent, vout, home), outputs.length, JSON.stringify(wishes[index]))
      signed.push({ index, payment, isAgain: false, release: free })
    } catch (error) {
      free()
      refused.push({ index, error })
    }
  }
  return { signed, refused, split: parent.id('hex'), fee }
}

const coinOf = (parent: Transaction, vout: number, { address, path, sourceId }: KeyEntry): Coin => ({
  txid: parent.id('hex'),
  vout,
  satoshis: parent.outputs[vout]?.satoshis ?? 0,
  address,
  path,
  sourceId,
})

/** A signed payment, with what to book once it is out. */
function paymentOf(tx: Transaction, coin: Coin, changeFrom: number, request: string): NotedPayment {
  const { address, path, sourceId } = coin
  const total = inputSatoshis(tx)
  return {
    tx,
    request,
    at: now(),
    selection: { chosen: [coin], total, estimatedFee: total - outputSatoshis(tx) },
    change: { address, path, sourceId, from: changeFrom },
  }
}
