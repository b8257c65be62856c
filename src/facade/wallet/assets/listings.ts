// Pieces for sale. Each export is a member of the wallet group.
import {
  listOrdinalFor,
  listOrdinalsFor,
  relistOrdinalFor,
  unlistOrdinalFor,
  unlistOrdinalsFor,
} from '#chain/scripts/listings/listing-ordinals.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { ordinalListingsOf } from '#chain/scripts/listings/market.ts'
import type { ListedPiece, OrdinalListing, OwnSales, SaleOver } from '#common/types/facade-assets.ts'
import { tellBulk } from '../../progress.ts'
import { saveSoon } from '../../saving.ts'
import { requireWallet, stillOpen } from '../../session.ts'
import { runWithState } from '../with-state.ts'
import { payingWith } from './paying-with.ts'
import { unlessSold } from './unless-sold.ts'

/**
 * The page size sent as `limit` by `ordinalListings`. A caller who wants more must ask again with
 * another offset.
 */
const LISTINGS_ON_A_PAGE = 100
/**
 * Shared by both bulk calls below. It only reports progress.
 */
const bulk = { onProgress: tellBulk }

/** The addresses that a listing of this wallet names. */
export const lockAddress = async (): Promise<{ cancel: string; seller: string }> => lockAddressFor(requireWallet())

export const listOrdinal = payingWith('a listing', listOrdinalFor)
/**
 * `unlessSold` goes on the outside, so it is handed the whole paying call, with its run and save,
 * and not the bare `relistOrdinalFor`.
 */
export const relistOrdinal = unlessSold(payingWith('a new price', relistOrdinalFor))
export const unlistOrdinal = unlessSold(payingWith('a listing taken back', unlistOrdinalFor))

/**
 * The spread makes a new options object for each call, so one caller's `onListing` never ends up
 * in the shared `bulk`.
 */
export const listOrdinals = (
  items: { outpoint: string; priceSats: number }[],
  onListing?: (listed: ListedPiece[]) => void,
) => runWithState('listings', (engine) => listOrdinalsFor(engine, items, { ...bulk, onListing }))

export const unlistOrdinals = (locks: string[]) =>
  runWithState('listings taken back', (engine) => unlistOrdinalsFor(engine, locks, bulk))

/**
 * A missing or unreadable offset becomes 0: "100" gives 100, "abc" gives NaN and then 0.
 */
export const ordinalListings = async (collection: string, offset = 0): Promise<OrdinalListing[]> =>
  ordinalListingsOf(collection, { offset: Number(offset) || 0, limit: LISTINGS_ON_A_PAGE })

export const salesOver = async (locks: string[]): Promise<SaleOver[]> => requireWallet().salesOver(locks)

export async function ownSales(how?: { thorough?: boolean }): Promise<OwnSales> {
  const engine = requireWallet()
  // Take this before the await. The later check compares identity, so it notices a replaced
  // snapshot, not one changed in place.
  const before = engine.contents.snapshot
  const sales = await engine.ownSales(how)
  // Save what was searched, so that it need not be searched again.
  if (how?.thorough && engine.contents.snapshot !== before && stillOpen(engine)) saveSoon('own sales')
  return sales
}
