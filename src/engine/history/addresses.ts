// The history of addresses, as the block explorer lists it: the newest part first, older pages on demand.

import { type HistoryRow, told } from '#chain/explorer/rows.ts'
import type { Lane } from '#chain/explorer/scheduler.ts'
import { UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { AddressHistory } from '../records.ts'
import { lowestHeight } from './cursor.ts'

/** The most transactions in blocks that the explorer lists in one answer: an address with that many may have more. */
const PAGE_MAX = 1_000

const heightsOf = (rows: readonly HistoryRow[]): Map<string, number> =>
  new Map(rows.map(({ tx_hash, height }) => [tx_hash, height && height > 0 ? height : UNMINED_HEIGHT]))

/**
 * Reads the newest history of the addresses again. Addresses of wallets that are kept apart never share a request with
 * others. Fails if any address could not be read.
 */
export async function actReadLatest(wallet: MasterWallet, addresses: readonly string[], lane: Lane): Promise<void> {
  const apart = wallet.apartAddresses()
  const groups = [addresses.filter((address) => !apart.has(address)), addresses.filter((address) => apart.has(address))]
  let failure: unknown = null
  for (const group of groups.filter(({ length }) => length > 0))
    for (const row of await wallet.woc.history(group, lane))
      try {
        const { address, history, hasMore } = row
        const error = told(row)
        if (error) throw error
        if (history.length > 0 && lane === 'now') wallet.activityAt.add(address)
        await takeNewest(wallet, address, history, hasMore ?? history.length >= PAGE_MAX, lane)
      } catch (error) {
        // Keep what is known of this address, and go on with the others.
        failure ??= error
      }
  if (failure) throw failure
}

async function takeNewest(
  wallet: MasterWallet,
  address: string,
  newest: HistoryRow[],
  isCut: boolean,
  lane: Lane,
): Promise<void> {
  const rows = heightsOf(newest)
  const page = isCut ? await wallet.woc.addressHistoryPage(address, null, PAGE_MAX, lane) : null
  for (const [txid, height] of heightsOf(page?.result ?? [])) rows.set(txid, height)
  const token = page?.nextPageToken ?? null

  const known = wallet.actAddrs.get(address)
  // Replace the earlier list if the new one is complete, if no older pages were read, or if there may be a gap between
  // the two. Transactions that a complete list lacks have dropped out of the mempool, or out of a block that was
  // replaced.
  if (token === null || !known?.deeper || !reachesDownTo(known, rows)) {
    wallet.actAddrs.set(address, { rows, token, done: token === null, deeper: false, oldest: lowestHeight(rows) })
    return
  }
  // Keep the known rows of the lowest block: the new list may end in the middle of it.
  const lowest = lowestHeight(rows)
  for (const [txid, height] of known.rows) if (height > lowest) known.rows.delete(txid)
  for (const [txid, height] of rows) known.rows.set(txid, height)
}

/**
 * Whether the newest transactions overlap with those that were read earlier. If not, some in between may be missing.
 */
const reachesDownTo = (known: AddressHistory, newest: ReadonlyMap<string, number>): boolean =>
  [...known.rows].some(([txid, height]) => height !== UNMINED_HEIGHT && newest.has(txid))

/** Reads the next older page of an address's history. Returns false if there is none. */
export async function actOlder(wallet: MasterWallet, address: string): Promise<boolean> {
  const known = wallet.actAddrs.get(address)
  if (!known || known.done) return false
  const before = known.rows.size
  const page = await wallet.woc.addressHistoryPage(address, known.token, PAGE_MAX, 'now')
  addRows(known, page.result)
  known.token = page.nextPageToken
  known.deeper = true
  known.done = known.token === null || known.rows.size === before
  return true
}

function addRows(known: AddressHistory, rows: readonly HistoryRow[]): void {
  for (const [txid, height] of heightsOf(rows)) known.rows.set(txid, height)
  known.oldest = lowestHeight(known.rows)
}
