// Puts pieces up for sale, gives them a new price and takes them back, and keeps the list of own listings up to date.
import { rawTransaction } from '#chain/tx/raw-transaction.ts'
import { now, unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { noRoomFor } from '#common/storage/storage.ts'
import { formatBsv } from '#common/texts/money.ts'
import type { WithState } from '#common/types/facade.ts'
import type { Listed, ListedMany, ListedPiece, SaleOver } from '#common/types/facade-assets.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { outpointKey } from '../facts/keys.ts'
import { keepFromSigning } from './keep-from-signing.ts'
import { type ListingCacheEntry, ownListings } from './own-listings.ts'

interface PieceForSale {
  outpoint: string
  name: string
  /** Satoshis. */
  price: number
  /** The user number for sale, or the piece's number if it has one. */
  number?: number | null
  /** The plot of land, if the piece is its deed. */
  parcel?: string
}

/** Lists one piece, along with a signed note that tells the market. */
export const listPiece = onePurchase(list, ([{ outpoint, price }]) => [outpointKey(outpoint), price])

async function list({ outpoint, name, price, number, parcel }: PieceForSale): Promise<Listed> {
  const coin = outpointKey(outpoint)
  const before = await listedBefore(coin, price)
  if (before) return before
  const about = { ...(number != null && { number }), ...(parcel && { parcel }) }
  const note = await saleNote(coin, price, about)
  const entryAt = (lock: string) => ({ lock, coin, name, price, ...(number != null && { number }), ts: now() })
  return keepFromSigning(ownListings, entryAt, (onSigned) =>
    window.quenrix.wallet.listOrdinal({ outpoint: coin, priceSats: price, note, onSigned }),
  )
}

/**
 * Returns the piece's listing if the piece is for sale already. The user may not know that, because the app was closed
 * or the answer was lost. Throws if the listing has another price.
 */
async function listedBefore(coin: string, price: number): Promise<Listed | null> {
  const entry = ownListings.all().find((one) => one.coin === coin)
  if (!entry) return null
  const [txid = ''] = entry.lock.split('_')
  // If nobody knows the earlier payment, trying again is safe: a piece can only be spent once.
  if (!(await rawTransaction(txid).catch(() => null))) return null
  if (entry.price === price) return { txid, lock: entry.lock }
  throw new Failure('refused', `It is for sale already, for ${formatBsv(entry.price)} BSV. Nothing was sent now.`)
}

/** Changes a listing's price in one transaction, so that the piece stays on sale. Returns the new entry. */
export const repriceListing = onePurchase(reprice, ([{ lock }, price]) => [lock, price])

async function reprice(entry: ListingCacheEntry, price: number): Promise<ListingCacheEntry> {
  const { lock, number } = entry
  const note = await saleNote(lock, price, number === undefined ? {} : { number })
  const renewed = (at: string): ListingCacheEntry => ({ ...entry, lock: at, price })
  // Until the answer comes, the piece may be in the old lock or in the new one, so the list keeps both.
  const listed = await keepFromSigning(ownListings, renewed, (onSigned) =>
    window.quenrix.wallet.relistOrdinal({ lock, priceSats: price, note, onSigned }),
  )
  const next = renewed(listed.lock)
  const isOther = (other: ListingCacheEntry) => other.coin === entry.coin && other.lock !== lock
  ownListings.drop(isOther)
  if (ownListings.all().some((other) => other.lock === lock)) ownListings.replace((other) => other.lock === lock, next)
  else ownListings.add(next)
  return next
}

/** Takes one piece off sale, back into the wallet. */
export const takeBackListing = onePurchase(takeBack, ([{ lock }]) => lock)

async function takeBack(
  { lock, number }: Pick<ListingCacheEntry, 'lock' | 'number'>,
  parcel?: string,
): Promise<{ txid: string; outpoint: string }> {
  const { wallet } = window.quenrix
  const { seller } = await wallet.lockAddress()
  const about = { ...(number !== undefined && { number }), ...(parcel && { parcel }) }
  const note = await wallet.signRecord({ p: 'morvik-unlist', coin: lock, ...about, seller, t: unixNow() })
  const back = await wallet.unlistOrdinal({ lock, note })
  dropOver([lock])
  return back
}

/** Lists many pieces, each at `price`, up to 250 in a transaction. Signs no notes for the market. */
export async function listPieces(
  pieces: readonly { outpoint: string; name: string }[],
  price: number,
): Promise<WithState<ListedMany>> {
  const names = new Map(pieces.map(({ outpoint, name }) => [outpointKey(outpoint), name]))
  const ts = now()
  const signed: string[] = []
  const keep = (listed: readonly ListedPiece[]) => {
    signed.push(...listed.map(({ lock }) => lock))
    const isKept = ownListings.add(
      ...listed.map(({ coin, lock, price }) => ({ lock, coin, name: names.get(coin) ?? coin.slice(0, 12), price, ts })),
    )
    if (!isKept) throw noRoomFor('your listings')
  }
  const items = pieces.map(({ outpoint }) => ({ outpoint, priceSats: price }))
  const result = await window.quenrix.wallet.listOrdinals(items, keep)
  const standing = new Set([...result.moves, ...(result.unsure ?? [])].map(({ to }) => to))
  const unsent = new Set(signed.filter((lock) => !standing.has(lock)))
  if (unsent.size > 0) ownListings.drop(({ lock }) => unsent.has(lock))
  return result
}

/** Takes many pieces off sale; those that did not come back stay in the list. */
export async function takeBackListings(locks: readonly string[]) {
  const result = await window.quenrix.wallet.unlistOrdinals([...locks])
  dropOver(result.back.map(({ lock }) => lock))
  return result
}

/**
 * Drops listings that are over, along with other entries for the same piece: those are left from price changes whose
 * answer never came.
 */
function dropOver(locks: readonly string[]): void {
  const over = new Set(locks.map(outpointKey))
  const isOver = ({ lock }: ListingCacheEntry) => over.has(outpointKey(lock))
  const coins = new Set(ownListings.all().flatMap((entry) => (isOver(entry) ? entry.coin : [])))
  ownListings.drop((entry) => isOver(entry) || coins.has(entry.coin))
}

/** Forgets a listing that is over. If the piece is for sale at another price, the entry with that price stays. */
export function forgetListing({ lock, end }: SaleOver): void {
  if (end === 'repriced' || end === 'unsent') ownListings.drop((entry) => outpointKey(entry.lock) === outpointKey(lock))
  else dropOver([lock])
}

async function saleNote(coin: string, price: number, about: { number?: number; parcel?: string }) {
  const { wallet } = window.quenrix
  const { cancel, seller } = await wallet.lockAddress()
  return wallet.signRecord({ p: 'morvik-list', coin, ...about, price, seller, cancel, t: unixNow() })
}
