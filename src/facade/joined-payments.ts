// One rule for all that pays: see `common/paying/joined.ts`.
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { TypedSats } from '#common/paying/moved-price.ts'
import { whilePaying } from '#common/paying/paying-now.ts'
import { sendWish } from '#common/paying/send-wish.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { session } from './session.ts'

/** Whose payment it is, whichever of their wallets is in front by now: the first wallet of a file tells it from other people's. */
const owner = (): unknown => session.engine?.sources[0]?.id

/** A send of everything means what the wallet in front holds. */
export const sentWish = ([request]: unknown[]): unknown => {
  const send = request as SendRequest
  return [sendWish(send), send.sweep && session.engine?.payingSourceIds()]
}

/** Lets the app say so while one of these members pays, in place. */
export function tellPayments<Group extends object>(group: Group, members: readonly (keyof Group & string)[]): Group {
  for (const member of members) {
    const call = group[member] as (...wish: unknown[]) => Promise<unknown>
    Reflect.set(group, member, (...wish: unknown[]) => whilePaying(() => call.apply(group, wish)))
  }
  return group
}

/** A payment whose amount was typed: the same dollars come to other satoshis a minute later. */
export const typedWish = (wish: unknown[]): unknown =>
  wish.map((part) => (typeof part === 'number' ? new TypedSats(part) : part))

/** Lets the members that pay join what is under way, in place. After a lock the wallet's own notes know a payment again. */
export function joinPayments<Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  meaningOf = (wish: unknown[]): unknown => wish,
): Group {
  return join(group, members, { wishOf: (wish) => [session.engine, meaningOf(wish)] })
}

/**
 * The same for payments that the wallet would not know again: each is made with keys or an order of its own, or on another chain.
 * They go on behind a lock, and whoever asks again after it is given their answer.
 */
export function joinPaymentsBehindLock<Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  meaningOf = (wish: unknown[]): unknown => wish,
): Group {
  return join(group, members, { wishOf: (wish) => [owner(), meaningOf(wish)], hearing })
}

function join<Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  how: Parameters<typeof joined<unknown[], unknown>>[1],
): Group {
  for (const member of members) {
    const call = group[member] as (...wish: unknown[]) => Promise<unknown>
    Reflect.set(group, member, joined(call.bind(group), how))
  }
  return group
}
