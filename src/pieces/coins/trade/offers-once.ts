// Pressed again after a lost answer, the same offers are paid once. But by then the next ones may stand in their place, and those
// would be paid as well: so that is said first.
import { Failure, isCalledOff, isUnpaid } from '#common/errors.ts'

/** Token id → the offers whose purchase got no answer. */
const unsure = new Map<string, string>()

/** Buys offers of a token with `pay`; none where it buys from a pool. */
export async function buyOffersOnce<Answer>(
  token: string,
  offers: readonly { outpoint: string }[],
  pay: () => Promise<Answer>,
): Promise<Answer> {
  const wanted = String(offers.map(({ outpoint }) => outpoint))
  const before = unsure.get(token)
  if (before && before !== wanted) {
    unsure.delete(token)
    throw new Failure(
      'refused',
      'Your last purchase got no answer, and may have gone out all the same: look at your activity. To buy this as well, press again.',
    )
  }
  try {
    const answer = await pay()
    unsure.delete(token)
    return answer
  } catch (error) {
    if (isCalledOff(error)) unsure.delete(token)
    else if (!isUnpaid(error)) unsure.set(token, wanted)
    throw error
  }
}
