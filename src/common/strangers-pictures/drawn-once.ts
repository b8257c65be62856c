// Turns a stranger's drawing (SVG) into pixels: drawn only once, and smaller if it would take too long.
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
 * The sizes to try, in pixels. Each has about 12 times the pixels of the one before, so it takes about 12 times as
 * long.
 */
const SIDES = [100, 350, LARGEST]
const PATIENCE_MS = 60

/**
 * The pictures that were being drawn when the app ended. They are not drawn again, so if one of them froze the page, it
 * is enough to close the app.
 */
const UNFINISHED_KEY = 'quenrix.unfinished-pictures.v1'
const MOST_REMEMBERED = 100
/**
 * How many strangers' pages may freeze the app before no more are drawn. Nobody can tell beforehand how much work a
 * whole page is.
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
 * Draws a stranger's SVG as pixels. Returns null or fails if the text is not a drawing, if it is too much work for a
 * page, or if the pictures inside it have more than `mostPixels`.
 */
export const drawnOnce = (text: string, mostPixels: number): Promise<Blob | null> =>
  inTurn(() => watched(nameOf(text), () => draw(text, mostPixels)))

/**
 * Draws a page of HTML as pixels. Unlike in `drawnOnce`, nobody checks beforehand how much work that is, and a few
 * letters are enough to keep a browser busy for ever.
 */
export const drawnPage = (page: string, asSvg: (page: string) => string): Promise<Blob | null> =>
  inTurn(() =>
    // Use a data address: the browser lets us read the pixels of such a drawing only if it came from one.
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
  // If the user leaves the app now, this drawing has not frozen it: a frozen page hears of nothing.
  document.addEventListener('visibilitychange', finish)
  const began = performance.now()
  try {
    return await task()
  } finally {
    document.removeEventListener('visibilitychange', finish)
    finish()
    // Wait as long as the drawing took, so that half of the time belongs to the user, however many pictures there are.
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

/** Draws the picture as large as can be done in a moment. */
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

/** A large picture at a fraction of its size; null if it takes too long to unpack. */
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
