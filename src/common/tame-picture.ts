// Small files that are too much for the page of everybody who sees them. An SVG can name its parts over and over: 1 KB that comes
// to a billion shapes holds the page up for ever. And 50 KB of PNG can unpack to a gigabyte.
import { request } from './request.ts'

const MOST_SHAPES = 50_000
/** More than a phone's camera takes. */
const MOST_PIXELS = 50_000_000
const MOST_KEPT = 500

/** Whether it comes to too many shapes, once each part is drawn wherever it is named. */
export function isHeavySvg(text: string): boolean {
  const page = new DOMParser().parseFromString(text, 'image/svg+xml')
  const named = new Map([...page.querySelectorAll('[id]')].reverse().map((part) => [part.id, part]))
  const weights = new Map<Element, number>()
  const weigh = (part: Element): number => {
    const known = weights.get(part)
    if (known !== undefined) return known
    // A part within itself is not drawn.
    weights.set(part, 0)
    let sum = 1
    for (const child of part.children) sum += weigh(child)
    for (const { value } of part.attributes)
      for (const [, id = ''] of value.matchAll(/#([^\s"')]+)/g)) {
        const other = named.get(id)
        if (other) sum += weigh(other)
      }
    weights.set(part, sum)
    return sum
  }
  try {
    return weigh(page.documentElement) > MOST_SHAPES
  } catch {
    // Nested deeper than can be counted.
    return true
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
  if (/svg/i.test(picture.type) && isHeavySvg(await picture.text())) return NONE
  const address = URL.createObjectURL(picture)
  if ((await pixelsIn(address)) <= MOST_PIXELS) return address
  URL.revokeObjectURL(address)
  return NONE
}

/** Known before the picture is unpacked. */
const pixelsIn = (address: string): Promise<number> =>
  new Promise((resolve, reject) => {
    const picture = new Image()
    picture.onload = () => resolve(picture.naturalWidth * picture.naturalHeight)
    picture.onerror = reject
    picture.src = address
  })
