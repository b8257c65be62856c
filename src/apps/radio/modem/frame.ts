// The envelope of a transaction that is sent as sound: four marker bytes, a version, the length, the bytes, a checksum.

const MAGIC = [0x51, 0x4c, 0x54, 0x01]
const VERSION = 1
/** How many bytes come before the payload. */
const HEAD = 7
/** How many bytes a frame has in addition to its payload. */
export const FRAME_EXTRA = HEAD + 2
const LEAST = 10
const MOST = 16_384
export const LONGEST_FRAME = MOST + FRAME_EXTRA

/** CRC-16/X.25, as used in packet radio. */
export function crc16(bytes: Uint8Array): number {
  let crc = 0xffff
  for (const byte of bytes) {
    crc ^= byte
    for (let i = 0; i < 8; i++) crc = crc & 1 ? (crc >>> 1) ^ 0x8408 : crc >>> 1
  }
  return crc ^ 0xffff
}

/** Whether the last two bytes, low byte first, are the checksum of the others. */
export function isWhole(frame: Uint8Array): boolean {
  const [low = 0, high = 0] = frame.subarray(-2)
  return (low | (high << 8)) === crc16(frame.subarray(0, -2))
}

const canCarry = (payload: Uint8Array): boolean => payload.length >= LEAST && payload.length <= MOST

export function buildFrame(payload: Uint8Array): Uint8Array {
  if (!canCarry(payload)) throw new RangeError('That is not a transaction this radio can carry.')
  const frame = new Uint8Array(payload.length + FRAME_EXTRA)
  frame.set([...MAGIC, VERSION, payload.length & 0xff, payload.length >> 8])
  frame.set(payload, HEAD)
  const crc = crc16(frame.subarray(0, -2))
  frame.set([crc & 0xff, crc >> 8], frame.length - 2)
  return frame
}

/** What a frame carries; null if it is damaged, or not one of ours. */
export function readFrame(frame: Uint8Array): Uint8Array<ArrayBuffer> | null {
  if (frame.length < FRAME_EXTRA || !isWhole(frame)) return null
  const [low = 0, high = 0] = frame.subarray(5)
  const isOurs = MAGIC.every((byte, i) => frame[i] === byte) && frame[4] === VERSION
  return isOurs && (low | (high << 8)) === frame.length - FRAME_EXTRA ? frame.slice(HEAD, -2) : null
}
