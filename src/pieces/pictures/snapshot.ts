// A page as a picture. Strangers write these pages, so none is ever opened for it: its text is read, and drawn without scripts.
import { bytesUpTo } from '#chain/content/body.ts'
import { fromUtf8, toBase64 } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { loadPicture } from '#common/picture.ts'
import { request } from '#common/request.ts'
import { drawnPage } from '#common/strangers-pictures/drawn-once.ts'

const WIDTH = 900
const HEIGHT = 1260
/** What browsers lay under every page; its own styles come after these. */
const GROUND = '<style>html{height:100%;background:#fff}body{min-height:100%}</style>'
const WAIT_MS = 6_000
/** A larger page would hold the app up while it is drawn. */
const MOST_BYTES = 8 * 1024 * 1024

/**
 * Looks that can take a browser minutes, and that nobody misses in a small picture. No name of one goes on for longer: read to
 * its end from each place in it, a word of a megabyte would hold the app up, too.
 */
const COSTLY = /(filter|mask|blend-mode)(?=[\w-]{0,20}\s*:)/gi

/** 900 × 1260, the shape of a card. */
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
  // A drawing that names its parts over and over holds the app up, and so does one within a picture's address.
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
    // "100%" would be that of the tile that shows it, in Safari: a strip of the page.
    `<foreignObject ${size}>${drawn}</foreignObject></svg>`,
  ].join('')
}
