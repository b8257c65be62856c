// One rule for all that pays: see `common/joined.ts`.
import { joined } from '#common/joined.ts'
import { whilePaying } from '#common/paying-now.ts'
import { session } from './session.ts'

/** Which wallet is open, and who speaks and pays. After a lock the wallet's own notes know a payment again. */
function inFront(): unknown {
  const { engine } = session
  return engine && [engine, engine.identitySource()?.id, engine.payingSourceIds()]
}

/** Lets the app say so while one of these members pays, in place. */
export function tellPayments<Group extends object>(group: Group, members: readonly (keyof Group & string)[]): Group {
  for (const member of members) {
    const call = group[member] as (...wish: unknown[]) => Promise<unknown>
    Reflect.set(group, member, (...wish: unknown[]) => whilePaying(() => call.apply(group, wish)))
  }
  return group
}

/** Lets the members that pay join what is under way, in place. */
export function joinPayments<Group extends object>(group: Group, members: readonly (keyof Group & string)[]): Group {
  for (const member of members) {
    const call = group[member] as (...wish: unknown[]) => Promise<unknown>
    Reflect.set(group, member, joined(call.bind(group), { wishOf: (wish) => [inFront(), wish] }))
  }
  return group
}
