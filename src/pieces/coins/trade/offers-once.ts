// Pressed again after a lost answer, or after the app ended, the same offers are paid once. But by then the next ones may stand in
// their place, and those would be paid as well: so that is said first.
import { now } from '#common/clock.ts'
import { Failure, isUnpaid } from '#common/errors.ts'
import { ordersOf } from '#common/orders.ts'
import { text } from '#common/shape.ts'

/** Of each token the outpoints of the offers that are being paid. */
const purchases = ordersOf('trades', 'your purchase', text)

/** Buys offers of a token with `pay`; none where it buys from a pool. */
export async function buyOffersOnce<Answer>(
  token: string,
  offers: readonly { outpoint: string }[],
  pay: () => Promise<Answer>,
): Promise<Answer> {
  const purchase = { id: token, at: now(), said: String(offers.map(({ outpoint }) => outpoint)) }
  const before = purchases.open().find(({ id }) => id === token)
  if (before && before.said !== purchase.said) {
    purchases.drop(before)
    throw new Failure(
      'refused',
      'Your last purchase got no answer, and may have gone out all the same: look at your activity. To buy this as well, press again.',
    )
  }
  if (offers.length === 0) return pay()
  return purchases.pay(purchase, pay).catch((error: unknown) => {
    // A lock ends the last try before anybody looks for the others.
    if (isUnpaid(error) && !before) purchases.drop(purchase)
    throw error
  })
}
