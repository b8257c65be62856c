// Turns strangers' drawings and HTML pages into pixels, so that showing them again is no work. Those that are slow to
// draw come out smaller.
import { toHex, utf8 } from '../bytes.ts'
import { pause, within } from '../clock.ts'
import { sha256 } from '../hashes.ts'
import { listOf, readAs, words } from '../shape.ts'
import { readStoredJson, writeStoredJson } from '../storage/storage.ts'
import { knownSvg } from './known-svg.ts'
import { loadedPicture, pixelsOf } from './loaded-picture.ts'
import { isLight } from './svg-weight.ts'

const LARGEST = 1200
/**
 * The sizes in pixels at which `paint` draws a picture, one after the other. Each takes about 12 times as long as the
 * one before.
 */
const SIDES = [100, 350, LARGEST]
const PATIENCE_MS = 60

/**
 * The key for the list of pictures that the app began to draw and never finished. They may have frozen the page, so
 * they are not drawn again.
 */
const UNFINISHED_KEY = 'quenrix.unfinished-pictures.v1'
const MOST_REMEMBERED = 100
/**
 * Once this many HTML pages may have frozen the app, it draws no HTML pages any more: nobody can tell beforehand which
 * ones are safe.
 */
const MOST_PAGES = 2
const PAGE = 'page '

let turn: Promise<unknown> = Promise.resolve()

/** Runs one task after the other, so that it is clear which picture froze the page, and no two are unpacked at once. */
function inTurn<Result>(task: () => Promise<Result>): Promise<Result> {
  const done = turn.then(task)
  turn = done.catch(() => {})
  return done
}

/**
 * Draws a stranger's SVG as pixels. Returns null or fails if the text is not a drawing, or if drawing it could freeze
 * the page. `mostPixels` is the limit for all pictures inside it together.
 */
export const drawnOnce = (text: string, mostPixels: number): Promise<Blob | null> =>
  inTurn(() => watched(nameOf(text), () => draw(text, mostPixels)))

/**
 * Turns a page of HTML into pixels. There is no check beforehand of how much work that is, and even a very short page
 * can freeze the app.
 */
export const drawnPage = (page: string, asSvg: (page: string) => string): Promise<Blob | null> =>
  inTurn(() =>
    // The browser only lets the app read the pixels of such a drawing if it was loaded from a data address.
    watched(PAGE + nameOf(page), async () =>
      paint(await loadedPicture(`data:image/svg+xml;charset=utf-8,${encodeURIComponent(asSvg(page))}`)),
    ),
  )

const nameOf = (text: string): string => toHex(sha256(utf8(text)))

async function watched(name: string, task: () => Promise<Blob | null>): Promise<Blob | null> {
  const unfinished = readAs(listOf(words), readStoredJson(UNFINISHED_KEY)) ?? []
  const pages = unfinished.filter((one) => one.startsWith(PAGE))
  if (unfinished.includes(name) || (name.startsWith(PAGE) && pages.length >= MOST_PAGES)) return null
  const finish = () => void writeStoredJson(UNFINISHED_KEY, unfinished)
  writeStoredJson(UNFINISHED_KEY, [...unfinished, name].slice(-MOST_REMEMBERED))
  // A frozen page gets no events. So if this one arrives, the drawing has not frozen the page, and can be taken off the
  // list.
  document.addEventListener('visibilitychange', finish)
  const began = performance.now()
  try {
    return await task()
  } finally {
    document.removeEventListener('visibilitychange', finish)
    finish()
    // Pause for as long as the drawing took, so that the page can answer the user between two pictures.
    await pause(performance.now() - began)
  }
}

async function draw(text: string, mostPixels: number): Promise<Blob | null> {
  const drawing = knownSvg(text)
  if (!drawing || !isLight(drawing, LARGEST)) return null
  let pixels = 0
  const bitmaps = Array.from(drawing.querySelectorAll('image'), ({ href }) => href.baseVal)
  for (const bitmap of new Set(bitmaps)) pixels += await pixelsOf(bitmap)
  if (pixels > mostPixels) return null

  const known = new XMLSerializer().serializeToString(drawing)
  const address = URL.createObjectURL(new Blob([known], { type: 'image/svg+xml' }))
  try {
    return await paint(await loadedPicture(address))
  } finally {
    URL.revokeObjectURL(address)
  }
}

/**
 * Draws the picture in larger and larger sizes, and returns the last one. Stops after the first size that takes long.
 */
async function paint(picture: HTMLImageElement): Promise<Blob | null> {
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  for (const side of SIDES) {
    const scale = side / Math.max(picture.naturalWidth, picture.naturalHeight)
    canvas.width = Math.max(1, picture.naturalWidth * scale)
    canvas.height = Math.max(1, picture.naturalHeight * scale)
    const began = performance.now()
    pen?.drawImage(picture, 0, 0, canvas.width, canvas.height)
    // Read a pixel, since only this makes the browser draw the picture now.
    pen?.getImageData(0, 0, 1, 1)
    if (performance.now() - began > PATIENCE_MS) break
  }
  return new Promise((resolve) => canvas.toBlob(resolve))
}

const UNPACKING_MS = 5_000

/** Makes a large picture smaller; null if it can't be unpacked, or not in time. */
export const shrunk = (file: Blob, scale: number): Promise<Blob | null> =>
  inTurn(async () => {
    const picture = await within(
      UNPACKING_MS,
      createImageBitmap(file).catch(() => null),
      null,
    )
    if (!picture) return null
    const canvas = document.createElement('canvas')
    canvas.width = Math.max(1, picture.width * scale)
    canvas.height = Math.max(1, picture.height * scale)
    canvas.getContext('2d')?.drawImage(picture, 0, 0, canvas.width, canvas.height)
    picture.close()
    return new Promise((resolve) => canvas.toBlob(resolve, file.type))
  })
