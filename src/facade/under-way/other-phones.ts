// Takes over the notes of the user's other phones. A lost phone cannot finish its payments any more, so this one does.
import type { Bytes } from '#common/bytes.ts'
import { listIn, parseJson } from '#common/json.ts'
import { readStored, writeStored } from '#common/storage/storage.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { changesOf } from '../changes.ts'
import { isEmpty, isNote, type Note, putDown } from '../payment-notes.ts'
import { isMadeHere } from '../vault/new-words.ts'
import { HAS_OTHERS, namesOf, withoutOthers } from './other-wallets.ts'
import { type Box, type Copy, deviceName, hasHeard, knownBox, nameOf, noteHeard } from './sealed-box.ts'

/**
 * How many characters of notes to take over at a time. Phones rarely have more than some thousand, and the device may
 * only have room for five million. Somebody else who knows the phrase of a wallet could fill it.
 */
const TAKEN_MAX = 1_000_000
/** How many characters each note counts for besides its own: joining tens of thousands would take the app hours. */
const PER_NOTE = 1_000

/**
 * The notes that this phone has taken over from other phones. A payment that has to wait for such notes empties this
 * list before it waits.
 */
export const brought: Note[] = []

/** Takes over the notes of the phones that `isWanted` chooses. Returns whether there was room for them. */
export function takeUp(
  engine: MasterWallet,
  { name, copies }: Box,
  isWanted: (from: string, copy: Copy) => boolean,
): boolean {
  const others = [...copies].filter((copy) => isWanted(...copy))
  if (others.length === 0 && hasHeard(name)) return true
  const told = others.flatMap(([, copy]) => [...copy.notes].filter(([key]) => isNote(key)))
  const names = told.length > 0 ? namesOf(engine, (box) => box !== name) : []
  const notes = smallest(told.map((note) => withoutOthers(note, names)).filter(([, text]) => !isEmpty(text)))
  const isKept = putDown(notes)
  brought.push(...notes)
  if (notes.length > 0) {
    writeStored(HAS_OTHERS, '1')
    engine.takeCutShort()
  }
  noteHeard(name, isKept)
  // A full device leaves the copies at the network, to take them over later.
  if (!isKept) return false
  // From now on, these notes are this device's own.
  for (const [from] of others) copies.delete(from)
  return true
}

/** Returns the smallest notes, as many as `TAKEN_MAX` allows. */
function smallest(notes: readonly Note[]): Note[] {
  // Keys take up room, too.
  const sizeOf = ([key, text]: Note) => PER_NOTE + key.length + text.length
  let room = TAKEN_MAX
  return notes
    .toSorted((one, other) => sizeOf(one) - sizeOf(other))
    .filter((note) => {
      room -= sizeOf(note)
      return room >= 0
    })
}

/** Notes of payments whose payee must be told of the money. The activity does not show whether the payee was told. */
const TO_TELL = ['quenrix.pay.undelivered.v1', 'quenrix.paymail.untold.v1']

/**
 * If another phone was making the same payment as this one, takes over that phone's notes. Returns false if there was
 * no such phone, or no room for the notes.
 */
export async function takeUpSame(engine: MasterWallet, txid: string): Promise<boolean> {
  const identityKey = engine.material.get(engine.identitySource()?.id ?? '')?.identity
  const box = identityKey && knownBox(identityKey)
  if (!box || !TO_TELL.some((key) => readStored(key)?.includes(txid))) return false
  const device = deviceName()
  const leftBy = ({ notes }: Copy) => TO_TELL.flatMap((key) => listIn(parseJson(notes.get(key) ?? '')))
  const others = [...box.copies].filter(([from, copy]) => from !== device && leftBy(copy).length > 0)
  if (others.length === 0) return false
  const { isBegunElsewhere } = await import('../services/payment-clients.ts')
  const same = others.flatMap(([from, copy]) => (isBegunElsewhere(txid, leftBy(copy)) ? [from] : []))
  // If there is no room for these notes, it would not help to refuse the payment: the next press would not know of them
  // either.
  return same.length > 0 && takeUp(engine, box, (from) => same.includes(from))
}

/** The keys of the user's identities for which this phone has not yet read the notes of the other phones. */
export const unheardOf = (engine: MasterWallet): Bytes[] =>
  engine.identities().flatMap(({ sourceId }) => {
    const key = isMadeHere(sourceId) ? undefined : engine.material.get(sourceId)?.identity
    return key && !hasHeard(nameOf(key)) ? [key] : []
  })

export const isUnheard = (engine: MasterWallet): boolean => engine.bookOn() && unheardOf(engine).length > 0

/**
 * Tells the screens whether this phone still has to read the notes of the user's other phones. Until then, users could
 * pay for something twice.
 */
export function tellUnheard(engine: MasterWallet): void {
  const otherPhoneUnheard = isUnheard(engine)
  if (engine.otherPhoneUnheard === otherPhoneUnheard) return
  engine.otherPhoneUnheard = otherPhoneUnheard
  changesOf(engine)()
}
