import type { ChatPerson } from '#common/types/chat.ts'
import { personLine } from '#people/chat/sealed/members.ts'

/**
 * Whether both are the same person. The network may list somebody under their account's address or under their
 * wallet's, so this compares both.
 */
export const isSamePerson = (one: ChatPerson, other: ChatPerson): boolean =>
  one.addr === other.addr ||
  (one.identity !== undefined && [other.addr, other.identity].includes(one.identity)) ||
  other.identity === one.addr

/** `handed` is what `addMember` returned: how many keys were given, or -1 if this wallet has none. */
export function addedText(person: ChatPerson, handed: number, isSealed: boolean): string {
  const added = `Added ${personLine(person)}`
  if (!isSealed) return `${added}. They get the key with everyone when it is sealed.`
  if (person.signedIn === false)
    return `${added}. They have not signed in yet: they get the key the first time they open Varnok in Quenrix.`
  if (handed > 0) return `${added}: they can read it now.`
  if (handed === 0) return `${added}.`
  return `${added}. This wallet does not hold its key, so a member who does hands it to them when they open Varnok.`
}
