// Takes out of a photo what the camera wrote beside the picture: where and when it was taken, and with which device.
import { type Bytes, fromHex, indexOfBytes, joinBytes, utf8 } from '#common/bytes.ts'

/** Every JPEG begins with these two bytes. */
const START = 0xffd8
/** The second byte of the marks between a JPEG's parts. The first one is always 0xff. */
const MARKS = { notes: 0xe1, colours: 0xe2, adobe: 0xee, lastOfApps: 0xef, comment: 0xfe, picture: 0xda, end: 0xd9 }
const CAMERA = utf8('Exif\0\0')
const PROFILE = utf8('ICC_PROFILE')
/** The camera's note on how to turn the picture. */
const TURN = 0x0112

/** Returns a photo without the camera's notes. It looks the same. Any other file is returned as it is. */
export function barePhoto(photo: Bytes): Bytes {
  if (numberAt(photo, 0) !== START) return photo
  const kept = [photo.subarray(0, 2)]
  let at = 2
  while (photo[at] === 0xff && photo[at + 1] !== MARKS.picture) {
    const end = at + 2 + numberAt(photo, at + 2)
    const part = photo.subarray(at, end)
    if (part[1] === MARKS.notes && says(part, CAMERA)) kept.push(onlyTurn(turnIn(part)))
    else if (isSeen(part)) kept.push(part)
    at = end
  }
  // Some phones add more behind the picture, such as a short film with notes of its own.
  return photo[at] === 0xff ? joinBytes(...kept, photo.subarray(at, endOfPicture(photo, at))) : photo
}

const numberAt = (photo: Bytes, at: number): number => ((photo[at] ?? 0) << 8) | (photo[at + 1] ?? 0)
const says = (part: Bytes, word: Bytes): boolean => indexOfBytes(part.subarray(4, 4 + word.length), word) === 0

/** Whether the picture would look different without this part. */
function isSeen(part: Bytes): boolean {
  const [, mark = 0] = part
  if (mark === MARKS.colours) return says(part, PROFILE)
  return mark < MARKS.notes || mark === MARKS.adobe || (mark > MARKS.lastOfApps && mark !== MARKS.comment)
}

function endOfPicture(photo: Bytes, start: number): number {
  let at = start
  while (at >= 0 && photo[at + 1] !== MARKS.end) {
    const mark = photo[at + 1] ?? 0
    // Between the parts of a picture, 0xff also stands for itself, and before marks that have no length.
    const isPart = (mark >= 0xc0 && mark < 0xd0) || (mark > MARKS.end && mark < 0xff)
    at = photo.indexOf(0xff, at + (isPart ? 2 + numberAt(photo, at + 2) : 1))
  }
  return at < 0 ? photo.length : at + 2
}

/** How to turn the picture so that it is upright: from 1, which means not at all, to 8. */
function turnIn(notes: Bytes): number {
  const view = new DataView(notes.buffer, notes.byteOffset + 10, notes.length - 10)
  try {
    const isLittle = view.getUint16(0) === 0x4949
    const list = view.getUint32(4, isLittle)
    for (let i = 0; i < view.getUint16(list, isLittle); i++) {
      const note = list + 2 + 12 * i
      if (view.getUint16(note, isLittle) === TURN) return view.getUint16(note + 8, isLittle)
    }
  } catch {
    // Browsers don't turn a picture with damaged notes, either.
  }
  return 1
}

const onlyTurn = (turn: number): Bytes =>
  joinBytes(fromHex('ffe10022'), CAMERA, fromHex(`4d4d002a0000000800010112000300000001000${turn % 10}000000000000`))
