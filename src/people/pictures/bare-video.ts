// Takes out of a video where it was taken: phones write that into the file by themselves.
import { type Bytes, indexOfBytes, utf8 } from '#common/bytes.ts'

/** "+59.3293+018.0686/": degrees to the north and to the east, and sometimes the height. */
const PLACE = /[+-]\d\d\.\d+[+-]\d{3}\.\d+(?:[+-]\d+(?:\.\d+)?)?\//g
/** The part that has the place as numbers. Programs that make videos smaller write it. */
const NUMBERS = utf8('loci\0\0\0\0')
/** The name of the part that describes a video. */
const ABOUT = 0x6d6f6f76

/** Changes the place that the video names to 0° north and 0° east. All other files stay as they are. */
export function bareVideo(file: Bytes): Bytes {
  const view = new DataView(file.buffer, file.byteOffset, file.length)
  let at = 0
  while (at + 16 <= file.length) {
    const said = view.getUint32(at)
    // A part can be longer than such a number says, or reach to the end of the file.
    const length = said === 1 ? Number(view.getBigUint64(at + 8)) : said || file.length - at
    if (length < 8) break
    if (view.getUint32(at + 4) === ABOUT) forgetPlace(file.subarray(at, at + length))
    at += length
  }
  return file
}

function forgetPlace(about: Bytes): void {
  // One character for each byte.
  const text = new TextDecoder('latin1').decode(about)
  for (const { 0: place, index } of text.matchAll(PLACE)) about.set(utf8(place.replace(/\d/g, '0')), index)
  const at = indexOfBytes(about, NUMBERS)
  if (at < 4) return
  const start = at - 4
  const length = new DataView(about.buffer, about.byteOffset).getUint32(start)
  // Keep the two letters that name the language.
  about.fill(0, at + NUMBERS.length + 2, start + length)
}
