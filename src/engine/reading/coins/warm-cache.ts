// Fetches the transactions behind the coins that will probably pay next, so that most payments need not wait for them.
import { ORDINAL_DUST_CEILING } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { largeAmong } from '../../history/transactions.ts'
import type { MasterWallet } from '../../master-wallet.ts'

const COINS_MAX = 24
const LARGEST = 16
const SMALLEST = 8
/** Smaller coins seldom pay alone. */
const SMALL_FROM = 5_000
const FETCH_MAX = 60

/** The coins of one wallet that will probably pay next: the largest, and the smallest that still pay something. */
function likelyToPay(coins: readonly Coin[]): readonly Coin[] {
  if (coins.length <= COINS_MAX) return coins
  const sorted = coins.toSorted((a, b) => b.satoshis - a.satoshis)
  const rest = sorted.slice(LARGEST).filter(({ satoshis }) => satoshis >= SMALL_FROM)
  return [...sorted.slice(0, LARGEST), ...rest.slice(-SMALLEST)]
}

export function prefetchParents(wallet: MasterWallet): void {
  const { utxos, woc } = wallet
  const bySource = new Map<string, Coin[]>()
  for (const coin of utxos) {
    if (coin.satoshis <= ORDINAL_DUST_CEILING || coin.holds || coin.protected) continue
    const coins = bySource.get(coin.sourceId)
    if (coins) coins.push(coin)
    else bySource.set(coin.sourceId, [coin])
  }
  const txids = new Set([...bySource.values()].flatMap(likelyToPay).map(({ txid }) => txid))
  const wanted = [...txids].filter((txid) => woc.readTx(txid) === undefined).slice(0, FETCH_MAX)
  if (wanted.length > 0) void fetchSmall(wallet, wanted).catch(() => {})
}

/** Leaves out large files: anybody can send one, and each unlock would fetch it again. */
async function fetchSmall(wallet: MasterWallet, txids: readonly string[]): Promise<void> {
  const { woc } = wallet
  await woc.weigh(txids)
  const large = largeAmong(wallet, txids)
  await woc.rawTxsBulk(
    txids.filter((txid) => !large.has(txid)),
    'later',
  )
}
