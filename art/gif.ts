// Writes small animated pictures as GIF files.

/** Rows of palette letters, all of one size; a space is clear. */
export type Frame = readonly string[]

const CLEAR = ' '

/** An endless animation; each frame replaces the one before. */
export function encodeGif(frames: readonly Frame[], palette: Readonly<Record<string, string>>, frameMs: number) {
  const [first = []] = frames
  const height = first.length
  const width = first[0]?.length ?? 0
  const letters = [CLEAR, ...Object.keys(palette)]
  // The format needs a code size of at least 2, so even one or two letters get a table of four
  // colours. Five letters, the clear one included, take 3 bits and a table of eight.
  const bits = Math.max(2, Math.ceil(Math.log2(letters.length)))
  const colours = letters.flatMap((letter) => rgb(palette[letter] ?? '#000000'))
  // The header announces 2 ** bits colours, so zeros fill the table to that length: five letters
  // give 15 bytes and 9 zeros follow.
  const table = [...colours, ...Array(3 * 2 ** bits - colours.length).fill(0)]

  const bytes = [...ascii('GIF89a'), ...u16(width), ...u16(height), 0x80 | (bits - 1), 0, 0, ...table]
  if (frames.length > 1) bytes.push(0x21, 0xff, 11, ...ascii('NETSCAPE2.0'), 3, 1, 0, 0, 0)
  for (const frame of frames) {
    const pixels = frame.flatMap((row) => [...row].map((letter) => letters.indexOf(letter)))
    // 0b1001 clears the frame's area after it was shown and makes colour 0, the space,
    // transparent. The delay counts hundredths of a second: 120 ms becomes 12.
    bytes.push(0x21, 0xf9, 4, 0b1001, ...u16(frameMs / 10), 0, 0)
    bytes.push(0x2c, 0, 0, 0, 0, ...u16(width), ...u16(height), 0, bits, ...blocks(compress(pixels, bits)))
  }
  return Uint8Array.from([...bytes, 0x3b])
}

const ascii = (text: string) => [...text].map((char) => char.charCodeAt(0))
const u16 = (n: number) => [n & 255, n >> 8]
const rgb = (hex: string) => [1, 3, 5].map((at) => Number.parseInt(hex.slice(at, at + 2), 16))

/**
 * Each piece of at most 255 bytes follows its own length, and a zero ends the list: 300 bytes
 * become 255, data, 45, data, 0.
 */
function blocks(data: number[]): number[] {
  const out: number[] = []
  for (let i = 0; i < data.length; i += 255) {
    const part = data.slice(i, i + 255)
    out.push(part.length, ...part)
  }
  return [...out, 0]
}

/** The format's own LZW: codes grow from `bits + 1` to 12 bits, then the table is emptied. */
function compress(pixels: readonly number[], bits: number): number[] {
  const reset = 2 ** bits
  const out: number[] = []
  let pending = 0
  let filled = 0
  let size = bits + 1
  let table = new Map<string, number>()
  const write = (code: number) => {
    pending |= code << filled
    for (filled += size; filled >= 8; filled -= 8) {
      out.push(pending & 255)
      pending >>= 8
    }
  }
  // Runs of one pixel are never put in the table; their text is already their code.
  const codeOf = (run: string) => table.get(run) ?? Number(run)

  write(reset)
  let run = ''
  for (const pixel of pixels) {
    const longer = run === '' ? String(pixel) : `${run},${pixel}`
    if (run === '' || table.has(longer)) {
      run = longer
      continue
    }
    write(codeOf(run))
    const next = reset + 2 + table.size
    if (next === 4096) {
      write(reset)
      table = new Map()
      size = bits + 1
    } else {
      // The new entry may be the very next code written, so the size has to grow first: 8 doesn't
      // fit in 3 bits.
      if (next === 2 ** size) size++
      table.set(longer, next)
    }
    run = String(pixel)
  }
  write(codeOf(run))
  write(reset + 1)
  if (filled > 0) out.push(pending & 255)
  return out
}
