// Asks the miners about new money from other people before a payment spends it. Explorers may list money that no miner
// takes, because its payer paid too small a fee or spent the coin twice. A payment that spends such money would be
// neither sent nor refused, and a second try with other coins could pay twice.
import { isTurnedDown } from '#chain/broadcast/turned-down.ts'
import { sourceTxids } from '#chain/payments/coin-inputs.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { within } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { areEnough, reserve, supposing } from '../holdings/reserve.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openUnsent } from './following/after-all.ts'

/** The most transactions to ask about for one choice of coins. */
const ASKED_MAX = 10
const SOURCE_MS = 2_000

/** The unconfirmed coins among these that came from other people. */
function newMoney(wallet: MasterWallet, coins: readonly Coin[]): Coin[] {
  const { ourPays, unsent } = wallet
  const isOwn = ({ txid, pendingChange }: Coin) =>
    pendingChange || ourPays.has(txid) || unsent.some((payment) => payment.txid === txid)
  // Don't doubt the coins of payments that were given up. The next payment has to spend one of them, so that the
  // earlier payment can't go out as well.
  const needed = new Set(openUnsent(wallet).flatMap(({ inputs }) => inputs))
  return coins.filter((coin) => coin.unconfirmed && !isOwn(coin) && !needed.has(outpointOf(coin)))
}

/**
 * Asks the miners about the new money among the chosen coins, if the payment can do without it. Returns the outpoints
 * of the coins that they refuse. If there are any, adds the wallet's other new money, as long as the remaining coins
 * are enough: a stranger may have sent hundreds of such coins. `asked` collects the txids that were asked about.
 */
export async function untakenAmong(
  wallet: MasterWallet,
  chosen: readonly Coin[],
  choose: () => unknown,
  asked: Set<string>,
): Promise<string[]> {
  const fresh = newMoney(wallet, chosen).filter(({ txid }) => !asked.has(txid))
  if (fresh.length === 0 || !areEnoughWithout(wallet, fresh, choose)) return []
  const txids = sourceTxids(fresh.toSorted((a, b) => b.satoshis - a.satoshis)).slice(0, ASKED_MAX)
  const answers = await Promise.all(
    txids.map(async (txid) => {
      const hex = await within(SOURCE_MS, wallet.woc.rawTx(txid), null).catch(() => null)
      return hex !== null && (await isTurnedDown(hex))
    }),
  )
  for (const txid of txids) asked.add(txid)
  const untaken = fresh.filter(({ txid }) => answers[txids.indexOf(txid)])
  if (untaken.length === 0) return []
  const isChosen = new Set(chosen.map(outpointOf))
  const next = newMoney(wallet, wallet.utxos).filter((coin) => !isChosen.has(outpointOf(coin)))
  const left = [...untaken, ...next]
  return (areEnoughWithout(wallet, left, choose) ? left : untaken).map(outpointOf)
}

const areEnoughWithout = (wallet: MasterWallet, coins: readonly Coin[], choose: () => unknown): boolean =>
  areEnough(() =>
    supposing(wallet, [], () => {
      reserve(wallet, coins.map(outpointOf))
      choose()
    }),
  )
