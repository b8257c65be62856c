// Gives a size to an SVG that has none, to fit its view box. Otherwise, it would be drawn tiny, or not at all.
import { fromBase64, fromUtf8, toBase64, utf8 } from '#common/bytes.ts'

const LEAST_WIDTH = 1200
const START = 'data:image/svg+xml'
/** No real picture has a longer opening tag, and searching such a tag could take minutes. */
const LONGEST_TAG = 10_000

/**
 * If the address holds an SVG that has a view box but lacks a size, returns an address of the same SVG with a size.
 * Otherwise, returns the given address.
 */
export function sizeSvgDataUrl(url: string): string {
  if (!url.startsWith(START)) return url
  try {
    const comma = url.indexOf(',')
    const data = url.slice(comma + 1)
    const text = url.slice(0, comma).includes('base64') ? fromUtf8(fromBase64(data)) : decodeURIComponent(data)
    const sized = sizeSvg(text)
    return sized === text ? url : `${START};base64,${toBase64(utf8(sized))}`
  } catch {
    return url
  }
}

function sizeSvg(text: string): string {
  const from = text.search(/<svg\b/i)
  const end = text.indexOf('>', from)
  if (from < 0 || end < 0 || end - from > LONGEST_TAG) return text
  const tag = text.slice(from, end)
  if (/\swidth\s*=/i.test(tag) && /\sheight\s*=/i.test(tag)) return text
  const [, , box = ''] = /\sviewBox\s*=\s*(["'])(.*?)\1/is.exec(tag) ?? []
  const [, , width = 0, height = 0] = box
    .trim()
    .split(/[\s,]+/)
    .map(Number)
  if (!(width > 0 && height > 0)) return text
  const scale = Math.max(1, LEAST_WIDTH / width)
  const size = ` width="${Math.round(width * scale)}" height="${Math.round(height * scale)}"`
  // The tag may have one of the two, and browsers refuse an SVG with the same attribute twice.
  const others = tag.slice(4).replace(/\s(width|height)\s*=\s*(["']).*?\2/gis, '')
  return text.slice(0, from + 4) + size + others + text.slice(end)
}
