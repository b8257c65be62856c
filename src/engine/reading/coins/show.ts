// Shows the coins of a read as soon as that is safe: money that turns out to carry an asset must not be spent.
import { oneSatKind } from '#chain/indexer/classify.ts'
import type { TxoRow } from '#chain/indexer/rows.ts'
import { ORDINAL_DUST_CEILING, outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { keepHolds, markHolds } from '../coin-holds.ts'
import { sinceStart } from '../pass.ts'
import type { CoinRead } from './read.ts'
import { takeCoins } from './take-coins.ts'

/** If there are more new coins than this, they are only shown once the asset lists are in. */
const ASKED_MAX = 200

/** Puts the coins into the wallet, where they replace the money that the balances had only reported. */
export function show(
  wallet: MasterWallet,
  { addresses, pass, first, gone }: CoinRead,
  coins: readonly Coin[],
  by: 'known' | 'outpoint' | 'lists',
): void {
  takeCoins(wallet, coins, addresses, pass, first, gone)
  for (const address of addresses) wallet.reading.delete(address)
  if (!first) return
  pass.ms.shown ??= sinceStart(pass)
  pass.coinsBy ??= by
}

/**
 * Shows the coins before the asset lists are in, if no coin is new or if the indexer can say what the new coins carry.
 * New coins too small to pay with don't count. Returns whether the coins were shown, and the indexer's answer.
 */
export async function showEarly(
  wallet: MasterWallet,
  read: CoinRead,
): Promise<{ shown: boolean; indexRows: ReadonlyMap<string, TxoRow> }> {
  const { pass, coins, checks, first } = read
  const known = new Map(wallet.utxos.map((coin) => [outpointOf(coin), coin]))
  const keep = (coin: Coin) => keepHolds(coin, known.get(outpointOf(coin)))
  const fresh = wallet.leaveOutSpent(
    coins.filter((coin) => coin.satoshis > ORDINAL_DUST_CEILING && !known.has(outpointOf(coin))),
  )
  if (fresh.length === 0) {
    show(wallet, read, coins.map(keep), 'known')
    pass.onUpdate?.()
    return { shown: true, indexRows: new Map() }
  }

  const none = { shown: false, indexRows: new Map() }
  if (!checks.running() || fresh.length > ASKED_MAX) return none
  const asked = wallet.indexSaid(fresh.map(outpointOf)).catch(() => null)
  const indexRows = await Promise.race([asked, checks.ended().then(() => null)])
  if (first) pass.ms.byOutpoint = sinceStart(pass)
  if (!indexRows) return none
  if (!checks.running()) return { shown: false, indexRows }
  const marked = coins.map((coin) => {
    const outpoint = outpointOf(coin)
    const row = indexRows.get(outpoint)
    return known.has(outpoint) || !row ? keep(coin) : markHolds(coin, oneSatKind(row) ?? undefined)
  })
  show(wallet, read, marked, 'outpoint')
  pass.onUpdate?.()
  return { shown: true, indexRows }
}
