/*
 * Turns the wallet's unspent outputs into a listing for pages. `spendable` first sifts them
 * against the protected set, then only coins of the sources open to apps remain, and `pageOf` cuts
 * out the part that was asked for.
 */
import { spendable } from '#chain/payments/spendable.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import { type PageArgs, pageOf } from '../page-args.ts'
import type { AppWalletState } from '../state.ts'
import type { Listing } from './listing.ts'

/** Lists the money that apps may spend. */
export function listCoins({ wallet }: AppWalletState, args: PageArgs): Listing {
  const sources = wallet.appSpendingSourceIds()
  const coins = spendable(wallet.state().utxos, wallet.protectedSet).filter(({ sourceId }) =>
    sources.includes(sourceId),
  )
  // Each script is built from the coin's own address without reading the chain, so this page needs
  // no `longestPage` limit.
  const scripts = pick(args, 'include') === 'locking scripts'
  // Counted before paging: with 25 coins and no `limit`, the page has 10 entries and the total
  // says 25.
  return {
    totalOutputs: coins.length,
    outputs: pageOf(coins, args).map(({ txid, vout, satoshis, address }) => ({
      outpoint: `${txid}.${vout}`,
      satoshis,
      ...(scripts && { lockingScript: toHex(p2pkhScript(address)) }),
      spendable: true,
      tags: [],
      labels: [],
    })),
  }
}
