// Letters as they lie in the browser's store: sealed by the identity whose they are, in a few parts. Two devices' parts side by
// side are both their letters.
import { utf8 } from '#common/bytes.ts'
import {
  flag,
  listOf,
  maybe,
  oneOf,
  or,
  orNull,
  readAs,
  record,
  type Shape,
  text,
  unixTime,
  words,
} from '#common/shape.ts'
import { writeStoredJson } from '#common/storage/storage.ts'
import type { MailRecord } from '#common/types/facade-services.ts'
import { readSealed, type SealedList, sealParts } from '#people/sealed-list.ts'

export interface Letter {
  id: string
  mail: MailRecord
  /** It is from whom it says. */
  verified: boolean
  /** Why it is not. */
  why?: string
  /** Who brought it to the box, as the box says. */
  senderKey?: string
  /** Absent on sent ones. */
  read?: boolean
  /** The user wrote it. */
  out?: boolean
}

export type Box = 'inbox' | 'sent'

const Mail = record({
  p: or(oneOf('vykmail'), 'vykmail' as const),
  from: or(text, ''),
  to: listOf(text),
  subject: or(text, ''),
  text: or(text, ''),
  inReplyTo: orNull(words),
  t: or(unixTime, 0),
  pub: or(text, ''),
  sig: or(text, ''),
})
const Stored: Shape<Letter> = record({
  id: words,
  mail: Mail,
  verified: or(flag, false),
  why: maybe(words),
  senderKey: maybe(words),
  read: maybe(flag),
  out: maybe(flag),
})

/** Bytes that are sealed at once: the wallet takes no more than some two million. */
const PART_MAX = 1_000_000

export const sizeOf = (letter: Letter): number => utf8(JSON.stringify(letter)).length

const keyOf = (address: string, box: Box): string => `vykmail.${box}.${address}`

interface KeptLetters extends Omit<SealedList, 'entries'> {
  /** The newest first. */
  letters: Letter[]
}

export async function keptLetters(address: string, box: Box): Promise<KeptLetters> {
  const { entries, ...rest } = await readSealed(keyOf(address, box))
  const letters = new Map<string, Letter>()
  for (const letter of readAs(listOf(Stored), entries) ?? [])
    if (!letters.has(letter.id)) letters.set(letter.id, letter)
  return { letters: [...letters.values()].sort((a, b) => b.mail.t - a.mail.t), ...rest }
}

/** Answers whether the device had room for them. */
export async function keepLetters(
  address: string,
  box: Box,
  letters: readonly Letter[],
  closed: readonly string[],
): Promise<boolean> {
  const parts = await sealParts(inParts(letters))
  // Another identity's seal would never open again: until their owner is back in front, they wait for one.
  const isOwn = (await window.quenrix.wallet.identityAddress()).address === address
  return writeStoredJson(keyOf(address, box), [...(isOwn ? parts : letters), ...closed])
}

function inParts(letters: readonly Letter[]): Letter[][] {
  const parts: Letter[][] = []
  let left = 0
  for (const letter of letters) {
    const size = sizeOf(letter)
    if (size > left) {
      parts.push([])
      left = PART_MAX
    }
    parts.at(-1)?.push(letter)
    left -= size
  }
  return parts
}
