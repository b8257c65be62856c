// Draws a page as a picture. Strangers write these pages, so this never opens them: it reads their text, and draws that
// without scripts.
import { bytesUpTo } from '#chain/content/body.ts'
import { fromUtf8, toBase64 } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { loadPicture } from '#common/picture.ts'
import { request } from '#common/request.ts'
import { drawnPage } from '#common/strangers-pictures/drawn-once.ts'

const WIDTH = 900
const HEIGHT = 1260
/**
 * The white background that browsers give every page. It comes before the page's own styles, so that those can replace
 * it.
 */
const GROUND = '<style>html{height:100%;background:#fff}body{min-height:100%}</style>'
const WAIT_MS = 6_000
/** Drawing a larger page would hold up the app. */
const MOST_BYTES = 8 * 1024 * 1024

/**
 * Finds styles that a browser may need minutes to draw. They are removed, and hardly missed in a small picture. The
 * limit of 20 letters keeps the search fast, even if a stranger writes a word of a megabyte.
 */
const COSTLY = /(filter|mask|blend-mode)(?=[\w-]{0,20}\s*:)/gi

/**
 * Draws a page as it looks at 900 × 1260 pixels, the shape of a card. The picture itself is a little smaller, and much
 * smaller if the page takes long to draw.
 */
export async function snapshotPage(url: string): Promise<HTMLImageElement> {
  const page = await readPage(url).catch(() => null)
  if (page === null) throw new Failure('not-found', 'page is not readable')
  try {
    const picture = await drawnPage(page, pageAsSvg)
    if (!picture) throw new Error('It would hold the app up.')
    return await loadPicture(`data:image/png;base64,${toBase64(new Uint8Array(await picture.arrayBuffer()))}`)
  } catch (cause) {
    throw new Failure('invalid', 'could not draw the page', { cause })
  }
}

async function readPage(url: string): Promise<string | null> {
  const answer = await request(url, { signal: deadline(WAIT_MS) })
  const bytes = answer.ok ? await bytesUpTo(answer, MOST_BYTES) : null
  return bytes && fromUtf8(bytes)
}

export function pageAsSvg(text: string): string {
  // Leave out what could hold up the app: drawings that repeat their own parts over and over, and drawings inside a
  // picture's address.
  const page = new DOMParser().parseFromString(text.replace(/data:image\/svg/gi, 'data:'), 'text/html')
  for (const part of page.querySelectorAll('script, use')) part.remove()
  for (const style of page.querySelectorAll('style')) style.textContent = style.textContent.replace(COSTLY, '$1-no')
  for (const part of page.querySelectorAll('[style]'))
    part.setAttribute('style', (part.getAttribute('style') ?? '').replace(COSTLY, '$1-no'))
  page.head.insertAdjacentHTML('afterbegin', GROUND)
  const drawn = new XMLSerializer().serializeToString(page.documentElement)
  const size = `width="${WIDTH}" height="${HEIGHT}"`
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" ${size}>`,
    // State the size in pixels: with "100%", Safari would take the size of the tile that shows the picture, and draw
    // only a strip of the page.
    `<foreignObject ${size}>${drawn}</foreignObject></svg>`,
  ].join('')
}
