// For what is signed or ordered anew at each press, and would be another payment each time: a second press joins the first.
import { hearing } from '#common/hearing.ts'
import { joined } from '#common/joined.ts'
import { currentSigner } from '../signer.ts'

/** Whether an answer can say that nothing was paid now. */
const saysWhen = (answer: unknown): answer is object =>
  typeof answer === 'object' && answer !== null && 'isFromBefore' in answer

/**
 * `what` names what somebody buys: the same person cannot begin the same a second time, and hears how the first one ends. Who locked
 * the wallet meanwhile hears it at the next press.
 */
export function onePurchase<Wish extends unknown[], Answer>(
  buy: (...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): (...wish: Wish) => Promise<Answer> {
  const join = joined((_who: string | undefined, wish: Wish) => buy(...wish), {
    wishOf: ([who, wish]) => [who, what(wish)],
    again: (answer) => (saysWhen(answer) ? { ...answer, isFromBefore: true } : answer),
    hearing: () => {
      const isHeard = hearing()
      return (answer) => isHeard() || !saysWhen(answer)
    },
  })
  return async (...wish) => join((await currentSigner())?.address, wish)
}
