import { normaliseOutpoint } from '#chain/tx/outpoint.ts'
import { Failure } from '#common/errors.ts'
import type { AppWalletStorage } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { forgetLock } from '../keys/locks.ts'
import { type PageArgs, pageOf } from '../page-args.ts'
import { type AppWalletState, isOfIdentity } from '../state.ts'
import { longestPage, withScripts } from './details.ts'
import type { Listing } from './listing.ts'

/** Lists the outputs that apps put into a basket, except those that the wallet has spent since. */
export function listKept(app: AppWalletState, args: PageArgs): Promise<Listing> {
  const spent = app.wallet.spentLatelyOutpoints()
  const isMine = isOfIdentity(app)
  const entries = Object.entries(app.storage.baskets).filter(
    ([outpoint, entry]) => entry.basket === args.basket && isMine(entry) && !spent.has(normaliseOutpoint(outpoint)),
  )
  const outputs = pageOf(entries, args, longestPage(args)).map(([outpoint, entry]) => ({
    outpoint,
    // Old entries have no amount.
    satoshis: entry.satoshis ?? 1,
    spendable: true,
    tags: entry.tags,
    labels: [],
    ...(entry.customInstructions !== undefined && { customInstructions: entry.customInstructions }),
  }))
  return withScripts(app, { totalOutputs: entries.length, outputs }, args)
}

/**
 * How many characters one site may keep with outputs. Every save writes them all, and a wallet file that grew without
 * end would no longer open.
 */
const SITE_MAX = 5_000_000

/** Throws if a site has filled its part of the wallet file, or would fill it with what it brings. */
export function requireRoom({ storage }: AppWalletState, site: string, more: readonly unknown[] = []): void {
  const own = Object.values(storage.baskets).filter((entry) => entry.site === site)
  if (JSON.stringify([own, more]).length > SITE_MAX)
    throw new Failure('refused', `${site} already keeps too much in your wallet.`)
}

/** Removes from the baskets what the wallet has spent. The wallet itself forgets after a day what it spent. */
export function emptyBaskets(storage: Pick<AppWalletStorage, 'baskets' | 'locked'>, wallet: MasterWallet): void {
  const { baskets, locked } = storage
  if (Object.keys(baskets).length === 0 && !locked) return
  for (const spent of wallet.keptInputs()) {
    const outpoint = spent.replace('_', '.')
    delete baskets[outpoint]
    forgetLock(storage, outpoint)
  }
}
