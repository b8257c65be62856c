// Finds out whether a block has a payment. If two of the user's phones pay from the same slips (Saito's coins), only
// one payment gets into a block, and the node says nothing about the other.
import { Failure } from '#common/errors.ts'
import { readSaitoHoldings, type SignedSaito } from './node.ts'
import { nameOf } from './spent-slips.ts'

/**
 * Whether a block has the payment. Returns false while the payment's slips are still unspent. Fails with the code
 * "outcome-unknown" if they are spent, but the payee has no such amount: another payment may have taken them. The
 * payer's change proves nothing, because another phone may have sent the same sum to somebody else.
 */
export async function isInBlock({ key, tx, madeAt, payee, amount }: SignedSaito): Promise<boolean> {
  const own = await readSaitoHoldings(key)
  const spent = new Set(tx.from.map(nameOf))
  if (own.spendable.some((slip) => spent.has(nameOf(slip)))) return false
  const theirs = await readSaitoHoldings(payee)
  if (theirs.spendable.some((slip) => slip.amount === amount && slip.blockId >= madeAt)) return true
  throw new Failure('outcome-unknown', 'Another payment may have taken its slips.')
}
