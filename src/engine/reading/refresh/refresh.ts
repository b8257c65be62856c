// Reads from the chain what the wallet holds: money first, then what the coins carry.
import { now, timeSince, yieldToPage } from '#common/clock.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import { keepOnly } from '../../holdings/wallets.ts'
import { WALK_AGAIN_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { heedSetBack } from '../../payments/following/set-back.ts'
import { checkCold } from '../coins/balances.ts'
import { newPass, type OnProgress, type ReadPass, type RefreshOptions, sinceStart } from '../pass.ts'
import { tellDone, tellStart } from '../progress.ts'
import { endLateWork, finishPass, noteRefresh } from './finish.ts'
import { reportPass } from './report.ts'
import { walkAndRead } from './walk.ts'

const BOOK_AFTER_MS = 5_000
/** The most new coins that one pass checks one by one, at addresses where coins were missing last time. */
const VERIFY_MAX = 40

/**
 * Reads the given wallets again, or all. Waits for an earlier pass to end. With `background`, does not wait for assets
 * that are still being read in the background.
 */
export async function refresh(
  wallet: MasterWallet,
  onProgress?: OnProgress,
  sourceIds?: readonly string[],
  options: RefreshOptions = {},
): Promise<void> {
  const background = options.background === true && sourceIds === undefined
  // Check again after every wait: somebody else may have begun.
  while (wallet.refreshRun || (wallet.assetsRun && !background))
    await Promise.resolve(wallet.refreshRun ?? wallet.assetsRun).catch(() => {})
  ensureOpen(wallet)
  heedSetBack(wallet)
  const pass = newPass(wallet, onProgress, sourceIds, options)
  const run = readOnce(wallet, pass, background, options.onSettled)
  wallet.refreshRun = run
  try {
    await run
  } finally {
    if (wallet.refreshRun === run) wallet.refreshRun = null
    // Ask for the address books again: money at keys that another device derived only shows once those keys are here.
    if (options.full) for (const record of wallet.books.values()) record.pulledAt = 0
    wallet.bookSoon(BOOK_AFTER_MS)
  }
}

async function readOnce(
  wallet: MasterWallet,
  pass: ReadPass,
  background: boolean,
  onSettled: RefreshOptions['onSettled'],
): Promise<void> {
  const sources = wallet.sources.filter(({ id }) => pass.scopedIds.has(id))
  const probe = wallet.watchTwetch(sources)
  // The search is awaited later; until then, its failure must not count as unhandled.
  probe.catch(() => {})
  verifyShort(wallet, pass)
  wallet.discovered = []
  let walkDue = pass.partial || timeSince(wallet.lastDiscovery) > WALK_AGAIN_MS
  let addresses = addressesOf(wallet, pass, sources)
  if (addresses.length === 0 && walkDue) {
    await wallet.discover(sources, pass.onProgress)
    if (!pass.partial) wallet.lastDiscovery = now()
    walkDue = false
    addresses = addressesOf(wallet, pass, sources)
  }
  if (addresses.length === 0) {
    dropHoldings(wallet, pass)
    if (background) onSettled?.()
    return
  }

  tellStart(pass, addresses.length)
  wallet.reported.clear()
  wallet.mismatched.clear()
  wallet.coinReads.clear()
  wallet.woc.takeSoonWait()
  await wallet.readCoins(addresses, pass, true)
  pass.ms.coins = sinceStart(pass)
  pass.ms.wocWait = wallet.woc.takeSoonWait()
  await yieldToPage()
  const keyed = addresses.filter((address) => wallet.lookupKey(address))

  // Before the search for new addresses, which sends many requests, check the balances that came from memory.
  let openGate = () => {}
  const gate = new Promise<void>((open) => {
    openGate = open
  })
  const cold = checkCold(wallet, pass, openGate)
    .catch(() => [])
    .finally(openGate)
  const probed = wallet.readProbed(probe, pass)
  const finish = async () => {
    const assets = wallet.assetStage(pass, keyed)
    const walk = walkDue ? walkAndRead(wallet, sources, pass, gate) : []
    const [assetsEnd, walkEnd] = await Promise.allSettled([assets, walk])
    const late = [...(await cold), ...(await probed)]
    if (assetsEnd.status === 'rejected') throw assetsEnd.reason
    if (walkEnd.status === 'rejected') throw walkEnd.reason
    await finishPass(wallet, pass, keyed, [...late, ...walkEnd.value])
  }

  if (background) {
    await Promise.all([cold, probed])
    await settleMoney(wallet, pass)
    // If an earlier pass is still reading assets, the rest of this pass may never run. So make sure that the next pass
    // reads these assets again.
    if (wallet.assetsRun) readAgain(wallet, pass)
    const rest = () =>
      finish().catch((error) => {
        readAgain(wallet, pass)
        throw error
      })
    wallet.leaveBehind(rest, onSettled)
    return
  }
  // When a wallet is read for the first time, the search for addresses may take minutes. Show the coins before that.
  if (wallet.lastRefresh === 0 && wallet.utxos.length > 0) {
    noteRefresh(wallet)
    pass.onUpdate?.()
  }
  wallet.moneyPass = pass
  await finish()
  tellDone(pass, wallet.ordinals.length)
}

/** Makes the next pass read the assets that this one has read but not shown. */
function readAgain(wallet: MasterWallet, { results, started }: ReadPass): void {
  for (const address of results.keys()) {
    wallet.touched.set(address, started)
    wallet.oddTouch.set(address, started)
  }
}

const addressesOf = (wallet: MasterWallet, { partial, full }: ReadPass, sources: readonly WalletSource[]): string[] =>
  partial ? [...new Set(sources.flatMap(({ keys }) => keys.map(({ address }) => address)))] : wallet.dueAddresses(full)

/**
 * Has new coins checked one by one at addresses where coins were missing last time. This only happens if the user asked
 * to read what has moved, or after an old wallet file was opened.
 */
function verifyShort(wallet: MasterWallet, pass: ReadPass): void {
  if (pass.partial) return
  const wanted = (pass.full && pass.coinsMoved) || wallet.verifyShortNext > 0
  if (wanted && wallet.shortAt.length > 0) {
    pass.verify = new Set(wallet.shortAt)
    pass.verifyLeft = VERIFY_MAX
  }
  if (wallet.verifyShortNext > 0) wallet.verifyShortNext--
}

/** Empties the lists for wallets that have no address. */
function dropHoldings(wallet: MasterWallet, { partial, scopedIds }: ReadPass): void {
  const stays = ({ sourceId }: { sourceId: string }) => partial && !scopedIds.has(sourceId)
  keepOnly(wallet, stays)
  wallet.lastRefresh = now()
}

/** Shows and reports the money of a pass, before its assets are read in the background. */
async function settleMoney(wallet: MasterWallet, pass: ReadPass): Promise<void> {
  if (await endLateWork(pass)) pass.lateIn = true
  pass.ms.money = sinceStart(pass)
  pass.reportedNow = new Map(wallet.reported)
  pass.coinReadsNow = new Map(wallet.coinReads)
  pass.pendingNow = new Map([...pass.read, ...pass.funded].map((address) => [address, wallet.pendingOf(address)]))
  wallet.moneyPass = pass
  wallet.rememberBalances(pass)
  noteRefresh(wallet)
  reportPass(wallet, pass)
  pass.onUpdate?.()
  tellDone(pass, wallet.ordinals.length)
  pass.onProgress = undefined
  pass.behind = true
}
