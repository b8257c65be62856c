// Reads from the chain who sells and who buys. Money must never move only because the reader says so.
import { authorOf } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { Failure } from '#common/errors.ts'
import { recordsOnChain } from '#people/reader/chain-records.ts'
import { isTxid, listingOf, type MarketListing } from './listing.ts'

interface Signed {
  record: Readonly<Record<string, unknown>>
  /** The address of the person who signed. */
  by: string
  /** The identity key of the person who signed, in hex. */
  pub: string
}

async function readSigned(txid: string, kind: string): Promise<Signed> {
  for (const record of await recordsOnChain(txid)) {
    const by = authorOf(record)
    if (record.p === kind && by && isSigned({ ...record, p: kind })) return { record, by, pub: String(record.pub) }
  }
  throw new Failure('busy', 'It could not be checked on chain just now, so no money was moved. Try again in a minute.')
}

interface Seller {
  address: string
  pub: string
  /** The price and the currency that the seller signed. */
  asks: Pick<MarketListing, 'price' | 'currency'> | null
  /** The txid of the older version that this listing replaces, if there is one. */
  replaces: string | null
}

export async function sellerOf(listing: string): Promise<Seller> {
  const { record, by, pub } = await readSigned(listing, 'morvik-listing')
  const { replaces } = record
  return {
    address: by,
    pub,
    asks: listingOf({ ...record, txid: listing }),
    replaces: isTxid(replaces) ? replaces : null,
  }
}

const VERSIONS_MAX = 50

/**
 * Whether all versions of a listing have the same currency. Offers and bids are only numbers, so after a change of the
 * currency, they would mean another amount. Also false if there are more than 50 older versions.
 */
export async function isOfOneCurrency({ asks, replaces }: Seller): Promise<boolean> {
  let before = replaces
  for (let version = 0; before && version < VERSIONS_MAX; version++) {
    const older = await sellerOf(before)
    if (older.asks?.currency !== asks?.currency) return false
    before = older.replaces
  }
  return before === null
}

interface OrderSides {
  /** Addresses. */
  buyer: string
  seller: string
  /** The identity keys of the buyer and the seller, hex. */
  keys: { buyer: string; seller: string }
  /** The order's record, as the buyer signed it. */
  order: Readonly<Record<string, unknown>>
}

/** Returns the buyer and the seller of an order. `txid` is the order's payment. */
export async function sidesOf(txid: string): Promise<OrderSides> {
  const { record: order, by, pub } = await readSigned(txid, 'morvik-order')
  const { listing } = order
  if (!isTxid(listing)) throw new Failure('refused', 'That order names no listing, so no money was moved.')
  const seller = await sellerOf(listing)
  return { buyer: by, seller: seller.address, keys: { buyer: pub, seller: seller.pub }, order }
}
