// Whether a block has a payment. Of two that the user's phones make from the same slips only one gets there, and the node says nothing
// of the other.
import { now, pause, timeSince } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hearing } from '#common/paying/hearing.ts'
import { shortId } from '#common/texts/short-text.ts'
import { readSaitoHoldings, type SignedSaito } from './node.ts'
import { nameOf, WAY_MS } from './spent-slips.ts'

/**
 * False while its slips lie there; fails with the code "outcome-unknown" when they are gone and its payee has nothing of it. The node
 * names no payments, and the payer's change says little: another phone may have sent the same sum to somebody else.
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
/** The machines behind a node's address lag behind each other. */
const SURE_AFTER = 3
/** Later its payee may have spent it: then nothing can be told. */
const UNSPENT_MS = 180_000

/** Looks after a payment that the node took, until a block has it or another one took its place, which its payer is told. */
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
