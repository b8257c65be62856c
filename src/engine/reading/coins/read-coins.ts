// Reads some addresses: first their balances, then the coins where something moved, then which assets those coins
// carry.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import type { TxoRow } from '#chain/indexer/rows.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { type Breathe, breather } from '#common/clock.ts'
import type { Coin } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { markHolds } from '../coin-holds.ts'
import type { ReadPass } from '../pass.ts'
import { assetChecks } from './asset-checks.ts'
import { lookAt } from './balances.ts'
import { assetLanes, chooseAddresses, pendingDue, type Seen } from './choose-addresses.ts'
import { listCoins, withKept } from './list-coins.ts'
import type { CoinRead } from './read.ts'
import { show, showEarly } from './show.ts'
import { spentChange } from './spent-change.ts'
import { prefetchParents } from './warm-cache.ts'

/**
 * Reads the coins of the addresses into the wallet. `first` marks the first read of a pass, and `rows` are balances
 * that are already known. With `askPending`, asks for unconfirmed balances as well.
 */
export async function readCoins(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  first: boolean,
  rows?: readonly BalanceRow[],
  askPending = true,
): Promise<void> {
  ensureOpen(wallet)
  // Each of these steps takes some milliseconds in a large wallet, so the page may draw in between.
  const breathe = breather()
  try {
    const seen = await lookAt(wallet, addresses, pass, first, rows)
    await breathe()
    const pending = seen.blind || !askPending ? [] : pendingDue(wallet, addresses)
    await breathe()
    const begun = begin(wallet, seen, pass, first)
    await breathe()
    const { listed, lists } = await listCoins(wallet, pass, begun.choice)
    const pendingAsked = pending.length > 0 ? wallet.askPending(pending) : null
    await breathe()
    const read = await sumUp(wallet, begun, listed, lists)
    await breathe()
    await finish(wallet, read, breathe)
    if (pendingAsked && !read.down) pass.lateWork.push(() => readMovedPending(wallet, read, pendingAsked))
  } finally {
    for (const address of addresses) wallet.reading.delete(address)
  }
}

type Begun = Omit<CoinRead, 'lists' | 'gone' | 'coins' | 'down'>

/**
 * Chooses what to read, shows new money that the balances report, and starts to read the asset lists that cannot wait.
 */
function begin(wallet: MasterWallet, seen: Seen, pass: ReadPass, first: boolean): Begun {
  const { addresses, blind } = seen
  const choice = chooseAddresses(wallet, pass, seen)
  for (const address of addresses) pass.read.add(address)
  for (const address of choice.funded) pass.funded.add(address)
  if (!blind) announce(wallet, pass, seen, choice.toRead)

  const lanes = assetLanes(wallet, pass, choice)
  if (first) pass.later.push(...lanes.later)
  const loadedAt = new Map<string, Coin[]>(lanes.delta.map((address) => [address, []]))
  for (const coin of wallet.utxos) loadedAt.get(coin.address)?.push(coin)
  const checks = assetChecks(wallet, pass)
  checks.scan(lanes.now)
  return { addresses, pass, first, seen, choice, lanes, checks, loadedAt }
}

/** Shows new money as soon as the balances report it, before its coins are read. */
function announce(wallet: MasterWallet, pass: ReadPass, seen: Seen, toRead: readonly string[]): void {
  // Don't show new money as long as some list can't be read. Otherwise, the money would come and go with every read.
  if (wallet.isUnread) return
  for (const address of toRead) {
    const coming = seen.toCome.get(address)
    if (coming) wallet.reading.set(address, coming)
  }
  if (wallet.readingBySource().size > 0) pass.onUpdate?.()
}

/** What the addresses hold now, as far as their lists could be read. */
async function sumUp(
  wallet: MasterWallet,
  begun: Begun,
  listed: readonly Coin[],
  lists: CoinRead['lists'],
): Promise<CoinRead> {
  const { addresses, pass, first, choice } = begun
  const [over, spent] = await Promise.all([
    wallet.settleWaiting(listed, addresses, choice.funded, lists.listings),
    spentChange(wallet, addresses, choice.funded, lists.listings),
  ])
  const gone = new Set([...over, ...spent])
  const coins = withKept(wallet, pass, choice, listed, lists.failed, gone)
  const called = new Set(addresses)
  pass.fresh = [...pass.fresh.filter(({ address }) => !called.has(address)), ...coins]

  const down = choice.toRead.length > 0 && lists.failed.size === choice.toRead.length
  pass.failures += lists.failed.size
  if (lists.failed.size > 0 || lists.inDoubt) wallet.isUnread = true
  else if (first && !pass.partial) wallet.isUnread = false
  if (first) {
    pass.chainDown = down
    const why = pass.lastError || 'no answer'
    wallet.refreshWarning = down
      ? `Could not read this wallet's coins from the chain (${why}).${wallet.lastRefresh > 0 ? ' Showing what was last seen.' : ''}`
      : null
  }
  return { ...begun, lists, gone, coins, down }
}

/**
 * Shows the coins right away if that is safe. Then waits for the asset lists, and shows the coins with what they carry.
 */
async function finish(wallet: MasterWallet, read: CoinRead, breathe: Breathe): Promise<void> {
  const { addresses, pass, first, choice, coins, down, lanes, checks } = read
  if (down && first) {
    for (const address of addresses) wallet.reading.delete(address)
    pass.onUpdate?.()
  }
  const { shown, indexRows } = down ? { shown: false, indexRows: new Map() } : await showEarly(wallet, read)

  await breathe()
  const whole = await unsettled(wallet, read, indexRows)
  checks.scan(whole)
  const scanned = new Set([...lanes.now, ...whole])
  checks.show(coins.filter(({ address }) => scanned.has(address)).length)
  await checks.ended()

  await breathe()
  noteScans(wallet, read)
  if (down) return
  // If the coins are already shown, only a newly read asset list can change them.
  if (!shown || pass.results.size > 0) {
    const kinds = wallet.identifyCoins([...choice.funded], pass)
    const known = new Map(wallet.utxos.map((coin) => [outpointOf(coin), coin]))
    const marked = coins.map((coin) => markHolds(coin, kinds.get(outpointOf(coin))))
    await breathe()
    show(wallet, read, marked, 'lists')
    if (!shown || marked.some((coin) => known.get(outpointOf(coin))?.holds !== coin.holds)) pass.onUpdate?.()
  }
  if (first) prefetchParents(wallet)
}

/** The busy addresses whose assets could not be worked out from how their coins changed. */
async function unsettled(
  wallet: MasterWallet,
  { lanes, pass, down, loadedAt, lists, gone, coins }: CoinRead,
  indexRows: ReadonlyMap<string, TxoRow>,
): Promise<string[]> {
  const { delta } = lanes
  if (delta.length === 0 || down) return delta
  const busy = new Set(delta)
  const satsByOutpoint = new Map(
    coins.filter(({ address }) => busy.has(address)).map((coin) => [outpointOf(coin), coin.satoshis]),
  )
  const { listings } = lists
  return wallet.busyDelta(delta, pass, { loadedAt, listings, gone, indexRows, satsByOutpoint }).catch(() => delta)
}

/** Notes the addresses whose coins add up to their balance, so that the next pass may skip them. */
function noteScans(wallet: MasterWallet, { pass, choice, lists, coins }: CoinRead): void {
  // Read these addresses again next time: the chain still lists coins there that the wallet has spent. If that payment
  // gets lost, the wallet must find the coins again.
  const shown = new Set(wallet.leaveOutSpent(coins))
  const contested = new Set(coins.filter((coin) => !shown.has(coin)).map(({ address }) => address))
  const assetsRead = (address: string) => {
    const result = pass.results.get(address)
    return result !== undefined && !result.failed && !pass.deltas.has(address)
  }
  for (const address of choice.toRead) {
    const before = wallet.coinScans.get(address)
    const match = contested.has(address) ? undefined : lists.matched.get(address)
    if (match)
      wallet.coinScans.set(address, {
        ...match,
        at: pass.started,
        assetsAt: assetsRead(address) ? pass.started : before?.assetsAt || wallet.listed.get(address)?.at || 0,
      })
    else wallet.coinScans.delete(address)
  }
  for (const address of choice.unchanged) {
    const scan = wallet.coinScans.get(address)
    if (scan && assetsRead(address)) wallet.coinScans.set(address, { ...scan, assetsAt: pass.started })
  }
}

/** Reads the skipped addresses whose unconfirmed balance has moved after all; returns whether any were read. */
async function readMovedPending(
  wallet: MasterWallet,
  { addresses, pass, seen, choice }: CoinRead,
  asked: Promise<void>,
): Promise<boolean> {
  await asked
  const read = new Set(choice.toRead)
  const moved = new Set(
    addresses.filter((address) => {
      const pending = wallet.pendingOf(address)
      if (read.has(address) || pending === (seen.pending.get(address) ?? 0)) return false
      return pending !== 0 || choice.unchanged.has(address)
    }),
  )
  if (moved.size === 0) return false
  const rows = new Map(pass.rows.filter(({ address }) => moved.has(address)).map((row) => [row.address, row]))
  const { fromPeek } = pass
  try {
    await wallet.readCoins([...moved], pass, false, [...rows.values()], false)
    return true
  } catch {
    return false
  } finally {
    pass.fromPeek = fromPeek
  }
}
