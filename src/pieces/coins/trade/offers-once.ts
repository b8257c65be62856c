// If the user presses Buy again after a lost answer or a closed app, the same offers are paid only once. But by then, other offers may
// have taken their place, and those would be paid as well. So the user is told first.
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { ordersOf } from '#common/paying/orders.ts'
import { text } from '#common/shape.ts'

/** For each token, the outpoints of the offers that are being paid. */
const purchases = ordersOf('trades', 'your purchase', text)

/** Buys offers of a token with `pay`. Pass no offers if `pay` buys from a pool. */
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
