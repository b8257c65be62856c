// Makes sure that a second press does not buy the same thing twice while the first purchase is still running.
import { Failure } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { currentSigner } from '../signer.ts'

/** Whether the result can say that this was already paid earlier. */
const saysWhen = (answer: unknown): answer is object =>
  typeof answer === 'object' && answer !== null && 'isFromBefore' in answer

/** The id of the order, and the address of the person who pressed. */
export interface Press {
  id: string
  by: string | undefined
}

/** The id of an order. It is the same whenever the same person wants the same thing again. */
export const orderId = (who: string | undefined, what: unknown): string => JSON.stringify([who, what])

/**
 * Wraps a purchase. If the user presses again while it is running, the second press gets the result of the first. Two
 * presses are for the same thing if `what` returns the same for both. If the wallet was locked before the user could
 * see a result with `isFromBefore`, the next press gets that result.
 */
export const oneOrder = <Wish extends unknown[], Answer>(
  buy: (press: Press, ...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): ((...wish: Wish) => Promise<Answer>) =>
  joinedBySigner((by, wish) => buy({ id: orderId(by, what(wish)), by }, ...wish), what)

/** Like `oneOrder`, for purchases without a stored order. Here, the result of `what` may contain a `bigint`. */
export const onePurchase = <Wish extends unknown[], Answer>(
  buy: (...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): ((...wish: Wish) => Promise<Answer>) => joinedBySigner((_, wish) => buy(...wish), what)

function joinedBySigner<Wish extends unknown[], Answer>(
  buy: (by: string | undefined, wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown,
): (...wish: Wish) => Promise<Answer> {
  const join = joined(buy, {
    wishOf: ([by, wish]) => [by, what(wish)],
    again: (answer) => (saysWhen(answer) ? { ...answer, isFromBefore: true } : answer),
    hearing: () => {
      const isHeard = hearing()
      return (answer) => isHeard() || !saysWhen(answer)
    },
  })
  return async (...wish) => {
    const isHeard = hearing()
    const signer = await currentSigner()
    // `buy` begins only now, so it could not notice this lock.
    if (!isHeard()) throw new Failure('locked', 'Your wallet was locked, so nothing was paid.')
    return join(signer?.address, wish)
  }
}
