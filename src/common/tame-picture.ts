// Small files that are too much for the page of everybody who sees them. An SVG can name its parts over and over: 1 KB that comes
// to a billion shapes holds the page up for ever. And 50 KB of PNG can unpack to a gigabyte.
import { toHex, utf8 } from './bytes.ts'
import { sha256 } from './hashes.ts'
import { request } from './request.ts'
import { listOf, readAs, words } from './shape.ts'
import { readStoredJson, writeStoredJson } from './storage/storage.ts'

const MOST_SHAPES = 50_000
/** More than a phone's camera takes. */
const MOST_PIXELS = 50_000_000
const MOST_KEPT = 500

/** What moves is drawn anew all the time. */
const MOST_MOVING_SHAPES = 1_000
/** A long path is as much work as many shapes, and so is a long text. */
const PATH_A_SHAPE = 200
const LETTERS_A_SHAPE = 20
const SHAPES_A_FILTER = 30
const MOST_DRAWING_MS = 1_000
const TRIAL_SIDE = 128
const MOST_REMEMBERED = 100
/** What may cost more than it weighs. Whoever was held up twice sees no more of it. */
const ODD = /<!|dash|style|mask|filter|marker|pattern|foreign/i
const MOST_HELD_UP = 2

/** The signs that stand behind their codes, as in `#%61` and `url(#\61 )`. */
const readCodes = (text: string): string =>
  text.replace(/%([0-9a-f]{2})|\\([0-9a-f]{1,6})\s?/gi, (_, ofAddress, ofStyle) =>
    String.fromCharCode(Number.parseInt(ofAddress ?? ofStyle, 16)),
  )

function* partsNamedIn({ localName, value }: Attr): Generator<string> {
  if (localName === 'href') yield readCodes(value.slice(value.indexOf('#') + 1)).trim()
  else for (const [, , id = ''] of readCodes(value).matchAll(/\(\s*(["']?)[^#]*?#(.*?)\1\s*\)/g)) yield id
}

/** The text of the pictures within it. */
function* picturesIn(text: string): Generator<string> {
  for (const [, kind = '', body = ''] of text.matchAll(/data:\s*(image\/svg[^,]*),([^"]*)/gi)) {
    const plain = readCodes(body)
    yield /base64/i.test(kind) ? atob(plain.replace(/[^a-z\d+/].*$/is, '')) : plain
  }
}

function ownShapes(part: Element): number {
  if (part.localName.startsWith('fe')) return SHAPES_A_FILTER
  const path = part.getAttribute('d') ?? part.getAttribute('points') ?? ''
  const letters = part.children.length || part.localName === 'style' ? 0 : part.textContent.length
  return 1 + path.length / PATH_A_SHAPE + letters / LETTERS_A_SHAPE
}

/** How many shapes it comes to, once each part is drawn wherever it is named. */
function shapesIn(text: string): number {
  const page = new DOMParser().parseFromString(text, 'image/svg+xml')
  const named = new Map([...page.querySelectorAll('[id]')].reverse().map((part) => [part.id.trim(), part]))
  const weights = new Map<Element, number>()
  const weigh = (part: Element): number => {
    const known = weights.get(part)
    if (known !== undefined) return known
    // A part within itself is not drawn.
    weights.set(part, 0)
    let sum = ownShapes(part)
    for (const child of part.children) sum += weigh(child)
    for (const attribute of part.attributes) {
      for (const picture of picturesIn(attribute.value)) sum += shapesIn(picture)
      for (const id of partsNamedIn(attribute)) {
        const other = named.get(id)
        if (other) sum += weigh(other)
      }
    }
    weights.set(part, sum)
    return sum
  }
  return weigh(page.documentElement)
}

export function isHeavySvg(text: string): boolean {
  try {
    return shapesIn(text) > (/<animate|<set|@keyframes/i.test(text) ? MOST_MOVING_SHAPES : MOST_SHAPES)
  } catch {
    // Nested deeper than can be counted.
    return true
  }
}

/**
 * What was being drawn when the app ended: no scale knows all that holds a page up, but whoever closes an app that stands still
 * does not meet the same picture again.
 */
const UNFINISHED_KEY = 'quenrix.unfinished-pictures.v1'

async function isQuicklyDrawn(svg: string, address: string): Promise<boolean> {
  const name = toHex(sha256(utf8(svg)))
  const unfinished = readAs(listOf(words), readStoredJson(UNFINISHED_KEY)) ?? []
  if (unfinished.includes(name) || (unfinished.length >= MOST_HELD_UP && ODD.test(svg))) return false
  writeStoredJson(UNFINISHED_KEY, [...unfinished, name].slice(-MOST_REMEMBERED))
  try {
    if (isHeavySvg(svg)) return false
    const picture = await loaded(address)
    const pen = Object.assign(document.createElement('canvas'), { width: TRIAL_SIDE, height: TRIAL_SIDE }).getContext(
      '2d',
      { willReadFrequently: true },
    )
    const began = performance.now()
    pen?.drawImage(picture, 0, 0, TRIAL_SIDE, TRIAL_SIDE)
    pen?.getImageData(0, 0, 1, 1)
    return performance.now() - began < MOST_DRAWING_MS
  } finally {
    writeStoredJson(UNFINISHED_KEY, unfinished)
  }
}

const looked = new Map<string, Promise<string>>()

/** An address at which no picture is: whoever shows it hears so. */
const NONE = 'data:,'

/** An address that shows the picture and cannot change any more; one that fails when it is none, or would hold the page up. */
export function tamePicture(url: string): Promise<string> {
  const known = looked.get(url)
  if (known) return known
  for (const [oldest, address] of looked) {
    if (looked.size < MOST_KEPT) break
    looked.delete(oldest)
    // Whoever shows it has loaded it long ago.
    void address.then((text) => URL.revokeObjectURL(text))
  }
  const looking = look(url).catch(() => {
    // Nobody could see it: the next one who shows it asks again.
    looked.delete(url)
    return NONE
  })
  looked.set(url, looking)
  return looking
}

async function look(url: string): Promise<string> {
  const answer = await request(url)
  if (!answer.ok) throw new Error(`${answer.status}`)
  const picture = await answer.blob()
  const address = URL.createObjectURL(picture)
  const isTame = !/svg/i.test(picture.type) || (await inTurn(picture, address))
  if (isTame && (await pixelsIn(address)) <= MOST_PIXELS) return address
  URL.revokeObjectURL(address)
  return NONE
}

let turn: Promise<unknown> = Promise.resolve()

/** One after the other, so that it is known which one held the page up. */
function inTurn(picture: Blob, address: string): Promise<boolean> {
  const drawn = turn.then(async () => isQuicklyDrawn(await picture.text(), address))
  turn = drawn.catch(() => {})
  return drawn
}

/** Known before the picture is unpacked. */
async function pixelsIn(address: string): Promise<number> {
  const { naturalWidth, naturalHeight } = await loaded(address)
  return naturalWidth * naturalHeight
}

const loaded = (address: string): Promise<HTMLImageElement> =>
  new Promise((resolve, reject) => {
    const picture = new Image()
    picture.onload = () => resolve(picture)
    picture.onerror = reject
    picture.src = address
  })
