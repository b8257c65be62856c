// Exchanges the notes of unfinished payments with the user's other phones, through the network.
import { now, within } from '#common/clock.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { copySitesNow } from '#people/sites/store/site-copies.ts'
import { notesHere, toBeTold } from '../payment-notes.ts'
import { noteBroughtBack } from '../vault/new-words.ts'
import { takeUp, tellUnheard, unheardOf } from './other-phones.ts'
import { boxOf, deviceName, dropBox, forgetBox, hasHeard, storeBox } from './sealed-box.ts'

const HAND_OVER_MS = 2_000
/** After this time without news, a phone's copy is deleted: nobody will finish its payments any more. */
const OLD_MS = 30 * 86_400_000
/**
 * After this time without news, a phone may be lost. The user's other phone then finishes the lost phone's payments.
 */
const SILENT_MS = 7 * 86_400_000
const TRIES = 3

/**
 * Calls `handOver` for a wallet that was just brought to this device. Before that, forgets what this device has read
 * about the user's other phones: they may have used the wallet since.
 */
export async function takeOver(engine: MasterWallet): Promise<void> {
  for (const { sourceId } of engine.identities()) {
    const identityKey = engine.material.get(sourceId)?.identity
    if (!identityKey) continue
    noteBroughtBack(sourceId)
    forgetBox(identityKey)
  }
  await handOver(engine)
}

/**
 * Exchanges with the network what the user's phones have to tell each other: keys that money came to, the notes of
 * payments, and the list of the user's sites. Never throws, and waits for the network for two seconds at most.
 */
export async function handOver(engine: MasterWallet): Promise<void> {
  const isDue = engine.bookTimer !== null || engine.bookRun !== null
  await within(
    HAND_OVER_MS,
    Promise.allSettled([isDue && engine.syncBooks(), copyNotes(engine), copySitesNow()]),
    undefined,
  )
  tellUnheard(engine)
}

let turn: Promise<unknown> = Promise.resolve()

/**
 * Updates the network's copy for the wallet in front, and takes over the notes of phones that may be lost. Calls run
 * one after the other.
 */
export function copyNotes(engine: MasterWallet): Promise<void> {
  const run = turn.then(() => copyOnce(engine)).finally(() => tellUnheard(engine))
  turn = run.catch(() => {})
  return run
}

async function copyOnce(engine: MasterWallet): Promise<void> {
  if (!engine.identitySource()) return
  const identityKey = engine.identityRootKey()
  if (engine.settings.addressBook === false) return dropBox(identityKey)
  if (!engine.bookOn()) return
  const device = deviceName()
  // Also take over the notes for the user's other wallets: a lost phone may have paid with one of them.
  for (const key of unheardOf(engine))
    if (key !== identityKey) takeUp(engine, await boxOf(key), (from) => from !== device)
  const box = await boxOf(identityKey)
  // A device that is new to the wallet takes over the notes of all other phones: those phones may be lost.
  const isNewHere = !hasHeard(box.name)
  // Stop if the wallet is closed in the meantime. The notes are then copied after the next unlock.
  for (let tries = 0; tries < TRIES && engine.bookOn(); tries++) {
    // Do this again after a conflict: another phone may have begun a payment since.
    takeUp(engine, box, (from, { at }) => from !== device && (isNewHere || now() - at >= SILENT_MS))
    const notes = notesHere()
    const text = textOf(notes)
    if (box.told === text || (notes.size === 0 && !box.copies.has(device))) return

    for (const [name, { at }] of box.copies) if (now() - at > OLD_MS) box.copies.delete(name)
    if (notes.size > 0) box.copies.set(device, { at: now(), notes })
    else box.copies.delete(device)
    if (await storeBox(box)) {
      box.told = text
      copied = textOf(toBeTold(notes))
      return
    }
  }
}

const textOf = (notes: ReadonlyMap<string, string>): string => JSON.stringify([...notes].sort())

/** The notes as they were last copied, without those of the wallet's own payments. */
let copied = textOf(new Map())

/** Whether the notes have changed since they were last copied, except those of the wallet's own payments. */
export const areNotesNew = (): boolean => textOf(toBeTold(notesHere())) !== copied
