// Writes PNG files, with a palette of up to 256 colours or without.
import { crc32, deflateSync } from 'node:zlib'
import type { Picture } from './picture.ts'

const chunk = (name: string, data: Uint8Array) => {
  const body = Buffer.concat([Buffer.from(name, 'latin1'), data])
  const out = Buffer.alloc(body.length + 8)
  out.writeUInt32BE(data.length)
  out.set(body, 4)
  out.writeUInt32BE(crc32(body), body.length + 4)
  return out
}

const SIGNATURE = Buffer.from([137, 80, 78, 71, 13, 10, 26, 10])

/** Four bytes a pixel, or one with a palette. */
function fileOf(w: number, h: number, px: Uint8Array | Uint8ClampedArray, kind: 3 | 6, palette: Buffer[] = []): Buffer {
  const head = Buffer.alloc(13)
  head.writeUInt32BE(w)
  head.writeUInt32BE(h, 4)
  head.set([8, kind, 0, 0, 0], 8)
  const wide = px.length / h
  const rows = Buffer.alloc((wide + 1) * h)
  for (let y = 0; y < h; y++) rows.set(px.subarray(y * wide, (y + 1) * wide), y * (wide + 1) + 1)
  const data = chunk('IDAT', deflateSync(rows, { level: 9 }))
  return Buffer.concat([SIGNATURE, chunk('IHDR', head), ...palette, data, chunk('IEND', Buffer.alloc(0))])
}

/** Red, green, blue and how opaque it is for each pixel. */
export const pngOfRgba = ({ w, h, px }: { w: number; h: number; px: Uint8ClampedArray }): Buffer => fileOf(w, h, px, 6)

/** `colours` by number: red, green, blue and how opaque it is, 0 to 255. */
export const pngOf = ({ w, h, px }: Picture, colours: readonly (readonly number[])[]): Buffer =>
  fileOf(w, h, px, 3, [
    chunk('PLTE', Buffer.from(colours.flatMap((colour) => colour.slice(0, 3)))),
    chunk('tRNS', Buffer.from(colours.map((colour) => colour[3] ?? 255))),
  ])
