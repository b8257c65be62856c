// Wraps the functions that pay, so that a second press on the same payment joins the first. `common/paying/joined.ts`
// explains the rule.
import { pick } from '#common/json.ts'
import { hearing } from '#common/paying/hearing.ts'
import { joined } from '#common/paying/joined.ts'
import { TypedSats } from '#common/paying/moved-price.ts'
import { whilePaying } from '#common/paying/paying-now.ts'
import { sendWish } from '#common/paying/send-wish.ts'
import type { SendRequest } from '#common/types/payments.ts'
import { session } from './session.ts'

/** Identifies the owner of the open wallet file by its first wallet, whichever wallet is in front. */
const owner = (): unknown => session.engine?.sources[0]?.id

/**
 * Returns the parts of a send by which a second press is recognised. For a send of everything, the wallets that pay
 * are among them.
 */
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
 * Returns the parts of a payment to a person by which a second press is recognised. If the payer typed dollars, the
 * number of satoshis may differ a little a minute later.
 */
export const typedWish = ([reader, to, satoshis, typed]: unknown[]): unknown => [
  reader,
  to,
  new TypedSats(Number(satoshis), pick(typed, 'isExact') === true),
]

/**
 * Changes members of a group so that a call joins the same payment if that is already under way. After a lock, calls no
 * longer join an earlier payment: the wallet's own notes recognise it then.
 */
export function joinPayments<Group extends object>(
  group: Group,
  members: readonly (keyof Group & string)[],
  meaningOf = (wish: unknown[]): unknown => wish,
): Group {
  return join(group, members, { wishOf: (wish) => [session.engine, meaningOf(wish)] })
}

/**
 * Like `joinPayments`, but a call still joins the payment after the wallet was locked and opened again. For payments
 * that the wallet's notes could not recognise: those that look different at each try, and those on other chains.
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
