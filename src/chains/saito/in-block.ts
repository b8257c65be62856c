// Finds out whether a block has a payment. If two of the user's phones pay from the same slips (Saito's coins), only
// one payment gets into a block, and the node says nothing about the other.
import { now, pause, timeSince } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hearing } from '#common/paying/hearing.ts'
import { shortId } from '#common/texts/short-text.ts'
import { readSaitoHoldings, type SignedSaito } from './node.ts'
import { nameOf, WAY_MS } from './spent-slips.ts'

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

const LOOK_MS = 30_000
/**
 * How many looks must find no trace of the payment. One look is not enough: several machines answer for a node, and
 * some are behind the others.
 */
const SURE_AFTER = 3
/**
 * How long to go on looking after the payment's slips were last seen unspent. Later, the payee may have spent the
 * money, and nobody can tell any more.
 */
const UNSPENT_MS = 180_000

/**
 * Follows a payment that the node took, for ten minutes at most. Tells the payer if another payment seems to have taken
 * its place.
 */
export async function followSaito(signed: SignedSaito): Promise<void> {
  const isHeard = hearing()
  const begunAt = now()
  let lyingAt = begunAt
  let misses = 0
  while (misses < SURE_AFTER) {
    await pause(LOOK_MS)
    if (!isHeard() || timeSince(begunAt) > WAY_MS) return
    const found = await isInBlock(signed).catch(codeOf)
    if (found === false) lyingAt = now()
    if (found === true || timeSince(lyingAt) > UNSPENT_MS) return
    if (found === 'outcome-unknown') misses++
  }
  if (!isHeard()) return
  const text = `Your payment to ${shortId(signed.payee.address)} on Saito may not have gone out: another payment, perhaps from another phone, may have taken its place. Look at your address on an explorer before you send it again.`
  announce('quenrix:told', { tone: 'bad', text })
}
