import { outpointOf } from '#chain/payments/spendable.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { Holding } from '../coin-holds.ts'
import type { ReadPass } from '../pass.ts'
import { type Holdings, holdingsAfter, resultAt } from './holdings.ts'

/** Maps the outpoints of coins at these addresses to what they hold besides money. */
export function identifyCoins(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
): Map<string, Holding> {
  return kindsOf(wallet, pass, addresses.map(holdingsAfter(wallet, pass)))
}

export function kindsOf(wallet: MasterWallet, pass: ReadPass, holdings: readonly Holdings[]): Map<string, Holding> {
  const kinds = new Map<string, Holding>()
  const marked = wallet.utxos.flatMap((coin) => (coin.holds ? [{ ...coin, holds: coin.holds }] : []))
  for (const coin of marked) if (!resultAt(pass, coin.address)) kinds.set(outpointOf(coin), coin.holds)
  for (const { ordinals, tokenOutpoints, unknown } of holdings) {
    for (const { outpoint } of ordinals) kinds.set(outpoint, 'ordinal')
    for (const outpoint of tokenOutpoints) kinds.set(outpoint, 'token')
    for (const { outpoint } of unknown) kinds.set(outpoint, 'unidentified')
  }
  // A coin that was marked as a token stays one: the indexer does not know tokens that only their own transactions
  // reveal.
  for (const coin of marked) if (coin.holds === 'token') kinds.set(outpointOf(coin), 'token')
  return kinds
}
