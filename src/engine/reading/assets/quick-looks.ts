// Quick checks, so that long asset lists need not be read again each time.
import { classifyTxos } from '#chain/indexer/classify.ts'
import type { TxoRow } from '#chain/indexer/rows.ts'
import { hasUnspentAt, inscriptionsAt, tokenTxosAt, unspentTxosPage } from '#chain/indexer/unspent.ts'
import { outpointOf } from '#chain/payments/spendable.ts'
import { HEAD_PAGES_MAX, HUGE_WHOLE_MS, QUICK_LOOK_FOR_MS, QUICK_LOOK_MIN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'
import { itemsAt } from './holdings.ts'
import { knownAt, withNews } from './news.ts'

const PAGE = 1_000

/** Checks quickly whether long asset lists have changed. Returns the addresses whose lists have to be read. */
export async function quickLooks(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
): Promise<string[]> {
  if (pass.deep || wallet.listed.size === 0) return [...addresses]
  const same = await Promise.all(addresses.map((address) => looksTheSame(wallet, address, pass)))
  const left = addresses.filter((_, place) => !same[place])
  pass.quick += addresses.length - left.length
  return left
}

async function looksTheSame(wallet: MasterWallet, address: string, { started }: ReadPass): Promise<boolean> {
  const listed = wallet.listed.get(address)
  if (!listed || wallet.touched.has(address) || wallet.cut.has(address)) return false
  if (started - listed.at > QUICK_LOOK_FOR_MS) return false
  if (listed.more) return true
  return listed.total >= QUICK_LOOK_MIN && hasUnspentAt(address, listed.total).catch(() => false)
}

/** Reads only the newest rows of huge lists; returns the addresses that must be read whole. */
export async function headReads(wallet: MasterWallet, addresses: readonly string[], pass: ReadPass): Promise<string[]> {
  if (pass.deep) return [...addresses]
  const settled = await Promise.all(
    addresses.map(
      (address) => mayReadHead(wallet, address, pass) && headRead(wallet, address, pass).catch(() => false),
    ),
  )
  for (const [place, address] of addresses.entries()) {
    if (!settled[place]) continue
    wallet.headDue.delete(address)
    wallet.unasked.delete(address)
  }
  return addresses.filter((_, place) => !settled[place])
}

function mayReadHead(wallet: MasterWallet, address: string, { started }: ReadPass): boolean {
  const listed = wallet.listed.get(address)
  if (!listed || !wallet.hugeList(address) || wallet.cut.has(address)) return false
  if (started - listed.at > HUGE_WHOLE_MS) return false
  // If an earlier read has skipped new outputs, it must have noted which ones. Otherwise, they would count as known,
  // and this read would stop too early.
  return !wallet.headDue.has(address) || wallet.unasked.has(address)
}

/** Reads what is new at the start of an address's list. Returns false if the whole list has to be read instead. */
async function headRead(wallet: MasterWallet, address: string, pass: ReadPass): Promise<boolean> {
  const key = wallet.lookupKey(address)
  const listed = wallet.listed.get(address)
  if (!key || !listed) return false
  const coins = itemsAt(wallet.utxos, address)
  const unasked = wallet.unasked.get(address)
  const asked = coins.map(outpointOf).filter((outpoint) => !unasked?.has(outpoint) && !wallet.askAgain.has(outpoint))
  const known = knownAt(wallet, pass, address)
  const old = new Set([...known.ordinals, ...known.unknown].map(({ outpoint }) => outpoint).concat(asked))

  const rows = await rowsBefore(address, old)
  if (!rows) return false
  const tokens = coins.filter(({ holds }) => holds === 'token').map(outpointOf)
  const tokenOutpoints = new Set([...known.tokenOutpoints, ...tokens])
  const { txos } = await tokenTxosAt(address)
  if (txos.some(({ outpoint }) => !tokenOutpoints.has(outpoint))) return false
  const seen = new Set([...old, ...rows.map(({ outpoint }) => outpoint)])
  const inscriptions = await inscriptionsAt(address).catch(() => [])
  const missed = inscriptions.filter(({ outpoint }) => !seen.has(outpoint))
  const news = await classifyTxos(address, key.sourceId, [...rows, ...missed])
  pass.results.set(address, withNews(known, news, { tokenOutpoints, listed, more: rows.length }))
  pass.deltas.add(address)
  return true
}

/**
 * The new rows at the start of a list, down to the page with the first known row; null if that page is too far down.
 */
async function rowsBefore(address: string, known: ReadonlySet<string>): Promise<TxoRow[] | null> {
  const fresh: TxoRow[] = []
  for (let page = 0; page < HEAD_PAGES_MAX; page++) {
    const { rows, last } = await unspentTxosPage(address, page * PAGE, PAGE)
    const news = rows.filter(({ outpoint }) => !known.has(outpoint))
    fresh.push(...news)
    if (last || news.length < rows.length) return fresh
  }
  return null
}
