// Asks the miners about a payment that somebody else has made, by handing it over once more.
import { within } from '#common/clock.ts'
import { codeOf } from '#common/errors.ts'
import { BIG_TX_HEX, broadcastViaArc } from './arc.ts'
import { refusalKind } from './refusals.ts'
import { broadcastViaRelay } from './relay.ts'

/**
 * How long to wait for a refusal. Refusals come quickly; a broadcaster that takes longer may be looking up a payment
 * that the miners already have.
 */
const REFUSAL_MS = 2_000

function isNo(error: unknown): boolean {
  const kind = refusalKind(error)
  return kind === 'double-spend' || (codeOf(error) === 'refused' && (kind === 'missing-inputs' || kind === 'other'))
}

/**
 * Whether the broadcaster refuses a payment, and our relay does not take it either. Use this only to avoid the
 * payment's coins: a relay that is silent for two seconds counts as a no, so the payment may still get into a block.
 */
export async function isTurnedDown(hex: string): Promise<boolean> {
  if (hex.length > BIG_TX_HEX) return false
  const refused = broadcastViaArc(hex).then(() => false, isNo)
  if (!(await within(REFUSAL_MS, refused, false))) return false
  const taken = broadcastViaRelay(hex).then(
    () => true,
    (error) => /known/.test(refusalKind(error)),
  )
  return !(await within(REFUSAL_MS, taken, false))
}
