// Keeps letters in the browser's storage, in parts that are sealed by the identity they belong to. The parts of two
// devices can be stored together, and their letters then form one box.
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
  /** Whether the letter really comes from the person that it names. */
  verified: boolean
  /** Why the letter is not verified. */
  why?: string
  /** The key of whoever put the letter into the box, as the network reports it. */
  senderKey?: string
  /** Whether the user has read the letter; missing for letters that they sent. */
  read?: boolean
  /** Whether the user wrote the letter. */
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

/** The largest size of a part, in bytes. The wallet can't seal parts of more than about two million. */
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

/** Stores the letters, and returns whether the device had room for them. */
export async function keepLetters(
  address: string,
  box: Box,
  letters: readonly Letter[],
  closed: readonly string[],
): Promise<boolean> {
  const parts = await sealParts(inParts(letters))
  // The identity in front has sealed the letters, and only that identity could open them. If the letters belong to
  // another identity, store them unsealed. They are sealed when their owner is back.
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
