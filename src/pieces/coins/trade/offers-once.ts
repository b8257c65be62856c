// Pressed again after a lost answer, or after the app ended, the same offers are paid once. But by then the next ones may stand in
// their place, and those would be paid as well: so that is said first.
import { now, timeSince } from '#common/clock.ts'
import { Failure, isCalledOff, isUnpaid } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { SAME_WISH_MS } from '#common/same-wish.ts'
import { storedList } from '#common/storage/stored-list.ts'

interface Purchase {
  /** Token id. */
  token: string
  /** The outpoints of the offers. */
  wanted: string
  at: number
}

const isPurchase = (value: unknown): value is Purchase =>
  typeof pick(value, 'token') === 'string' &&
  typeof pick(value, 'wanted') === 'string' &&
  typeof pick(value, 'at') === 'number'

/** From before they are paid until somebody said how that ended. */
const open = storedList('quenrix.paid.offers.v1', isPurchase)

/** Buys offers of a token with `pay`; none where it buys from a pool. */
export async function buyOffersOnce<Answer>(
  token: string,
  offers: readonly { outpoint: string }[],
  pay: () => Promise<Answer>,
): Promise<Answer> {
  const wanted = String(offers.map(({ outpoint }) => outpoint))
  const forget = () => open.drop((one) => one.token === token || timeSince(one.at) > SAME_WISH_MS)
  const before = open.all().find((one) => one.token === token && timeSince(one.at) <= SAME_WISH_MS)
  forget()
  if (before && before.wanted !== wanted)
    throw new Failure(
      'refused',
      'Your last purchase got no answer, and may have gone out all the same: look at your activity. To buy this as well, press again.',
    )
  if (offers.length > 0) open.mustAdd({ token, wanted, at: now() }, 'your purchase')
  try {
    const answer = await pay()
    forget()
    return answer
  } catch (error) {
    // A lock ends the last try before anybody looks for the others.
    if (isCalledOff(error) || (isUnpaid(error) && !before)) forget()
    throw error
  }
}
