// Reads from the chain what a listing costs, or why it can't be bought.
import { ordLockCancelHash, ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { holdsTokens } from '#chain/tokens/read-token.ts'
import { splitOutpoint } from '#chain/tx/outpoint.ts'
import type { OwnedInput } from '#chain/wallet.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { type HeldOutput, outputOf, type Parents } from '../moving/parents.ts'

export interface ListingRequest {
  outpoint: string
  /** Satoshis that the buyer expects to pay. If missing, any price will do. */
  price?: number | null
}

/** A listing as it stands on chain, ready to be bought. */
export interface Offer {
  outpoint: string
  /** Whether the listing has the newer lock. Several such listings can be bought in one transaction. */
  v2: boolean
  price: number
  /** What the seller is paid. */
  payout: ScriptOutput
  input: OwnedInput
}

interface Lock {
  v2: boolean
  seller: string
  payout: ScriptOutput
}

function lockIn({ script }: HeldOutput): Lock | null {
  const v2 = decodeV2(script)
  if (v2) return { v2: true, seller: v2.sellerPkh, payout: { lockingScript: v2.payoutScript, satoshis: v2.price } }
  const seller = ordLockCancelHash(script)
  const payout = ordLockPayout(script)
  return seller && payout ? { v2: false, seller, payout } : null
}

/**
 * Returns the offer at an outpoint, or why it can't be bought. `ownSeller` is the hash of the key with which this
 * wallet lists pieces.
 */
export function offerAt(
  { outpoint, price }: ListingRequest,
  parents: Parents,
  ownSeller: string | null,
): Offer | string {
  const { txid, vout } = splitOutpoint(outpoint)
  const parent = parents.get(txid)
  if (!parent) return 'its transaction could not be read'
  const output = outputOf(parent, vout)
  if (!output) return 'its transaction does not hold it'
  const lock = lockIn(output)
  if (!lock) return 'not a listing this wallet can read'
  if (output.satoshis !== 1) return `holds ${output.satoshis} satoshis; buy it on its own`
  if (lock.seller === ownSeller) return 'your own listing'
  const asked = lock.payout.satoshis
  if (typeof price === 'number' && price !== asked) return `its price is now ${groupWhole(asked)} sats`
  // If this were bought as a piece, its tokens would be lost.
  if (holdsTokens(output.script)) return 'a token; buy it where its coin is sold'
  return { outpoint, v2: lock.v2, price: asked, payout: lock.payout, input: { outpoint, parent, purchase: true } }
}
