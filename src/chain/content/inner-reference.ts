// Finds what an inscription points at. Many inscriptions are only a small page, text or drawing that shows a picture
// from another inscription.

const REFERENCE = '([0-9a-f]{64}(?:_\\d+)?)'
const PATH = `(?:https?://[^/\\s"'<>]+)?/content/${REFERENCE}`

/**
 * How a text may point at another inscription, most important first: the picture that a page shows goes before anything
 * that the page only names.
 */
const PLACES = [
  `<img\\b[^>]*?\\ssrc\\s*=\\s*["']?${PATH}`,
  `<image\\b[^>]*?\\s(?:xlink:)?href\\s*=\\s*["']?${PATH}`,
  `!\\[[^\\]]*\\]\\(\\s*${PATH}`,
  `["']${PATH}["']`,
  'b://([0-9a-f]{64})',
].map((place) => new RegExp(place, 'i'))

/** Whether a text looks like an outpoint or a txid. */
export const isReference = (text: string): boolean => /^[0-9a-f]{64}(_\d+)?$/i.test(text)

/** The inscription that a text points at, or null. */
export function extractInnerReference(text: string): string | null {
  for (const place of PLACES) {
    const [, reference] = place.exec(text) ?? []
    if (reference) return reference
  }
  return null
}
