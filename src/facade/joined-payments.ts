// Applies one rule to everything that pays: see `common/paying/joined.ts`.
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { TypedSats } from '#common/paying/moved-price.ts'
import { whilePaying } from '#common/paying/paying-now.ts'
import { sendWish } from '#common/paying/send-wish.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { session } from './session.ts'

/** The owner of the open wallet file, whichever of their wallets is in front. Each owner's file has a different first wallet. */
const owner = (): unknown => session.engine?.sources[0]?.id

/** What a send means. If it sends everything, that depends on which wallet is in front. */
export const sentWish = ([request]: unknown[]): unknown => {
  const send = request as SendRequest
  return [sendWish(send), send.sweep && session.engine?.payingSourceIds()]
}

/** Changes members of a group so that the app shows a payment as under way while they pay. */
export function tellPayments<Group extends object>(group: Group, members: readonly (keyof Group & string)[]): Group {
  for (const member of members) {
    const call = group[member] as (...wish: unknown[]) => Promise<unknown>
    Reflect.set(group, member, (...wish: unknown[]) => whilePaying(() => call.apply(group, wish)))
  }
  return group
}

/**
 * The meaning of a payment whose amount was typed in dollars: a minute later, the same dollars are a different number
 * of satoshis.
 */
export const typedWish = (wish: unknown[]): unknown =>
  wish.map((part) => (typeof part === 'number' ? new TypedSats(part) : part))

/**
 * Changes members of a group so that a call joins the same payment if it is already under way. After a lock, the
 * wallet's own notes recognise a payment.
 */
export function joinPayments<Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  meaningOf = (wish: unknown[]): unknown => wish,
): Group {
  return join(group, members, { wishOf: (wish) => [session.engine, meaningOf(wish)] })
}

/**
 * Like `joinPayments`, for payments that the wallet would not recognise: each is made with keys or an order of its own,
 * or on another chain. They go on while the wallet is locked, and users who ask again after that get their answer.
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
