// Letters on this device: one inbox and one box of sent ones for each identity. What the network holds is taken from there once
// it lies here.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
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
import { readStoredJson, writeStoredJson } from '#common/storage.ts'
import type { MailRecord } from '#common/types/facade-services.ts'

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

type Box = 'inbox' | 'sent'

const LETTERS_MAX = 500
/** Characters of a whole box. Anybody may write, and the wallet needs room on this device for what it pays. */
const BOX_MAX = 1_500_000

interface Room {
  count: number
  /** Characters. */
  size: number
}
/** Unread letters of strangers find so much room at least, beside a full box. */
const NEW_ROOM: Room = { count: 50, size: 300_000 }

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

const keyOf = (address: string, box: Box): string => `vykmail.${box}.${address}`

/** The newest first. */
export const readMailBox = (address: string, box: Box): Letter[] =>
  readAs(listOf(Stored), readStoredJson(keyOf(address, box))) ?? []

/** Of too many letters those go first that nobody vouches for, then those of whoever takes the most room, from the oldest on. */
function fitting(letters: readonly Letter[], { count, size }: Room): { kept: Letter[]; left: Room } {
  const taken = new Map<string, Room>()
  const measured = letters.map((letter) => {
    const from = letter.senderKey ?? letter.mail.from
    const before = taken.get(from) ?? { count: 0, size: 0 }
    const length = JSON.stringify(letter).length
    const sum = { count: before.count + 1, size: before.size + length }
    taken.set(from, sum)
    return { letter, length, share: Math.max(sum.count / LETTERS_MAX, sum.size / BOX_MAX) }
  })
  measured.sort((a, b) => Number(b.letter.verified) - Number(a.letter.verified) || a.share - b.share)
  const left = { count, size }
  const kept: Letter[] = []
  for (const { letter, length } of measured) {
    if (left.count === 0 || length > left.size) continue
    left.count--
    left.size -= length
    kept.push(letter)
  }
  return { kept, left }
}

/** What was read, and what comes from people whom the user wrote to, gives way to no stranger; and a full box takes new ones. */
function worthKeeping(address: string, letters: readonly Letter[]): readonly Letter[] {
  const writtenTo = new Set(readMailBox(address, 'sent').flatMap(({ mail }) => mail.to))
  const isKnown = ({ read, verified, mail }: Letter) => read !== false || (verified && writtenTo.has(mail.from))
  const known = fitting(letters.filter(isKnown), { count: LETTERS_MAX, size: BOX_MAX })
  const others = fitting(
    letters.filter((letter) => !isKnown(letter)),
    { count: Math.max(NEW_ROOM.count, known.left.count), size: Math.max(NEW_ROOM.size, known.left.size) },
  )
  const kept = new Set([...known.kept, ...others.kept])
  return letters.filter((letter) => kept.has(letter))
}

/** `letters`: the newest first. Answers whether the device had room for them. */
export function writeMailBox(address: string, box: Box, letters: readonly Letter[]): boolean {
  const isKept = writeStoredJson(keyOf(address, box), worthKeeping(address, letters))
  announce('quenrix-mail')
  return isKept
}

export const unreadMailCount = (address: string): number =>
  readMailBox(address, 'inbox').filter(({ read }) => read === false).length

export function markMailRead(address: string, id: string): void {
  const inbox = readMailBox(address, 'inbox')
  if (!inbox.some((letter) => letter.id === id && letter.read === false)) return
  writeMailBox(
    address,
    'inbox',
    inbox.map((letter) => (letter.id === id ? { ...letter, read: true } : letter)),
  )
}

/** Takes new letters from the network into the inbox, and answers them. What finds no room here stays there. */
export async function fetchNewMail(address: string): Promise<Letter[]> {
  const { mail } = window.quenrix
  const listed = await mail.list(hosts.reader)
  if (listed.length === 0) return []
  // The box belongs to the identity in front: it may have changed while the list was on its way.
  const { address: owner } = await window.quenrix.wallet.identityAddress()
  if (owner !== address) return []

  const inbox = readMailBox(address, 'inbox')
  const known = new Set(inbox.map(({ id }) => id))
  // The writer dates a letter: one of tomorrow would stand above all others for good.
  const latest = unixNow()
  const added = listed
    .filter(({ id }) => !known.has(id))
    .map(({ mail, ...letter }): Letter => ({ ...letter, mail: { ...mail, t: Math.min(mail.t, latest) }, read: false }))
  const newest = [...added, ...inbox].sort((a, b) => b.mail.t - a.mail.t)
  const isKept = added.length === 0 || writeMailBox(address, 'inbox', newest)
  const kept = new Set(readMailBox(address, 'inbox').map(({ id }) => id))
  // A full box keeps the newest: what found no place waits on the network, unless nobody is known to have written it.
  const done = listed.filter(({ id, verified }) => known.has(id) || kept.has(id) || (isKept && !verified))
  if (done.length > 0) await mail.ack(done.map(({ id }) => id))
  if (!isKept)
    throw new Failure(
      'refused',
      'There is no room for new mail on this device. It waits on the network: free some space, then check again.',
    )
  return added.filter(({ id }) => kept.has(id))
}
