import type { Transaction } from '@bsv/sdk'
import { outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { spentOutpoints } from '../../holdings/spend.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { openPayments } from '../../payments/sending/journal.ts'
import { trulyGone } from '../left-out.ts'
import type { Listing } from '../pass.ts'

/**
 * Returns the outpoints of recent change that is gone. Mostly it was spent by another device with the same phrase, or
 * by a payment that got no answer. `funded` are the addresses that may hold money.
 */
export async function spentChange(
  wallet: MasterWallet,
  addresses: readonly string[],
  funded: ReadonlySet<string>,
  listings: ReadonlyMap<string, Listing>,
): Promise<string[]> {
  const { utxos } = wallet
  const read = new Set(addresses)
  const wentOut = openPayments(wallet).filter(({ tx }) => isListed(tx, listings))
  const byUnsure = new Set(wentOut.flatMap(({ tx }) => spentOutpoints(tx)))
  const spent: string[] = []
  const missing: Coin[] = []
  for (const coin of utxos) {
    if (!coin.pendingChange || !read.has(coin.address)) continue
    const outpoint = outpointOf(coin)
    const listing = listings.get(coin.address)
    if (listing?.spent.has(outpoint) || byUnsure.has(outpoint)) spent.push(outpoint)
    else if (listing ? !listing.seen.has(outpoint) : !funded.has(coin.address)) missing.push(coin)
  }
  return [...spent, ...(await trulyGone(wallet, missing))]
}

/** Whether the lists show an output of this transaction, which proves that the transaction went out. */
function isListed(tx: Transaction, listings: ReadonlyMap<string, Listing>): boolean {
  const txid = tx.id('hex')
  const lists = [...listings.values()]
  return tx.outputs.some((_, vout) => lists.some(({ seen }) => seen.has(outpointOf({ txid, vout }))))
}
