// For what is signed or ordered anew at each press, and would be another payment each time: a second press joins the first.
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { currentSigner } from '../signer.ts'

/** Whether an answer can say that nothing was paid now. */
const saysWhen = (answer: unknown): answer is object =>
  typeof answer === 'object' && answer !== null && 'isFromBefore' in answer

/** Who pressed, and what names what they want: an order is known by it (`common/paying/orders.ts`). */
export interface Press {
  id: string
  by: string | undefined
}

/** The same wish of somebody has one id. */
export const orderId = (who: string | undefined, what: unknown): string => JSON.stringify([who, what])

/**
 * `what` names what somebody buys: the same person cannot begin the same a second time, and hears how the first one ends. Who locked
 * the wallet meanwhile hears it at the next press.
 */
export const oneOrder = <Wish extends unknown[], Answer>(
  buy: (press: Press, ...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): ((...wish: Wish) => Promise<Answer>) =>
  joinedBySigner((by, wish) => buy({ id: orderId(by, what(wish)), by }, ...wish), what)

/** The same for what keeps no order: its wishes may hold what no note can, such as large numbers. */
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
  return async (...wish) => join((await currentSigner())?.address, wish)
}
