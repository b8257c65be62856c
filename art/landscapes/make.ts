// The landscapes of the districts: node scripts/run.mjs art/landscapes/make.ts [name …]
// Paints all of them if you give no name; each takes one core half a minute. Set CORES to how many to paint at once.
import { mkdirSync, writeFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { Worker } from 'node:worker_threads'
import { type Browser, chromium } from 'playwright-core'
import { LAND_PICTURES } from '#games/pixels/landscapes.ts'
import { findChromium } from '../../scripts/chromium.mjs'

const WIDTH = 800
const HEIGHT = 450
const QUALITY = 0.8

/** Chromium writes the file; `rgb` has three bytes for each pixel. */
async function jpegOf(browser: Browser, rgb: Uint8Array): Promise<Buffer> {
  const page = await browser.newPage()
  const url = await page.evaluate(
    ([base64, width, height, quality]) => {
      const bytes = Uint8Array.from(atob(base64), (letter) => letter.charCodeAt(0))
      const picture = new ImageData(width, height)
      picture.data.forEach((_, i) => {
        picture.data[i] = i % 4 === 3 ? 255 : (bytes[Math.floor(i / 4) * 3 + (i % 4)] ?? 0)
      })
      const canvas = document.createElement('canvas')
      canvas.width = width
      canvas.height = height
      canvas.getContext('2d')?.putImageData(picture, 0, 0)
      return canvas.toDataURL('image/jpeg', quality)
    },
    [Buffer.from(rgb).toString('base64'), WIDTH, HEIGHT, QUALITY] as const,
  )
  await page.close()
  return Buffer.from(url.slice(url.indexOf(',') + 1), 'base64')
}

const wanted = process.argv.slice(2)
const left = LAND_PICTURES.filter((name) => !wanted.length || wanted.includes(name))
mkdirSync('public/land', { recursive: true })
const browser = await chromium.launch({ executablePath: findChromium() })

async function paintSome() {
  const worker = new Worker('./scripts/run.mjs', { argv: ['art/landscapes/worker.ts'] })
  for (let name = left.shift(); name; name = left.shift()) {
    worker.postMessage({ name, width: WIDTH, height: HEIGHT })
    const rgb = await new Promise<Uint8Array>((resolve, reject) => {
      worker.once('message', resolve)
      worker.once('error', reject)
    })
    writeFileSync(`public/land/${name}.jpg`, await jpegOf(browser, rgb))
  }
  await worker.terminate()
}
const cores = Math.min(left.length, Number(process.env.CORES ?? availableParallelism()))
await Promise.all(Array.from({ length: cores }, paintSome))
await browser.close()
process.exit(0)
