// For purchases that each press would sign or order again, and so pay for again: a second press joins the first instead.
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { currentSigner } from '../signer.ts'

/** Whether the answer has a field to say that it was paid earlier, and that nothing was paid now. */
const saysWhen = (answer: unknown): answer is object =>
  typeof answer === 'object' && answer !== null && 'isFromBefore' in answer

/** Who pressed, and the id of the order they pressed for (`common/paying/orders.ts`). */
export interface Press {
  id: string
  by: string | undefined
}

/** If the same person wants the same thing again, the id is the same. */
export const orderId = (who: string | undefined, what: unknown): string => JSON.stringify([who, what])

/**
 * Keeps a person from buying the same thing twice at once: a second press hears how the first one ends. `what` returns what makes two
 * presses the same. If a lock hid an answer that has `isFromBefore`, the next press gets that answer.
 */
export const oneOrder = <Wish extends unknown[], Answer>(
  buy: (press: Press, ...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): ((...wish: Wish) => Promise<Answer>) =>
  joinedBySigner((by, wish) => buy({ id: orderId(by, what(wish)), by }, ...wish), what)

/**
 * Does the same as `oneOrder` for purchases that keep no order. Nothing is written down, so the wish may also hold a `bigint`, for example.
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
