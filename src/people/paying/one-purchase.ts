// What is signed or ordered anew at each press would be another payment each time. While one is under way, the same press is it.
import { joined } from '#common/joined.ts'
import { currentSigner } from '../signer.ts'

/** `what` names what somebody buys: the same person cannot begin the same a second time, and hears how the first one ends. */
export function onePurchase<Wish extends unknown[], Answer>(
  buy: (...wish: Wish) => Promise<Answer>,
  what: (wish: NoInfer<Wish>) => unknown = (wish) => wish,
): (...wish: Wish) => Promise<Answer> {
  const join = joined((_who: string | undefined, wish: Wish) => buy(...wish), {
    wishOf: ([who, wish]) => [who, what(wish)],
    again: (answer) =>
      typeof answer === 'object' && answer && 'isFromBefore' in answer ? { ...answer, isFromBefore: true } : answer,
  })
  return async (...wish) => join((await currentSigner())?.address, wish)
}
