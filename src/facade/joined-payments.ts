// One rule for all that pays: see `common/joined.ts`.
import { hearing } from '#common/hearing.ts'
import { joined } from '#common/joined.ts'
import { TypedSats } from '#common/moved-price.ts'
import { whilePaying } from '#common/paying-now.ts'
import { session } from './session.ts'

/** Who speaks and pays. */
function payers(): unknown {
  const { engine } = session
  return engine && [engine.identitySource()?.id, engine.payingSourceIds()]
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
export function joinPayments<Group extends object>(group: Group, members: readonly (keyof Group & string)[]): Group {
  return join(group, members, { wishOf: (wish) => [session.engine, payers(), wish] })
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
  return join(group, members, { wishOf: (wish) => [payers(), meaningOf(wish)], hearing })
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
