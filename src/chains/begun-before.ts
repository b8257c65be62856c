// When a person or a paymail may be paid the same again, after a payment whose payer never heard how it ended:
// - The chain has it: the payer hears so, however late they ask. Only if they ask once more do they pay a second time.
// - The chain doesn't have it: the wallet that signed it sends it again. The user's other wallets pay a quarter of an hour
//   later.
// - Nobody can say: nothing is paid for a day.
import { timeSince } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { isPastWish } from '#common/paying/same-wish.ts'

/** How long a payment that the chain doesn't know keeps the user's other wallets from making it. */
const FOREIGN_MS = 900_000

/** What `look` finds of a payment; null if it did not go out, or if nobody can say even a day later. */
export const wentOut = <Found>(signedAt: number, look: () => Promise<Found | null>): Promise<Found | null> =>
  look().catch((error: unknown) => {
    if (isPastWish(signedAt)) return null
    throw error
  })

/** Call this when the chain doesn't have a payment that another of the user's wallets signed: only that wallet can send the very same again. */
export function leaveToAnother(signedAt: number): void {
  if (timeSince(signedAt) > FOREIGN_MS) return
  throw new Failure(
    'outcome-unknown',
    'You started this payment with another of your wallets, and it may have gone out. Nothing was paid now: ' +
      'send it again from that wallet, or from this one in 15 minutes.',
  )
}
