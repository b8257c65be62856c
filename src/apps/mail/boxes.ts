// Letters on this device: an inbox and a box of sent letters for each identity. A letter that is kept here is removed
// from the network, unless the network could not say who wrote it.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { type Box, keepLetters, keptLetters, type Letter, sizeOf } from './kept-letters.ts'

const LETTERS_MAX = 500
/**
 * How many bytes of letters a box keeps on this device; `NEW_ROOM` comes on top. There has to be a limit, because
 * anybody can send letters, and the wallet needs room for its payments, too.
 */
const BOX_MAX = 1_400_000

interface Room {
  count: number
  /** Bytes. */
  size: number
}
/** Unread letters from strangers get at least this much room, even if the box is full. */
const NEW_ROOM: Room = { count: 50, size: 300_000 }

/** The newest first. */
export const readMailBox = async (address: string, box: Box): Promise<Letter[]> =>
  (await keptLetters(address, box)).letters

/**
 * Chooses the letters that fit. Drops letters without a proven writer first, and then the oldest letters of the writers
 * who take up the most room.
 */
function fitting(letters: readonly Letter[], { count, size }: Room): { kept: Letter[]; left: Room } {
  const taken = new Map<string, Room>()
  const measured = letters.map((letter) => {
    const from = letter.senderKey ?? letter.mail.from
    const before = taken.get(from) ?? { count: 0, size: 0 }
    const length = sizeOf(letter)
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

/**
 * Returns the letters that fit into a box. An unread letter from a stranger never pushes out a letter that was read, or
 * one from somebody the user has written to.
 */
function worthKeeping(letters: readonly Letter[], writtenTo: ReadonlySet<string>): readonly Letter[] {
  const isKnown = ({ read, verified, mail }: Letter) => read !== false || (verified && writtenTo.has(mail.from))
  const known = fitting(letters.filter(isKnown), { count: LETTERS_MAX, size: BOX_MAX })
  const others = fitting(
    letters.filter((letter) => !isKnown(letter)),
    { count: Math.max(NEW_ROOM.count, known.left.count), size: Math.max(NEW_ROOM.size, known.left.size) },
  )
  const kept = new Set([...known.kept, ...others.kept])
  return letters.filter((letter) => kept.has(letter))
}

let lastChange: Promise<unknown> = Promise.resolve()

/**
 * Changes a box. Changes run one after the other, so that none is lost. `change` gets the letters, newest first, and
 * returns the new list, or the same one if nothing changes. The result is false if the device is full.
 */
export function changeMailBox(
  address: string,
  box: Box,
  change: (letters: readonly Letter[]) => readonly Letter[],
): Promise<boolean> {
  const changed = lastChange.then(async () => {
    const { letters, closed, isOpen } = await keptLetters(address, box)
    const next = change(letters)
    if (next === letters && !isOpen) return true
    const sent = box === 'sent' ? next : await readMailBox(address, 'sent')
    const writtenTo = new Set(sent.flatMap(({ mail }) => mail.to))
    const isKept = await keepLetters(address, box, worthKeeping(next, writtenTo), closed)
    announce('quenrix-mail')
    return isKept
  })
  lastChange = changed.catch(() => {})
  return changed
}

export const unreadMailCount = async (address: string): Promise<number> =>
  (await readMailBox(address, 'inbox')).filter(({ read }) => read === false).length

export const markMailRead = (address: string, id: string): Promise<boolean> =>
  changeMailBox(address, 'inbox', (inbox) => {
    const place = inbox.findIndex((letter) => letter.id === id && letter.read === false)
    return place < 0 ? inbox : inbox.map((letter, at) => (at === place ? { ...letter, read: true } : letter))
  })

/**
 * Takes new letters from the network into the inbox, and returns those that found room. Throws if the device is full.
 */
export async function fetchNewMail(address: string): Promise<Letter[]> {
  const { mail } = window.quenrix
  const listed = await mail.list(hosts.reader)
  // The list belongs to the identity in front, and the user may have switched to another one in the meantime.
  const { address: owner } = await window.quenrix.wallet.identityAddress()
  if (owner !== address) return []

  let known: ReadonlySet<string> = new Set()
  let added: Letter[] = []
  // Writers date their letters themselves. Set a future date to now, or the letter would stay above all others.
  const latest = unixNow()
  // The id is not enough: a cheat could forge a letter, and then send a genuine one of their own with the same id.
  const nameOf = ({ id, mail }: Pick<Letter, 'id' | 'mail'>) => `${id} ${mail.from}`
  const sure = new Set(listed.filter(({ verified }) => verified).map(nameOf))
  const isKept = await changeMailBox(address, 'inbox', (inbox) => {
    known = new Set(inbox.map(({ id }) => id))
    added = listed
      .filter(({ id }) => !known.has(id))
      .map(({ mail, isUnsure: _, ...rest }) => ({
        ...rest,
        mail: { ...mail, t: Math.min(mail.t, latest) },
        read: false,
      }))
    const isProven = (letter: Letter) => !letter.verified && sure.has(nameOf(letter))
    if (added.length === 0 && !inbox.some(isProven)) return inbox
    const before = inbox.map((letter) => (isProven(letter) ? { ...letter, verified: true, why: undefined } : letter))
    return [...added, ...before].sort((a, b) => b.mail.t - a.mail.t)
  })
  if (listed.length === 0) return []
  const kept = new Set((await readMailBox(address, 'inbox')).map(({ id }) => id))
  // Which letters to remove from the network: those that are stored here, and those that did not fit into the box and
  // have no proven writer. While it is unclear who wrote a letter, it waits on the network.
  const done = listed.filter(
    ({ id, verified, isUnsure }) => !isUnsure && (known.has(id) || kept.has(id) || (isKept && !verified)),
  )
  if (done.length > 0) await mail.ack(done.map(({ id }) => id))
  if (!isKept)
    throw new Failure(
      'refused',
      'There is no room for new mail on this device. It waits on the network: free some space, then check again.',
    )
  return added.filter(({ id }) => kept.has(id))
}
