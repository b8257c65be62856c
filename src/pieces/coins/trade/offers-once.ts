// Keeps users from buying more than they want after a lost answer or a closed app. The wallet does not pay for the same
// offers twice. But if other offers have taken their place, pressing Buy again would pay for those, too, so the user is
// warned first.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { text } from '#common/shape.ts'

/** The purchases that are not over yet. The `id` of each is the token, and `said` lists the outpoints of the offers. */
const purchases = ordersOf('trades', 'your purchase', text)

/**
 * Calls `pay` to buy these offers of a token. If an earlier purchase of other offers got no answer, throws a warning
 * instead; the next call then pays. Pass no offers if `pay` buys from a pool.
 */
export async function buyOffersOnce<Answer>(
  token: string,
  offers: readonly { outpoint: string }[],
  pay: () => Promise<Answer>,
): Promise<Answer> {
  const wanted = String(offers.map(({ outpoint }) => outpoint))
  const [before] = purchases.open(token)
  if (before && before.said !== wanted) {
    purchases.drop(before)
    throw new Failure(
      'refused',
      'Your last purchase got no answer, and may have gone out all the same: look at your activity. To buy this as well, press again.',
    )
  }
  return offers.length === 0 ? pay() : purchases.pay({ id: token, at: now(), said: wanted }, pay)
}
