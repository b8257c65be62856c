// A stranger's drawing (SVG) as pixels: the browser draws it once, with an eye on the time, and never again.
import { toHex, utf8 } from '../bytes.ts'
import { pause, within } from '../clock.ts'
import { sha256 } from '../hashes.ts'
import { listOf, readAs, words } from '../shape.ts'
import { readStoredJson, writeStoredJson } from '../storage/storage.ts'
import { knownSvg } from './known-svg.ts'
import { loadedPicture, pixelsOf } from './loaded-picture.ts'
import { isLight } from './svg-weight.ts'

const LARGEST = 1200
/** Each has about 12 times the pixels of the one before, so it takes 12 times as long at most. */
const SIDES = [100, 350, LARGEST]
const PATIENCE_MS = 60

/**
 * What was being drawn when the app ended. Should something hold the page up after all, whoever closes the app does not meet it
 * again.
 */
const UNFINISHED_KEY = 'quenrix.unfinished-pictures.v1'
const MOST_REMEMBERED = 100
/** Nobody can weigh a whole page of a stranger's: whoever was held up by so many sees no more of them. */
const MOST_PAGES = 2
const PAGE = 'page '

let turn: Promise<unknown> = Promise.resolve()

/** One after the other: so it is known which one held the page up, and no two are unpacked at once. */
function inTurn<Result>(task: () => Promise<Result>): Promise<Result> {
  const done = turn.then(task)
  turn = done.catch(() => {})
  return done
}

/** Null for a drawing that is none, is more than a page can bear, or has more than `mostPixels` in the pictures within it. */
export const drawnOnce = (text: string, mostPixels: number): Promise<Blob | null> =>
  inTurn(() => watched(nameOf(text), () => draw(text, mostPixels)))

/** The same for a page of HTML, whose SVG is drawn as it is. A few letters can keep a browser from ever having read a page. */
export const drawnPage = (page: string, asSvg: (page: string) => string): Promise<Blob | null> =>
  inTurn(() =>
    // The pixels of such a drawing can be had from a data address only.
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
  // A page that stands still does not hear that it is left.
  document.addEventListener('visibilitychange', finish)
  const began = performance.now()
  try {
    return await task()
  } finally {
    document.removeEventListener('visibilitychange', finish)
    finish()
    // However many there are, half of the time is the user's.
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

/** As large as can be drawn in a moment. */
async function paint(picture: HTMLImageElement): Promise<Blob | null> {
  const canvas = document.createElement('canvas')
  const pen = canvas.getContext('2d', { willReadFrequently: true })
  for (const side of SIDES) {
    const scale = side / Math.max(picture.naturalWidth, picture.naturalHeight)
    canvas.width = Math.max(1, picture.naturalWidth * scale)
    canvas.height = Math.max(1, picture.naturalHeight * scale)
    const began = performance.now()
    pen?.drawImage(picture, 0, 0, canvas.width, canvas.height)
    // Only now is it drawn.
    pen?.getImageData(0, 0, 1, 1)
    if (performance.now() - began > PATIENCE_MS) break
  }
  return new Promise((resolve) => canvas.toBlob(resolve))
}

const UNPACKING_MS = 5_000

/** A large picture at a part of its size; null when it takes too long to unpack. */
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
