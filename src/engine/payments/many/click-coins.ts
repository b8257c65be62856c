// Small coins that each pay for one click of the word race. For some minutes after a click, other payments don't take
// them, unless the user sends everything.
import { outpointOf, satoshisIn } from '#chain/payments/spendable.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ClickCoin } from '../../records.ts'
import { askedNow } from '../with-coins.ts'
import { splitCoins } from './split-coins.ts'

/** How many extra coins to make for later clicks: as many as are missing now, within these limits. */
const SPARE = { least: 20, most: 200 }
const SATS_BEYOND_DEAREST_CLICK = 3

interface ReservedClickCoins {
  /** One coin for each click, or fewer if there is a `failure`. */
  coins: ClickCoin[]
  fee: number
  tipped: number
  /** The error that kept the wallet from making enough coins. */
  failure?: unknown
}

/**
 * Reserves a coin for each of these clicks. Uses coins from earlier runs first, if the same tips were paid for them or no
 * tips are due now. Then makes new ones.
 */
export async function reserveClickCoins(
  wallet: MasterWallet,
  costs: readonly number[],
  tips: readonly ScriptOutput[],
): Promise<ReservedClickCoins> {
  const paid = tipsPaid(tips)
  const held = new Set(wallet.utxos.map(outpointOf))
  wallet.clickCoins = wallet.clickCoins.filter(
    (coin) => coin.inUse || (held.has(outpointOf(coin)) && (!paid || coin.paid === paid)),
  )
  const kept: ClickCoin[] = []
  for (const cost of costs) {
    const coin = wallet.clickCoins.find((one) => !one.inUse && one.satoshis >= cost)
    if (!coin) break
    coin.inUse = true
    kept.push(coin)
  }
  const missing = costs.length - kept.length
  if (missing === 0) return { coins: kept, fee: 0, tipped: 0 }

  const spare = Math.min(SPARE.most, Math.max(SPARE.least, missing))
  try {
    const split = await wallet.splitForClicks(
      missing + spare,
      Math.max(...costs) + SATS_BEYOND_DEAREST_CLICK,
      wallet.appSpendingSourceIds(),
      tips,
    )
    for (const coin of split.coins.slice(missing)) coin.inUse = false
    return { coins: [...kept, ...split.coins.slice(0, missing)], fee: split.fee, tipped: split.tipped }
  } catch (failure) {
    if (kept.length === 0) throw failure
    return { coins: kept, fee: 0, tipped: 0, failure }
  }
}

const tipsPaid = (tips: readonly ScriptOutput[]): string =>
  tips.map(({ lockingScript, satoshis }) => `${lockingScript}:${satoshis}`).join('|')

interface ClickSplit {
  coins: ClickCoin[]
  fee: number
  tipped: number
}

/**
 * Makes coins for clicks, and pays the tips once for each coin. Calls run one after the other. The new coins are marked
 * as in use until the caller changes that.
 */
export function splitForClicks(
  wallet: MasterWallet,
  count: number,
  coinSatoshis: number,
  fromSourceIds: readonly string[],
  tips: readonly ScriptOutput[] = [],
): Promise<ClickSplit> {
  const asked = askedNow(wallet, fromSourceIds)
  const split = async (): Promise<ClickSplit> => {
    const extra = tips.map((tip) => ({ ...tip, satoshis: tip.satoshis * count }))
    const amounts = Array.from({ length: count }, () => coinSatoshis)
    const { tx, fee, release } = await splitCoins(wallet, { amounts, extra, fromSourceIds, asked, listCoins: true })
    const txid = tx.id('hex')
    const paid = tipsPaid(tips)
    const coins = amounts.map((satoshis, vout) => ({ txid, vout, satoshis, parent: tx, paid, inUse: true }))
    wallet.clickCoins = [...wallet.clickCoins, ...coins]
    for (const free of release) free()
    return { coins, fee, tipped: satoshisIn(extra) }
  }
  const run = wallet.clickSplit.then(split, split)
  wallet.clickSplit = run
  return run
}
