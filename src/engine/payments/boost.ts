// Speeds up a transaction that is waiting for a block. The wallet sends to itself the coins that it got from the
// transaction, with a fee that covers both transactions.
import { LockingScript, Transaction } from '@bsv/sdk'
import { addCoinInputs, readCoinSources } from '#chain/payments/coin-inputs.ts'
import { planBoost } from '#chain/payments/fee.ts'
import { satoshisIn, spendable } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { outputAt, readTxHex } from '#chain/tx/read.ts'
import { Failure } from '#common/errors.ts'
import type { Coin } from '#common/types/wallet.ts'
import { saveLists } from '../holdings/lists.ts'
import { spend } from '../holdings/spend.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { keyAt } from './coin-keys.ts'
import { broadcastMove } from './following/broadcast.ts'
import { listChange } from './sending/change.ts'
import { askedNow, withCoins } from './with-coins.ts'

interface BoostResult {
  txid: string
  childFee: number
  /** The fee rate of both transactions together, in satoshis per 1,000 bytes. */
  effectiveRate: number
}

/** Transactions that paid the wallet and are not in a block yet. */
export function stuckTransactions(wallet: MasterWallet): { txid: string; satoshis: number; outputs: number }[] {
  const stuck = new Map<string, { txid: string; satoshis: number; outputs: number }>()
  for (const { txid, satoshis, unconfirmed } of wallet.utxos) {
    if (!unconfirmed) continue
    const known = stuck.get(txid) ?? { txid, satoshis: 0, outputs: 0 }
    stuck.set(txid, { txid, satoshis: known.satoshis + satoshis, outputs: known.outputs + 1 })
  }
  return [...stuck.values()]
}

export async function boostTransaction(wallet: MasterWallet, txid: string, multiplier = 3): Promise<BoostResult> {
  const choose = () => {
    const chosen = coinsOfOneSide(wallet, txid)
    if (chosen.length === 0)
      throw new Failure('not-found', 'That transaction has no unconfirmed output this wallet can spend.')
    return { chosen }
  }
  choose()
  const { front } = askedNow(wallet)
  const parent = await wallet.woc.rawTx(txid)
  const parentFee = await feePaidBy(wallet, parent)

  return withCoins(wallet, choose, async ({ chosen }) => {
    const { childFee, effectiveRate } = planBoost({
      parentBytes: parent.length / 2,
      parentFee,
      childInputs: chosen.length,
      targetFeePerKb: wallet.feePerKb() * Math.max(1, multiplier),
    })
    const total = satoshisIn(chosen)
    if (total <= childFee)
      throw new Failure(
        'invalid',
        `The unconfirmed output holds ${total} satoshis, which is not enough to pay a ${childFee} satoshi boost fee. ` +
          'Wait for the transaction to clear or drop out of the mempool.',
      )
    const home = await wallet.receiveAddress(wallet.hubSourceId(chosen[0]?.sourceId, front))
    const child = new Transaction()
    const sources = await readCoinSources(wallet.woc, chosen)
    addCoinInputs(child, chosen, sources, (coin) => keyAt(wallet, coin, 'No key material for that source.'))
    child.addOutput({ lockingScript: LockingScript.fromBinary(p2pkhScript(home.address)), satoshis: total - childFee })
    await child.sign()

    await broadcastMove(wallet, child)
    spend(wallet, child)
    listChange(wallet, child, home.address, [0])
    saveLists(wallet)
    return { txid: child.id('hex'), childFee, effectiveRate }
  })
}

/**
 * Returns the transaction's unconfirmed coins that may be spent together. Coins of a wallet that is kept apart are
 * never combined with others.
 */
function coinsOfOneSide(wallet: MasterWallet, txid: string): Coin[] {
  const coins = spendable(
    wallet.utxos.filter((coin) => coin.txid === txid && coin.unconfirmed),
    wallet.protectedSet,
  )
  const ids = [...new Set(coins.map(({ sourceId }) => sourceId))]
  const apart = wallet.apartSourceIds()
  const sides = [ids.filter((id) => !apart.has(id)), ...ids.map((id) => [id])]
  for (const side of sides) {
    const together = side.length > 0 ? wallet.notApart(coins, side) : []
    const own = together.filter(({ sourceId }) => side.includes(sourceId))
    if (own.length > 0) return own
  }
  return []
}

/** The fee that a transaction pays. An input that cannot be read counts as 0. */
async function feePaidBy(wallet: MasterWallet, hex: string): Promise<number> {
  const { inputs, outputs } = readTxHex(hex)
  const amounts = await Promise.all(
    inputs.map(async ({ txid, vout }) => {
      const source = await wallet.woc.rawTx(txid).catch(() => null)
      return source ? (outputAt(source, vout)?.sats ?? 0) : 0
    }),
  )
  const sum = (numbers: readonly number[]) => numbers.reduce((all, one) => all + one, 0)
  return Math.max(0, sum(amounts) - sum(outputs.map(({ sats }) => sats)))
}
