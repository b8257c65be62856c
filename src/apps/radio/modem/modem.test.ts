/*
 * Follows a payload through the whole modem: it is framed, turned into bits and sound, mixed with
 * noise, heard in blocks and read again. Fixed bytes and bits pin the layout, so that a change
 * made alike in sender and receiver is still noticed.
 */
import { expect, test } from 'vitest'
import { buildFrame, crc16, readFrame } from './frame.ts'
import { listenFor } from './listen.ts'
import { frameBits, speak } from './speak.ts'

const ascii = (text: string) => Uint8Array.from(text, (letter) => letter.charCodeAt(0))
/** Many different bytes, with long runs of ones. */
const payload = Uint8Array.from({ length: 300 }, (_, i) => (i % 7 === 0 ? 255 : i * 37))

test('a frame always has the same layout', () => {
  expect(crc16(ascii('123456789'))).toBe(0x906e)
  const frame = buildFrame(payload)
  // The payload has 300 bytes, 0x012c, so its length is written as 0x2c, 0x01.
  expect([...frame.slice(0, 7)]).toEqual([0x51, 0x4c, 0x54, 1, 1, 0x2c, 0x01])
  expect(readFrame(frame)).toEqual(payload)
  // Sixteen ones get a zero after each full five: 5, 5, 5 and 1, so 19 bits. No flags are asked
  // for here.
  expect(frameBits(Uint8Array.of(255, 255), 0, 0).join('')).toBe('1111101111101111101')
})

test.each([
  ['too short is refused', 9, true],
  ['as short as possible is accepted', 10, false],
  ['as long as possible is accepted', 16_384, false],
  ['too long is refused', 16_385, true],
])('a payload that is %s', (_, length, isRefused) => {
  const build = () => buildFrame(new Uint8Array(length))
  if (isRefused) expect(build).toThrow('That is not a transaction this radio can carry.')
  else expect(build()).toHaveLength(length + 9)
})

test.each([44_100, 48_000])('at %i samples a second, every copy is heard in spite of noise', (rate) => {
  const sound = speak(buildFrame(payload), rate, 3)
  const frames: Uint8Array[] = []
  const push = listenFor(rate, (frame) => frames.push(frame))
  let seed = 1
  // The seed is fixed, so every run hears the same noise, between -0.5 and 0.5.
  const noise = () => {
    seed = (seed * 48_271) % 2_147_483_647
    return seed / 2_147_483_647 - 0.5
  }
  const noisy = sound.map((sample) => 0.4 * sample + 0.12 * noise())
  // 4093 samples are not a whole number of bits at either rate (36.75 and 40 samples a bit), so
  // blocks end inside a bit.
  for (let at = 0; at < noisy.length; at += 4093) push(noisy.subarray(at, at + 4093))
  expect(frames.map(readFrame)).toEqual([payload, payload, payload])
})

test('a frame with a wrong bit, length or version is ignored', () => {
  const bent = (change: (frame: Uint8Array) => void) => {
    const frame = buildFrame(payload)
    change(frame)
    // The checksum is made again, so that the version or the length is what gets the frame
    // refused.
    const crc = crc16(frame.subarray(0, -2))
    frame.set([crc & 0xff, crc >> 8], frame.length - 2)
    return readFrame(frame)
  }
  expect(bent((frame) => frame.set([2], 4))).toBeNull()
  expect(bent((frame) => frame.set([9], 5))).toBeNull()
  // Byte 20 was 225. Here the old checksum stays, so this one fails at the checksum.
  expect(readFrame(buildFrame(payload).with(20, 1))).toBeNull()
})
