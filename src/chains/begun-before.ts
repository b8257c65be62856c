// What happens if somebody asks for a payment to a person or a paymail again, because they never heard how the first
// one ended:
// - The chain has the payment: nothing is paid now, and the payer is told so. If they ask once more, they pay a second
//   time. Once the payee has known of the money for a day, the payer pays a second time at once.
// - The chain doesn't have the payment: the wallet that signed it sends it again or, after a day, makes a new one. The
//   user's other wallets may only pay once the first try is a quarter of an hour old.
// - Nobody can say: for a day, nothing is paid.
import { Failure } from '#common/errors.ts'
import { isPastWish, mayBeYounger } from '#common/paying/same-wish.ts'

/** How long the user's other wallets have to wait before they may repeat a payment that the chain doesn't know. */
const FOREIGN_MS = 900_000

/**
 * Returns what `look` finds on the chain, or null if the payment did not go out. From a day after the payment was
 * signed, also returns null if nobody can say.
 */
export const wentOut = <Found>(signedAt: number, look: () => Promise<Found | null>): Promise<Found | null> =>
  look().catch((error: unknown) => {
    if (isPastWish(signedAt)) return null
    throw error
  })

/**
 * Refuses to pay if another of the user's wallets signed the same payment less than a quarter of an hour ago. Call this
 * if the chain doesn't have that payment: only the wallet that signed it can send the very same transaction again.
 */
export function leaveToAnother(signedAt: number): void {
  if (!mayBeYounger(signedAt, FOREIGN_MS)) return
  throw new Failure(
    'outcome-unknown',
    'You started this payment with another of your wallets, and it may have gone out. Nothing was paid now: ' +
      'send it again from that wallet, or from this one in 15 minutes.',
  )
}
