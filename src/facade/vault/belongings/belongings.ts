// What the user has on this device besides the wallet: letters, invitations, small apps and their data, and how the
// home is arranged. A sealed file of the whole wallet that leaves the device contains these things, too.
import { announce } from '#common/events.ts'
import { bookOf, readAs, text } from '#common/shape.ts'
import { notesOnDisk } from '#common/storage/on-disk.ts'
import { allStored, PIECE_META_KEY, ROOM_KEY, readStored, writeNote, writeStored } from '#common/storage/storage.ts'
import type { WalletContents } from '#common/types/wallet-file.ts'
import { isEmpty, isNote, merged } from '../../payment-notes.ts'
import { clearShelves, putOnShelves, readShelves } from './shelves.ts'

/**
 * Keys that begin like this mark casino chips as this device's own, and not from a wallet file. The marks never leave
 * the device, and are removed together with the chips.
 */
const UP_TO_DATE = 'casino.here.'

/**
 * The beginnings of keys that stay on the device: the notes of the wallet's own payments, what only concerns this
 * device, and what can be read again.
 */
const STAYS = [
  PIECE_META_KEY,
  ROOM_KEY,
  'quenrix.wallet.leaving',
  'quenrix.wallet.on-disk.',
  'quenrix.wallet.owners',
  'quenrix.wallet.brought',
  // What the app is about to store, sign or pay. A stranger's file could say anything here.
  'casino.writing',
  'quenrix.records.open',
  'twetch.paylink',
  UP_TO_DATE,
  'quenrix.runNote',
  'quenrix.signedInAt',
  'quenrix.gfx',
  'quenrix.price',
  'quenrix.chainPrices',
  'bsvsdk_',
  'boot.',
]
const isTakenAlong = (key: string): boolean => !STAYS.some((part) => key.startsWith(part))

/** Lists that two devices may both have begun: their entries are joined. */
const JOINED = ['vykmail.', 'quenrix.tods', 'quenrix.browser.bookmarks', 'quenrix.chat.answered']

interface Belongings {
  /** Texts in the browser's store, by key. */
  belongings: Record<string, string>
  /** What is in the browser's databases, by database and key. */
  shelves: Record<string, string>
}

export const belongingsHere = async (): Promise<Belongings> => ({
  belongings: allStored(isTakenAlong),
  shelves: await readShelves(),
})

export async function clearBelongings({ belongings, shelves }: Belongings): Promise<void> {
  const marks = allStored((key) => key.startsWith(UP_TO_DATE))
  for (const key of Object.keys({ ...belongings, ...marks })) writeStored(key, null)
  await clearShelves(shelves)
}

export async function withBelongings(contents: WalletContents): Promise<WalletContents> {
  const { belongings, shelves } = await belongingsHere()
  return {
    ...contents,
    belongings: { ...contents.belongings, ...belongings },
    shelves: { ...contents.shelves, ...shelves },
  }
}

/**
 * Stores what comes from another device or an earlier time. What is already here is newer, and stays. Returns what
 * finds no room.
 */
export async function putDown(brought: {
  belongings: ReadonlyMap<string, string>
  shelves: ReadonlyMap<string, string>
}): Promise<Belongings> {
  const left = [...brought.belongings].filter(([key, value]) => isTakenAlong(key) && !isPutDown(key, value))
  const shelves = await putOnShelves(Object.fromEntries(brought.shelves))
  announce('quenrix-mail')
  announce('quenrix:tods-changed')
  // The caller now deletes the other copy of these things, which may be the only one on the disk.
  await notesOnDisk()
  return { belongings: Object.fromEntries(left), shelves }
}

/** Stores what came with a wallet file. What finds no room stays in the contents until the next opening. */
export async function unpack(contents: WalletContents): Promise<void> {
  if (!contents.belongings && !contents.shelves) return
  const texts = (book: unknown) => readAs(bookOf(text), book) ?? new Map<string, string>()
  const left = await putDown({ belongings: texts(contents.belongings), shelves: texts(contents.shelves) })
  for (const kind of ['belongings', 'shelves'] as const)
    if (Object.keys(left[kind]).length > 0) contents[kind] = left[kind]
    else delete contents[kind]
}

/**
 * Stores one entry if there is nothing here yet, or joins it with the list that is here. Otherwise, what is here stays.
 * Returns false if there was no room.
 */
function isPutDown(key: string, brought: string): boolean {
  const here = readStored(key)
  // A lost note could cost the payee their money, and its user a second payment.
  if (isNote(key)) return writeNote(key, merged(here, brought))
  const stays = here !== null && !isEmpty(here) && !JOINED.some((part) => key.startsWith(part))
  return stays || writeStored(key, merged(here, brought))
}
