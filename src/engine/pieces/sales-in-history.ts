// Finds the user's listings in the wallet's own history, whichever device made them. The ordinals indexer may not know
// the lock of a listing, and then lists it at no address. A new phone can't find such a listing in any other way.
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { parseBsv21 } from '#chain/tokens/read-token.ts'
import { readTxHex } from '#chain/tx/read.ts'
import { fromHex } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import type { FoundSale } from '#common/types/wallet-file.ts'
import { ensureOpen } from '../contents/close.ts'
import { lowestHeight } from '../history/cursor.ts'
import { SALE_PAGES_MAX, UNMINED_HEIGHT } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { AddressHistory } from '../records.ts'

const AT_ONCE = 100
/** Every listing has a lock of more hex digits than this, so shorter transactions hold none. */
const LOCK_DIGITS = 1_000

/** Returns the listings in a transaction, no matter who made them. Only finds listings with the newer kind of lock. */
function salesIn(txid: string, raw: string): FoundSale[] {
  if (raw.length < LOCK_DIGITS) return []
  return readTxHex(raw).outputs.flatMap(({ sats, script }, vout) => {
    const bytes = sats === 1 && script.length > LOCK_DIGITS ? fromHex(script) : null
    const listing = bytes && decodeV2(bytes)
    if (!bytes || !listing) return []
    const token = parseBsv21(bytes, `${txid}_${vout}`)
    return {
      lock: `${txid}_${vout}`,
      cancel: listing.sellerPkh,
      price: listing.price,
      ...(token?.id && { token: token.id, amt: token.amt }),
    }
  })
}

/**
 * Returns the transactions of an address that have to be searched for listings. If the history shows which one was the
 * very first, leaves it out, because it can only have paid the address.
 */
export function unseenOf({ rows, done }: Pick<AddressHistory, 'rows' | 'done'>, seen: number): string[] {
  const first = lowestHeight(rows)
  const isAlone = [...rows.values()].filter((height) => height === first).length === 1
  return [...rows].flatMap(([txid, height]) => (height > seen && !(done && isAlone && height === first) ? txid : []))
}

const highestMined = ({ rows }: AddressHistory): number =>
  [...rows.values()].reduce((highest, height) => (height === UNMINED_HEIGHT ? highest : Math.max(highest, height)), 0)

/** Looks through what is new in the history, and notes the listings in `wallet.foundSales`. */
export async function lookForSales(wallet: MasterWallet): Promise<void> {
  // This reads the history of every address, but only once while the wallet is open. After that, the screens that show
  // the history keep it up to date.
  await wallet.actSweepAll()
  const unseen = new Map<string, string[]>()
  for (const address of wallet.allAddresses()) {
    const seen = wallet.salesSeen.get(address) ?? -1
    let history = wallet.actAddrs.get(address)
    for (let page = 0; history && !history.done && history.oldest > seen && page < SALE_PAGES_MAX; page++) {
      ensureOpen(wallet)
      if (!(await wallet.actOlder(address))) break
      history = wallet.actAddrs.get(address)
    }
    const txids = history ? unseenOf(history, seen) : []
    if (txids.length > 0) unseen.set(address, txids)
  }

  const unread = await readSales(wallet, [...new Set([...unseen.values()].flat())])
  for (const [address, txids] of unseen) {
    const history = wallet.actAddrs.get(address)
    // If something could not be read, look at this address again next time.
    if (history && !txids.some((txid) => unread.has(txid))) wallet.salesSeen.set(address, highestMined(history))
  }
  if (unseen.size > 0) wallet.snapshot()
}

/** Notes the listings in these transactions; returns the transactions that could not be read. */
async function readSales(wallet: MasterWallet, txids: readonly string[]): Promise<Set<string>> {
  const { woc } = wallet
  const unread = new Set<string>()
  const breathe = breather()
  for (let at = 0; at < txids.length; at += AT_ONCE) {
    ensureOpen(wallet)
    const part = txids.slice(at, at + AT_ONCE)
    const missing = part.filter((txid) => woc.readTx(txid) === undefined)
    await woc.rawTxsBulk(missing, 'later')
    for (const txid of part) {
      await breathe()
      const raw = woc.readTx(txid) ?? (await woc.rawTx(txid, 'later').catch(() => null))
      if (raw === null) unread.add(txid)
      else for (const sale of salesIn(txid, raw)) wallet.foundSales.set(sale.lock, sale)
    }
    woc.forgetTxs(missing)
  }
  return unread
}
