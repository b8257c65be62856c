// Checks that a payment for listings has the outputs that the contracts of the listings demand.
import { ordLockPayout } from '#chain/scripts/listings/ordlock-v1.ts'
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import type { Script } from '#chain/scripts/walk.ts'
import { type ParsedToken, parseBsv21 } from '#chain/tokens/read-token.ts'
import { Failure, invalid } from '#common/errors.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { ResolvedInput } from './owned-inputs.ts'

export interface Purchase {
  listings: number
  /**
   * Whether all listings are v2. Their contract wants each payment at the same place among the outputs as its listing
   * has among the inputs.
   */
  v2: boolean
  /** Satoshis that go to the sellers of v2 listings. */
  sellerTotal: number
  /** Whether every listing sells tokens. */
  tokens: boolean
}

const pays = (output: ScriptOutput | undefined, satoshis: number, script: string): boolean =>
  output?.satoshis === satoshis && output.lockingScript.toLowerCase() === script.toLowerCase()

/**
 * Reads what a payment buys; null if it buys nothing. Throws if a listing's contract would refuse the payment, or if
 * the buyer would not get the tokens that are for sale.
 */
export function purchaseIn(inputs: readonly ResolvedInput[], outputs: readonly ScriptOutput[]): Purchase | null {
  const listings = inputs.flatMap(({ listing }) => (listing ? [listing] : []))
  if (listings.length === 0) return null
  const v2 = listings.every((listing) => listing.v2)
  if (listings.length > 1 && !v2) throw invalid('One listing per purchase.')
  if (v2 && inputs.length > listings.length) throw invalid('A purchase of v2 listings names only the listings it buys.')

  const scripts = listings.map(({ script }) => script)
  const sellerTotal = v2 ? paymentsOfV2(scripts, outputs) : 0
  if (!v2) {
    const payout = scripts[0] && ordLockPayout(scripts[0])
    if (!payout || !pays(outputs[1], payout.satoshis, payout.lockingScript))
      throw invalid("The listing's payment must be the transaction's second output, exactly as the listing asks.")
  }
  const tokens = scripts.map((script, q) => receivesToken(script, outputs[v2 ? listings.length + q : 0]))
  return { listings: listings.length, v2, sellerTotal, tokens: tokens.every(Boolean) }
}

function paymentsOfV2(scripts: readonly Uint8Array[], outputs: readonly ScriptOutput[]): number {
  const count = scripts.length
  let total = 0
  scripts.forEach((script, q) => {
    const listing = decodeV2(script)
    if (!listing || !pays(outputs[q], listing.price, listing.payoutScript))
      throw invalid(
        count === 1
          ? "The listing's payment must be the first output given, exactly as the listing asks; the wallet puts it in the listing's place."
          : `The payment for listing ${q + 1} must be output ${q + 1}, exactly as that listing asks; the wallet puts each in its listing's place.`,
      )
    if (outputs[count + q]?.satoshis !== 1)
      throw invalid(
        count === 1
          ? 'The second output must be the 1-sat output that receives what is bought.'
          : `Output ${count + q + 1} must be the 1-sat output that receives listing ${q + 1}.`,
      )
    total += listing.price
  })
  return total
}

/**
 * Returns whether a listing sells tokens. Throws if the buyer would not receive exactly the token and amount that are
 * for sale.
 */
function receivesToken(listing: Uint8Array, output: ScriptOutput | undefined): boolean {
  const sold = transferIn(listing)
  const got = output ? transferIn(output.lockingScript) : null
  if (got?.id !== sold?.id || got?.amt !== sold?.amt)
    throw new Failure('refused', 'You would not get the token and amount that this listing holds, so nothing was paid.')
  return sold !== null
}

function transferIn(script: Script): ParsedToken | null {
  const token = parseBsv21(script)
  return token?.op === 'transfer' ? token : null
}
