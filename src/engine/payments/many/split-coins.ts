// One transaction that makes a coin for each of many payments.
import { LockingScript, Transaction } from '@bsv/sdk'
import { addCoinInputs, readCoinSources } from '#chain/payments/coin-inputs.ts'
import { inputSatoshis, outputSatoshis, settleChange } from '#chain/payments/fee.ts'
import { type CoinSelection, selectCoins } from '#chain/payments/select-coins.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Asked } from '#chain/wallet.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { saveLists } from '../../holdings/lists.ts'
import { chooseForUser, reserve } from '../../holdings/reserve.ts'
import { spend } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keyAt } from '../coin-keys.ts'
import { outlinesFirst } from '../outlines-first.ts'
import { noteTaken } from '../sending/journal.ts'
import { coinsOfUnsent } from '../spent.ts'
import { askedNow, payingCoins, withCoins } from '../with-coins.ts'
import { checkPlaces, lockOf } from './one-coin-payment.ts'

const OUTPUT_BYTES = 34

interface SplitOrder {
  /** Satoshis of each coin. */
  amounts: readonly number[]
  /** Other outputs to pay in the same transaction. */
  extra?: readonly ScriptOutput[]
  fromSourceIds?: readonly string[]
  /** Coins that payments from an earlier run spend. This payment only takes them if other coins are not enough. */
  besides?: ReadonlySet<string>
  /**
   * Which wallets pay, as `askedNow` noted when the user asked for the payment. Set this if you have waited for
   * anything since then.
   */
  asked?: Asked
  /** Whether to list the new coins in the wallet right away, and not only the change. */
  listCoins?: boolean
}

interface Split {
  /** The transaction that makes the coins: they are its first outputs. */
  tx: Transaction
  /** The address that holds the coins. */
  home: KeyEntry
  fee: number
  /** One function for each coin, which lets other payments take it. */
  release: (() => void)[]
}

const sum = (numbers: readonly number[]): number => numbers.reduce((total, one) => total + one, 0)

/**
 * Makes the coins and sends their transaction. No other payment takes one of the coins until its function in `release`
 * is called.
 */
export function splitCoins(wallet: MasterWallet, order: SplitOrder): Promise<Split> {
  const { payers, front } = order.asked ?? askedNow(wallet, order.fromSourceIds)
  return withCoins(
    wallet,
    () => choiceFor(wallet, order, payers),
    async (selection) => {
      const home = await homeOf(wallet, selection.chosen[0]?.sourceId, front)
      const tx = await build(wallet, order, selection, home)
      const txid = tx.id('hex')
      const release = order.amounts.map((_, vout) => reserve(wallet, [outpointOf({ txid, vout })]))
      try {
        await wallet.broadcastTx(tx)
      } catch (error) {
        for (const free of release) free()
        throw error
      }
      spend(wallet, tx)
      wallet.registerChange(tx, home.address, order.listCoins ? 0 : order.amounts.length)
      saveLists(wallet)
      const change = { address: home.address, path: home.path, sourceId: home.sourceId, from: 0 }
      noteTaken(wallet, [{ tx, selection, change, request: '', at: now() }])
      return { tx, home, release, fee: inputSatoshis(tx) - outputSatoshis(tx) }
    },
  )
}

function choiceFor(
  wallet: MasterWallet,
  { amounts, extra = [], fromSourceIds, besides }: SplitOrder,
  payers: readonly string[],
): CoinSelection {
  const pool = payingCoins(wallet, payers)
  const options = {
    target: sum(amounts) + sum(extra.map(({ satoshis }) => satoshis)),
    feePerKb: wallet.feePerKb(),
    protectedOutpoints: wallet.protectedSet,
    extraBytes: OUTPUT_BYTES * (amounts.length + extra.length) + 100,
  }
  try {
    const choose = (taken: ReadonlySet<string>) => {
      const coins = pool.filter((coin) => !taken.has(outpointOf(coin)))
      return selectCoins(coins, { ...options, oneOf: coinsOfUnsent(wallet, coins) })
    }
    return chooseForUser(wallet, choose, besides)
  } catch (error) {
    throw wallet.othersCouldPay(error, fromSourceIds, payers)
  }
}

/** The wallet's own address where it takes change; throws if it has none. */
export async function homeOf(wallet: MasterWallet, sourceId?: string, front?: string): Promise<KeyEntry> {
  const { address } = await wallet.receiveAddress(wallet.hubSourceId(sourceId, front))
  const key = wallet.lookupKey(address)
  if (!key || !wallet.material.has(key.sourceId))
    throw new Failure('not-found', 'This wallet has no address of its own to take the change.')
  return key
}

async function build(
  wallet: MasterWallet,
  { amounts, extra = [] }: SplitOrder,
  { chosen }: CoinSelection,
  home: KeyEntry,
): Promise<Transaction> {
  const sources = await readCoinSources(outlinesFirst(wallet), chosen)
  const tx = new Transaction()
  addCoinInputs(tx, chosen, sources, (coin) => keyAt(wallet, coin))
  const lock = lockOf(home.address)
  for (const satoshis of amounts) tx.addOutput({ lockingScript: lock, satoshis })
  for (const { lockingScript, satoshis } of extra)
    tx.addOutput({ lockingScript: LockingScript.fromHex(lockingScript), satoshis })
  tx.addOutput({ lockingScript: lock, change: true })
  await settleChange(tx, wallet.feePerKb())
  await tx.sign()
  checkPlaces(tx, extra, amounts.length)
  return tx
}
