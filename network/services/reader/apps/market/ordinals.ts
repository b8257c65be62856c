// Pieces and user numbers under a sale lock: whoever pays its price takes them.

import { ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { fromHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import type { Output } from '../../../../ledger/records.ts'
import type { World } from '../../../../world.ts'
import { carried } from '../../../ordinals/carried.ts'
import { originOf } from '../../../ordinals/origins.ts'
import { outpointOf } from '../../../ordinals/rows.ts'
import { people } from '../../people/directory.ts'
import { claimedNumber } from '../../pieces/verdicts.ts'

/**
 * Built by saleAt alone, once price, origin and seller are all known, so whoever reads a sale has
 * no nulls to check.
 */
interface Sale {
  output: Output
  /** The piece's inscription. */
  origin: Output
  /**
   * Read from what the output carries. The payout script in the lock only serves to find the
   * seller.
   */
  price: number
  /** Whom a buyer pays. */
  seller: string
}

/**
 * Returns one sale or an empty list, so that flatMap in salesOf drops whatever is not for sale. An
 * output qualifies if it is unspent, holds exactly one satoshi, and yields a price, an origin and
 * a seller.
 */
function saleAt(output: Output): Sale[] {
  if (output.spentBy || output.satoshis !== 1) return []
  const { price } = carried(output)
  const origin = price === null ? null : originOf(output)
  // The newer lock is tried first, then the older one. Both give the payout script as hex, and the
  // sale is dropped if no address can be read from it.
  const payout = decodeV2(output.script)?.payoutScript ?? ordLockPayout(output.script)?.lockingScript
  const seller = payout ? addressOfP2pkh(fromHex(payout)) : null
  return price !== null && origin && seller ? [{ output, origin, price, seller }] : []
}

/** The newest first. */
const salesOf = ({ main }: World): Sale[] =>
  [...main.transactions()].flatMap(({ outputs }) => outputs.flatMap(saleAt)).reverse()

/** What is sold, by its kind. */
function thingOf({ output, origin }: Sale) {
  // A user number is recognised on the output itself and comes first; the checks below look at the
  // origin's map instead. Comparing with null keeps a number 0 valid.
  const number = claimedNumber(output)
  if (number !== null) return { kind: 'number', number }
  const map = carried(origin).map ?? {}
  const image = outpointOf(origin)
  if (map.p === 'skorvy-library') return { kind: 'meme', meme: { title: map.name, image } }
  const { subTypeData, collection, name } = map
  // Without either field this is NaN, and the piece counts as unnumbered.
  const counted = Number(pick(subTypeData, 'mintNumber') ?? map.number)
  const isNumbered = Number.isFinite(counted)
  const ofCollection = pick(subTypeData, 'collectionName') ?? collection
  // Otherwise, all deeds would go by the name of their collection.
  const deed = map.p === 'morvik-deed' && map.parcel ? `Deed of land · ${map.parcel}` : undefined
  // A numbered piece goes by its collection: collectionName "Foxes" with mintNumber 7 gives Foxes
  // and 7, whatever its own name. An unnumbered one goes by its own name first, then as a deed,
  // and by its collection only as a last resort.
  return {
    kind: 'piece',
    piece: {
      collection: isNumbered ? (ofCollection ?? name) : (name ?? deed ?? ofCollection),
      ...(isNumbered && { number: counted }),
      image,
    },
  }
}

export function ordinalsForSale(world: World): object[] {
  const known = people(world)
  return salesOf(world).map((sale) => {
    const { output, price, seller } = sale
    const name = known.get(seller)?.name
    return { outpoint: outpointOf(output), price, seller, ...(name && { sellerName: name }), ...thingOf(sale) }
  })
}

/** The user numbers that a seller offers. Outpoints are written with a dot here. */
export const numbersForSaleBy = (world: World, seller: string): object[] =>
  salesOf(world).flatMap((sale) => {
    // Another seller's piece and a piece that is no user number both end up as null, so one check
    // below leaves out both.
    const number = sale.seller === seller ? claimedNumber(sale.output) : null
    const { tx, vout } = sale.output
    return number === null ? [] : [{ outpoint: `${tx.txid}.${vout}`, number, listed: true, price: sale.price }]
  })
