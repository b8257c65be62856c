// Works out the assets of busy addresses, which have a long asset list, from how their coins changed. That way, the
// indexer is only asked about the new coins.
import { classifyTxos, oneSatKind } from '#chain/indexer/classify.ts'
import type { TxoRow } from '#chain/indexer/rows.ts'
import { ORDINAL_DUST_CEILING, outpointOf } from '#chain/payments/spendable.ts'
import type { Coin } from '#common/types/wallet.ts'
import { isFreshChange } from '../../holdings/fresh-change.ts'
import { ASK_AGAIN_MAX, QUICK_HOLDS_MAX, UNASKED_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { Listing, ReadPass } from '../pass.ts'
import { knownAt, withNews } from './news.ts'

/** What a read of the coins has found out. */
interface CoinChanges {
  /** Address → its coins before the read. */
  loadedAt: ReadonlyMap<string, readonly Coin[]>
  /** Address → its coin list, if that was read whole. */
  listings: ReadonlyMap<string, Listing>
  /** Outpoints of coins that are spent or lost. */
  gone: ReadonlySet<string>
  /** What the indexer has said of some outpoints. */
  indexRows: ReadonlyMap<string, TxoRow>
  satsByOutpoint: ReadonlyMap<string, number>
}

interface Change {
  address: string
  went: Set<string>
  fresh: string[]
  held: Coin[]
}

/**
 * Works out the assets of as many of the addresses as it can. Returns the others, whose lists have to be read whole.
 */
export async function busyDelta(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
  coins: CoinChanges,
): Promise<string[]> {
  const changes = addresses.flatMap((address) => changeAt(wallet, address, pass, coins) ?? [])
  const rows = await rowsOf(wallet, changes, coins.indexRows)
  const settled = new Set<string>()
  if (rows) for (const change of changes) if (await settle(wallet, change, pass, rows)) settled.add(change.address)
  return addresses.filter((address) => !settled.has(address))
}

/** How the coins of an address changed; null if that is not enough to tell what it holds. */
function changeAt(wallet: MasterWallet, address: string, pass: ReadPass, coins: CoinChanges): Change | null {
  const listing = coins.listings.get(address)
  if (!listing) return null
  const loaded = coins.loadedAt.get(address) ?? []
  const isCurrent = (outpoint: string) => listing.seen.has(outpoint) && !listing.spent.has(outpoint)
  const left = loaded.filter((coin) => !isCurrent(outpointOf(coin)) && !isHeldOn(wallet, coin, coins.gone))
  if (left.some(({ holds }) => holds === 'token')) return null

  const known = new Set(loaded.map(outpointOf))
  const fresh = [...listing.seen].filter((outpoint) => isCurrent(outpoint) && !known.has(outpoint))
  for (const [outpoint, place] of wallet.askAgain) {
    if (place !== address) continue
    if (known.has(outpoint) && isCurrent(outpoint)) fresh.push(outpoint)
    else wallet.askAgain.delete(outpoint)
  }
  const asked = fresh.length > QUICK_HOLDS_MAX ? largestOf(wallet, address, fresh, coins) : fresh
  if (!asked) return null
  if (asked !== fresh) leaveForLater(wallet, address, pass, fresh)
  const went = new Set(left.map(outpointOf))
  return { address, went, fresh: asked, held: loaded.filter((coin) => !went.has(outpointOf(coin))) }
}

/** Whether the wallet keeps a coin that the explorer does not list at the moment. */
function isHeldOn(wallet: MasterWallet, coin: Coin, gone: ReadonlySet<string>): boolean {
  const outpoint = outpointOf(coin)
  if (gone.has(outpoint)) return false
  if (wallet.waiting.get(outpoint)?.gone !== undefined) return true
  return isFreshChange(coin)
}

/**
 * Chooses which new outputs of a huge list to ask about first: all large ones, which could pay for something, and some
 * small ones. Returns null if there are too many large ones, or if the list is not huge.
 */
function largestOf(
  wallet: MasterWallet,
  address: string,
  fresh: readonly string[],
  { satsByOutpoint }: CoinChanges,
): string[] | null {
  const isLarge = (outpoint: string) =>
    (satsByOutpoint.get(outpoint) ?? Number.POSITIVE_INFINITY) > ORDINAL_DUST_CEILING
  const large = fresh.filter(isLarge)
  if (!wallet.hugeList(address) || large.length > QUICK_HOLDS_MAX) return null
  return [...large, ...fresh.filter((outpoint) => !isLarge(outpoint))].slice(0, QUICK_HOLDS_MAX)
}

/**
 * Notes that the newest part of an address's asset list has to be read later, and which outputs are new there. If there
 * are too many new outputs to note, the whole list will be read.
 */
function leaveForLater(wallet: MasterWallet, address: string, pass: ReadPass, fresh: readonly string[]): void {
  const unasked = wallet.unasked.get(address) ?? (wallet.headDueBefore(address, pass) ? null : new Set<string>())
  wallet.headDue.set(address, pass.started)
  if (unasked && unasked.size + fresh.length <= UNASKED_MAX) {
    for (const outpoint of fresh) unasked.add(outpoint)
    wallet.unasked.set(address, unasked)
  } else wallet.unasked.delete(address)
}

/** What the indexer says of the new outputs; null if it does not answer. */
async function rowsOf(
  wallet: MasterWallet,
  changes: readonly Change[],
  known: ReadonlyMap<string, TxoRow>,
): Promise<ReadonlyMap<string, TxoRow> | null> {
  const open = changes.flatMap(({ fresh }) => fresh).filter((outpoint) => !known.has(outpoint))
  if (open.length === 0) return known
  const said = await wallet.indexSaid([...new Set(open)]).catch(() => null)
  return said && new Map([...said, ...known])
}

async function settle(
  wallet: MasterWallet,
  { address, went, fresh, held }: Change,
  pass: ReadPass,
  rows: ReadonlyMap<string, TxoRow>,
): Promise<boolean> {
  for (const outpoint of fresh) {
    if (rows.has(outpoint)) wallet.askAgain.delete(outpoint)
    else if (wallet.askAgain.size < ASK_AGAIN_MAX) wallet.askAgain.set(outpoint, address)
  }
  const found = fresh.flatMap((outpoint) => rows.get(outpoint) ?? [])
  const key = wallet.lookupKey(address)
  if (!key || found.some((row) => oneSatKind(row) === 'token')) return false
  const news = await classifyTxos(address, key.sourceId, found)
  const tokenOutpoints = new Set(held.filter(({ holds }) => holds === 'token').map(outpointOf))
  const listed = wallet.listed.get(address)
  const more = found.length - went.size
  pass.results.set(address, withNews(knownAt(wallet, pass, address), news, { went, tokenOutpoints, listed, more }))
  pass.deltas.add(address)
  return true
}
