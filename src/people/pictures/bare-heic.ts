// Takes out of a HEIC, AVIF or WebP picture where it was taken. The file keeps its length, because it may list at which
// byte each of its parts begins.
import { type Bytes, fromHex, indexOfBytes, utf8 } from '#common/bytes.ts'

/** What such files have at their fifth or ninth byte. */
const KINDS = [utf8('ftyp'), utf8('WEBP')]
/** The camera's notes begin with one of these: the order of their bytes, and that their first list follows at once. */
const NOTES = [fromHex('4d4d002a00000008'), fromHex('49492a0008000000')]
const FIRST_LIST = 8
/** Leads to the list of notes about the place. */
const PLACE = 0x8825
/** How many bytes a value has, by its type. */
const SIZES = [0, 1, 1, 2, 4, 8, 1, 1, 2, 4, 8, 4, 8]

/** Changes the place that the picture names to zeros. Other files stay as they are. */
export function bareHeic(file: Bytes): Bytes {
  if (KINDS.some((kind) => indexOfBytes(file.subarray(4, 12), kind) >= 0)) forgetPlaces(file)
  return file
}

/** Changes the place in a camera's notes to zeros, wherever the notes are. */
export function forgetPlaces(file: Bytes): void {
  for (const beginning of NOTES) {
    const at = indexOfBytes(file, beginning)
    if (at >= 0) forgetPlace(file.subarray(at))
  }
}

function forgetPlace(notes: Bytes): void {
  const view = new DataView(notes.buffer, notes.byteOffset, notes.length)
  const isLittle = notes[0] === 0x49
  const notesAt = (list: number) => Array.from({ length: view.getUint16(list, isLittle) }, (_, i) => list + 2 + 12 * i)
  try {
    const place = notesAt(FIRST_LIST).find((note) => view.getUint16(note, isLittle) === PLACE)
    for (const note of place ? notesAt(view.getUint32(place + 8, isLittle)) : []) {
      const length = (SIZES[view.getUint16(note + 2, isLittle)] ?? 0) * view.getUint32(note + 4, isLittle)
      // Longer values stand elsewhere.
      const value = length > 4 ? view.getUint32(note + 8, isLittle) : note + 8
      notes.fill(0, value, value + length)
    }
  } catch {
    // Nobody can read damaged notes.
  }
}
