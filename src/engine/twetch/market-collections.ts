import { twetchCollections } from '#chain/twetch/market.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { MarketCollection } from '#common/types/twetch-market.ts'
import type { MasterWallet } from '../master-wallet.ts'

const GOOD_FOR_MS = 6 * 60 * 60_000
const QUIET_AFTER_FAILURE_MS = 10 * 60_000

/**
 * The collections at Twetch's market. Asks for them again after six hours, or sooner with `force`. If that fails,
 * returns the last good list, or throws if there is none.
 */
export async function twetchMarketCollections(wallet: MasterWallet, force = false): Promise<MarketCollection[]> {
  const last = wallet.twetchCols
  if (!force && last && now() - last.at < GOOD_FOR_MS) return last.list
  if (!force && now() - wallet.twetchColsFailed < QUIET_AFTER_FAILURE_MS) {
    if (last) return last.list
    throw new Failure('busy', "Twetch's market did not answer a moment ago.")
  }
  try {
    const list = await twetchCollections(wallet.twetchFetch)
    wallet.twetchCols = { at: now(), list }
    wallet.twetchColsFailed = 0
    return list
  } catch (error) {
    wallet.twetchColsFailed = now()
    if (last) return last.list
    throw error
  }
}
