// Reads how large a mesh becomes when it is unpacked from the Draco format. A few kilobytes can unpack to millions of
// triangles, whatever the model says about them.
import { fromUtf8 } from '#common/bytes.ts'

const MARK = 'DRACO'
/** The format that models may use: 2.2. */
const VERSION = 0x0202
const MESH = 1
const EDGEBREAKER = 1
const HAS_NOTES = 0x8000

interface Unpacked {
  points: number
  /** Three for each triangle. */
  corners: number
}

/** The size of a mesh after unpacking: infinite if its head cannot be read, and 0 if it is not packed with Draco. */
export function unpackedSize(bytes: Uint8Array): Unpacked {
  // This is not Draco, so the viewer cannot unpack it.
  if (fromUtf8(bytes.subarray(0, MARK.length)) !== MARK) return { points: 0, corners: 0 }
  const view = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength)
  if (bytes.length < 16 || view.getUint16(5) !== VERSION || view.getUint16(9, true) & HAS_NOTES)
    return { points: Infinity, corners: 0 }
  if (view.getUint8(7) !== MESH) return { points: view.getUint32(11, true), corners: 0 }
  const isEdgebreaker = view.getUint8(8) === EDGEBREAKER
  const [first, at] = numberAt(bytes, isEdgebreaker ? 12 : 11)
  const [second] = numberAt(bytes, at)
  return isEdgebreaker ? { points: first, corners: 3 * second } : { points: second, corners: 3 * first }
}

/**
 * Reads a number that has seven bits in each byte, the lowest first; the eighth bit says that more bytes follow. Also
 * returns where the next number starts.
 */
function numberAt(bytes: Uint8Array, start: number): [value: number, next: number] {
  let value = 0
  for (let at = start; ; at++) {
    const byte = bytes[at] ?? 0
    value += (byte & 0x7f) * 2 ** (7 * (at - start))
    if (byte < 0x80) return [value, at + 1]
  }
}
