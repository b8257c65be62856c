// Makes a second press join the first, for purchases that would otherwise be signed or ordered again, and so paid for twice.
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { currentSigner } from '../signer.ts'

/** Whether the answer can say that the payment went out earlier, and that nothing was paid now. */
const saysWhen = (answer: unknown): answer is object =>
  typeof answer === 'object' && answer !== null && 'isFromBefore' in answer

/** Who pressed, and the id of the order they pressed for (`common/paying/orders.ts`). */
export interface Press {
  id: string
  by: string | undefined
}

/** The id of an order. It is the same whenever the same person wants the same thing again. */
export const orderId = (who: string | undefined, what: unknown): string => JSON.stringify([who, what])

/**
 * Keeps a person from buying the same thing twice at the same time: a second press hears how the first one ends. Two presses want the same
 * thing if `what` returns the same for both. If the wallet was locked before an answer with `isFromBefore` could be seen, the next press
 * gets that answer.
 */
export const oneOrder = <Wish extends unknown[], Answer>(
  buy: (press: Press, ...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): ((...wish: Wish) => Promise<Answer>) =>
  joinedBySigner((by, wish) => buy({ id: orderId(by, what(wish)), by }, ...wish), what)

/**
 * Does the same as `oneOrder` for purchases that keep no order. Nothing is turned into JSON, so the wish may hold a `bigint`, for example.
 */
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
