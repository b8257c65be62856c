// Short videos for the local network, out of the landscapes: node scripts/run.mjs art/clips.ts
import { readFileSync, writeFileSync } from 'node:fs'
import { chromium } from 'playwright-core'
import { findChromium } from '../scripts/chromium.mjs'

const FOLDER = 'network/life/clips'
const WIDTH = 480
const HEIGHT = 270
const RATE = 12

interface Clip {
  name: string
  land: string
  seconds: number
  /** What drifts through it, and which way: pixels in a second. */
  drift: { colour: string; count: number; size: number; x: number; y: number }
}

const CLIPS: readonly Clip[] = [
  { name: 'last-light', land: 'savanna', seconds: 14, drift: { colour: '#3a2030', count: 9, size: 2, x: 16, y: -2 } },
  { name: 'first-snow', land: 'taiga', seconds: 11, drift: { colour: '#ffffff', count: 120, size: 2, x: -9, y: 34 } },
  { name: 'kelp', land: 'seabed', seconds: 12, drift: { colour: '#d8fff4', count: 40, size: 3, x: 2, y: -22 } },
  { name: 'dunes', land: 'dune-sea', seconds: 9, drift: { colour: '#ffe9c4', count: 70, size: 1, x: 90, y: 3 } },
]

interface Coded {
  /** Base64. */
  data: string
  isKey: boolean
}

/** Runs in the browser: moves slowly closer to the land while the specks drift. */
async function film({
  clip,
  picture,
  width,
  height,
  rate,
}: Record<'width' | 'height' | 'rate', number> & { clip: Clip; picture: string }) {
  const land = new Image()
  land.src = picture
  await land.decode()
  const canvas = new OffscreenCanvas(width, height)
  const pen = canvas.getContext('2d')
  const coded: Coded[] = []
  const encoder = new VideoEncoder({
    output: (chunk) => {
      const bytes = new Uint8Array(chunk.byteLength)
      chunk.copyTo(bytes)
      coded.push({
        data: btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join('')),
        isKey: chunk.type === 'key',
      })
    },
    error: (error) => {
      throw error
    },
  })
  encoder.configure({ codec: 'vp8', width, height, bitrate: 180_000, framerate: rate })
  const { colour, count, size, x, y } = clip.drift
  const around = (value: number, length: number) => ((value % length) + length) % length
  for (let at = 0; at < clip.seconds * rate; at++) {
    const time = at / rate
    const near = 1.02 + 0.012 * time
    pen?.drawImage(land, (width * (1 - near)) / 2, (height * (1 - near)) / 2, width * near, height * near)
    if (pen) pen.fillStyle = colour
    for (let speck = 0; speck < count; speck++) {
      const pace = 0.6 + ((speck * 37) % 80) / 100
      const left = around(speck * 97.3 + x * pace * time + 4 * Math.sin(time + speck), width)
      pen?.fillRect(left, around(speck * 53.7 + y * pace * time, height), size, size)
    }
    const frame = new VideoFrame(canvas, { timestamp: time * 1_000_000 })
    encoder.encode(frame, { keyFrame: at % (4 * rate) === 0 })
    frame.close()
  }
  await encoder.flush()
  return coded
}

// The container format, by its published element ids: each element has its length in eight bytes before its content.
const element = (id: string, ...content: readonly Buffer[]): Buffer => {
  const size = Buffer.alloc(8)
  size.writeBigUInt64BE(BigInt(content.reduce((sum, { length }) => sum + length, 0)))
  size[0] = 1
  return Buffer.concat([Buffer.from(id, 'hex'), size, ...content])
}
const whole = (id: string, value: number) => {
  const bytes = Buffer.alloc(4)
  bytes.writeUInt32BE(value)
  return element(id, bytes)
}
const words = (id: string, value: string) => element(id, Buffer.from(value))

function webm(frames: readonly Coded[], seconds: number): Buffer {
  const length = Buffer.alloc(8)
  length.writeDoubleBE(seconds * 1000)
  const blocks = frames.map(({ data, isKey }, at) => {
    const head = Buffer.from([0x81, 0, 0, isKey ? 0x80 : 0])
    head.writeInt16BE(Math.round((at * 1000) / RATE), 1)
    return element('a3', head, Buffer.from(data, 'base64'))
  })
  const picture = element('e0', whole('b0', WIDTH), whole('ba', HEIGHT))
  const track = element('ae', whole('d7', 1), whole('73c5', 1), whole('83', 1), words('86', 'V_VP8'), picture)
  return Buffer.concat([
    element('1a45dfa3', words('4282', 'webm'), whole('4287', 2), whole('4285', 2)),
    element(
      '18538067',
      element(
        '1549a966',
        whole('2ad7b1', 1_000_000),
        element('4489', length),
        words('4d80', 'Quenrix'),
        words('5741', 'Quenrix'),
      ),
      element('1654ae6b', track),
      element('1f43b675', whole('e7', 0), ...blocks),
    ),
  ])
}

const browser = await chromium.launch({ executablePath: findChromium() })
const page = await browser.newPage()
// Browsers only encode video on a secure page, so this one gets an https address.
await page.route('**/*', (route) => route.fulfill({ contentType: 'text/html', body: '' }))
await page.goto('https://clips.invalid/')
for (const clip of CLIPS) {
  const picture = `data:image/jpeg;base64,${readFileSync(`public/land/${clip.land}.jpg`, 'base64')}`
  const frames = await page.evaluate(film, { clip, picture, width: WIDTH, height: HEIGHT, rate: RATE })
  writeFileSync(`${FOLDER}/${clip.name}.webm`, webm(frames, clip.seconds))
}
await browser.close()
