// Who sells and who buys, as their own signatures on chain say: the reader's word of it moves no money.
import { authorOf } from '#chain/scripts/records/read.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { Failure } from '#common/errors.ts'
import { recordsOnChain } from '#people/reader/chain-records.ts'
import { isTxid, listingOf, type MarketListing } from './listing.ts'

interface Signed {
  record: Readonly<Record<string, unknown>>
  /** The signer's address. */
  by: string
  /** Their identity key, hex. */
  pub: string
}

async function signedIn(txid: string, kind: string): Promise<Signed> {
  for (const record of await recordsOnChain(txid)) {
    const by = authorOf(record)
    if (record.p === kind && by && isSigned({ ...record, p: kind })) return { record, by, pub: String(record.pub) }
  }
  throw new Failure('busy', 'It could not be checked on chain just now, so no money was moved. Try again in a minute.')
}

export interface Seller {
  address: string
  pub: string
  /** What they ask, and in which money. */
  asks: Pick<MarketListing, 'price' | 'currency'> | null
}

export async function sellerOf(listing: string): Promise<Seller> {
  const { record, by, pub } = await signedIn(listing, 'morvik-listing')
  return { address: by, pub, asks: listingOf({ ...record, txid: listing }) }
}

/** The two sides of an order, by its payment's txid. */
export async function sidesOf(order: string): Promise<{ buyer: string; seller: string }> {
  const { record, by } = await signedIn(order, 'morvik-order')
  const { listing } = record
  if (!isTxid(listing)) throw new Failure('refused', 'That order names no listing, so no money was moved.')
  return { buyer: by, seller: (await sellerOf(listing)).address }
}
