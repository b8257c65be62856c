// Reads how many pixels a picture has without unpacking it, because even a small file could fill the memory.
import { indexOfBytes, utf8 } from '#common/bytes.ts'

const startsWith = (bytes: Uint8Array, text: string, at = 0) =>
  [...text].every((char, i) => bytes[at + i] === char.charCodeAt(0))

/** The type of a PNG, JPEG, WebP or KTX2 picture; null for anything else. */
export function sniffImageType(bytes: Uint8Array): string | null {
  if (startsWith(bytes, '\x89PNG')) return 'image/png'
  if (startsWith(bytes, '\xff\xd8')) return 'image/jpeg'
  if (startsWith(bytes, 'RIFF') && startsWith(bytes, 'WE', 8)) return 'image/webp'
  return startsWith(bytes, '\xabKTX') ? 'image/ktx2' : null
}

/**
 * Pixels of a PNG, JPEG, WebP, AVIF, GIF, BMP or KTX2 picture; 0 for anything else, and for a file that ends before it
 * says its size.
 */
export function pixelsIn(bytes: Uint8Array): number {
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  try {
    return Math.abs(area(bytes, view))
  } catch (error) {
    // The file ends before it says its size.
    if (error instanceof RangeError) return 0
    throw error
  }
}

function area(bytes: Uint8Array, view: DataView): number {
  const short = (at: number) => view.getUint16(at, true)
  const long = (at: number) => view.getInt32(at, true)
  if (startsWith(bytes, 'GIF8')) return areaOfGif(view)
  if (startsWith(bytes, 'BM')) return long(18) * long(22)
  if (startsWith(bytes, 'ftyp', 4)) return areaOfAvif(bytes, view)
  switch (sniffImageType(bytes)) {
    case 'image/png':
      return view.getUint32(16) * view.getUint32(20)
    case 'image/jpeg':
      return areaOfJpeg(view)
    case 'image/ktx2':
      return long(20) * long(24)
    case 'image/webp':
      if (startsWith(bytes, 'VP8X', 12)) return (1 + (long(24) & 0xffffff)) * (1 + (long(26) >>> 8))
      if (startsWith(bytes, 'VP8L', 12)) return (1 + (long(21) & 0x3fff)) * (1 + ((long(21) >>> 14) & 0x3fff))
      return (short(26) & 0x3fff) * (short(28) & 0x3fff)
    default:
      return 0
  }
}

/** Browsers make room for the whole first frame of a GIF, even if the file says that the picture is smaller. */
function areaOfGif(view: DataView): number {
  const short = (at: number) => view.getUint16(at, true)
  const flags = view.getUint8(10)
  let at = 13 + (flags >= 0x80 ? 6 << (flags & 7) : 0)
  while (view.getUint8(at) !== 0x2c) {
    const isExtension = view.getUint8(at) === 0x21
    at += isExtension ? 2 : 1
    if (isExtension) while (view.getUint8(at) > 0) at += 1 + view.getUint8(at)
  }
  return Math.max(short(6), short(at + 1) + short(at + 5)) * Math.max(short(8), short(at + 3) + short(at + 7))
}

/** Whether no data follows this marker of a JPEG. */
const isBare = (mark: number) => mark <= 1 || (mark >= 0xd0 && mark <= 0xd8)
/** Whether this marker of a JPEG comes with the picture's size. Three markers in the range mean something else. */
const isSize = (mark: number) => mark >= 0xc0 && mark <= 0xcf && ![0xc4, 0xc8, 0xcc].includes(mark)

function areaOfJpeg(view: DataView): number {
  for (let at = 2; ; ) {
    const mark = view.getUint8(at + 1)
    if (view.getUint8(at) !== 0xff || mark === 0xff) at++
    else if (isBare(mark)) at += 2
    else if (isSize(mark)) return view.getUint16(at + 5) * view.getUint16(at + 7)
    else at += 2 + view.getUint16(at + 2)
  }
}

const AVIF_SIZE = utf8('ispe')

/** An AVIF also names the sizes of its parts. The whole picture has the largest one. */
function areaOfAvif(bytes: Uint8Array, view: DataView): number {
  let largest = 0
  for (let at = indexOfBytes(bytes, AVIF_SIZE); at >= 0; at = indexOfBytes(bytes, AVIF_SIZE, at + 1))
    if (at + 16 <= bytes.length) largest = Math.max(largest, view.getUint32(at + 8) * view.getUint32(at + 12))
  return largest
}
