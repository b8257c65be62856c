// A browser writes what a page stores to the disk up to a minute later; when it dies before, or its computer does, that minute is gone,
// and every note of a payment with it. So they also lie in the app's folder, which has them before the payment leaves.
import { parseJson } from '#common/json.ts'
import { bookOf, count, readAs, record, text } from '#common/shape.ts'
import { allStored, readStored, writeNote, writeStored } from '#common/storage/storage.ts'
import { dataFiles } from '#phone/phone.ts'

/** Letters that were just taken from the network are nowhere else, either. */
type What = 'notes' | 'letters'

export const isLetter = (key: string): boolean => key.startsWith('vykmail.inbox.')

const fileOf = (what: What): string => `${what}.json`

const Kept = record({ times: count, stored: bookOf(text) })

/** How often they were written there. A browser that lost its last minute is behind. */
const keyOf = (what: What): string => `quenrix.wallet.on-disk.${what}`
const timesHere = (what: What): number => Number(readStored(keyOf(what))) || 0

/** `isOne`: which keys of the browser's store belong to them. */
export async function writeToDisk(what: What, isOne: (key: string) => boolean): Promise<void> {
  const times = timesHere(what) + 1
  // A store that does not count them would always seem to be behind.
  if (!writeNote(keyOf(what), String(times))) return
  await dataFiles.write(fileOf(what), JSON.stringify({ times, stored: allStored(isOne) }))
}

/**
 * Gives `putDown` the notes as they were last written there, when the browser has only older ones. It is to strike none of those: where
 * what was paid for came since then, the browser has lost that, too, and the note brings it back.
 */
export async function bringBack(
  what: What,
  putDown: (stored: [key: string, text: string][]) => boolean,
): Promise<void> {
  const kept = readAs(Kept, parseJson((await dataFiles.read(fileOf(what))) ?? ''))
  if (!kept || kept.times <= timesHere(what)) return
  if (putDown([...kept.stored])) writeNote(keyOf(what), String(kept.times))
}

export const bringBackLetters = (): Promise<void> =>
  bringBack('letters', (boxes) => boxes.filter((box) => !writeStored(...box)).length === 0)
