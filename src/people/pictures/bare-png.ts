// Takes out of a PNG where it was taken. A photo that was exported as PNG still has the camera's notes.
import { type Bytes, fromHex, fromUtf8, indexOfBytes, joinBytes } from '#common/bytes.ts'
import { forgetPlaces } from './bare-heic.ts'

const START = fromHex('89504e470d0a1a0a')
/** The camera's notes. They also say how to turn the picture, so all but the place has to stay. */
const NOTES = /^eXIf/
/** Copies of the notes as text. Other texts stay: people keep things there, such as how a picture was made. */
const COPIES = /^[tzi].Xt(XML:com\.adobe\.xmp|Raw profile type|exif:)/i

/** Other files stay as they are. */
export function barePng(file: Bytes): Bytes {
  if (indexOfBytes(file.subarray(0, START.length), START) !== 0) return file
  const view = new DataView(file.buffer, file.byteOffset, file.length)
  const kept: Bytes[] = []
  let from = 0
  let at = START.length
  while (at + 12 <= file.length) {
    const end = at + 12 + view.getUint32(at)
    const part = file.subarray(at, end)
    const name = fromUtf8(part.subarray(4, 40))
    if (NOTES.test(name) && end <= file.length) {
      forgetPlaces(part)
      view.setUint32(end - 4, checksum(part.subarray(4, -4)))
    }
    if (COPIES.test(name)) {
      kept.push(file.subarray(from, at))
      from = end
    }
    at = end
  }
  return joinBytes(...kept, file.subarray(from))
}

/** The CRC-32 that every part of a PNG ends with. */
function checksum(bytes: Bytes): number {
  let sum = -1
  for (const byte of bytes) {
    sum ^= byte
    for (let bit = 0; bit < 8; bit++) sum = (sum >>> 1) ^ (sum & 1 ? 0xedb88320 : 0)
  }
  return ~sum >>> 0
}
