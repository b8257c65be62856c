// Keeps only those elements, attributes and styles of a stranger's SVG that are known to be harmless. Nothing that
// stays can load anything from outside, or bring in another drawing.
const wordsOf = (text: string): Set<string> => new Set(text.split(' '))

const PARTS = wordsOf(
  'svg g a switch defs symbol use image path rect circle ellipse line polyline polygon text tspan linearGradient ' +
    'radialGradient stop pattern clipPath mask filter feBlend feColorMatrix feComponentTransfer feComposite ' +
    'feDisplacementMap feDropShadow feFlood feFuncA feFuncB feFuncG feFuncR feGaussianBlur feMerge feMergeNode ' +
    'feOffset feTurbulence',
)
const PLACES = wordsOf(
  'x y x1 y1 x2 y2 width height cx cy r rx ry fx fy fr dx dy rotate d points viewBox preserveAspectRatio space offset ' +
    'gradientUnits gradientTransform spreadMethod patternUnits patternContentUnits patternTransform maskUnits ' +
    'clipPathUnits filterUnits primitiveUnits in in2 result type values mode operator k1 k2 k3 k4 ' +
    'stdDeviation slope intercept exponent amplitude tableValues baseFrequency numOctaves seed stitchTiles scale ' +
    'xChannelSelector yChannelSelector',
)
/** What the names of harmless attributes and styles begin with. */
const LOOKS =
  /^(fill|stroke|stop-|flood-|background-color|font|color|opacity|display|visibility|overflow|clip|mask|filter|transform|text-anchor|(letter|word)-spacing|(dominant|alignment)-baseline|baseline-shift|mix-blend|isolation|paint-order|(image|shape)-rendering)/

const BITMAP = /^\s*data:image\/(png|jpe?g|gif|webp|avif|bmp);base64,[\w+/=\s]*$/i
/** A reference to another part of the drawing. Browsers decode escapes in names, so a name with escapes is refused. */
export const PART_NAME = /^\s*#([^\s%\\]+)\s*$/
export const PART_IN_VALUE = /url\(\s*["']?#([^\s%\\"'()]+)["']?\s*\)/gi
/**
 * Values that match this are removed, because they could load a file or refer to other values. `isPlain` first takes
 * out references to parts of the drawing, which may stay.
 */
const NAMES_MORE = /\\|\b(url|src|image|set|element|attr|var)\s*\(/i

const isPlain = (value: string): boolean => !NAMES_MORE.test(value.replace(PART_IN_VALUE, ''))

function isKnown({ name, localName, value }: Attr): boolean {
  if (name === 'id' || name === 'style') return true
  if (localName === 'href') return PART_NAME.test(value) || BITMAP.test(value)
  return (PLACES.has(localName) || LOOKS.test(localName)) && isPlain(value)
}

function keepKnown(part: SVGElement): void {
  for (const attribute of [...part.attributes]) if (!isKnown(attribute)) part.removeAttributeNode(attribute)
  for (const name of [...part.style])
    if (!LOOKS.test(name) || !isPlain(part.style.getPropertyValue(name))) part.style.removeProperty(name)
  // Draw no dashes around letters: there is no telling how many there would be.
  if (part.localName === 'text' || part.localName === 'tspan') part.style.strokeDasharray = 'none'
  for (const child of [...part.children])
    if (child instanceof SVGElement && PARTS.has(child.localName)) keepKnown(child)
    else child.remove()
}

/** The length of the longest drawing, in characters, without the pictures inside it. */
const MOST_SIGNS = 2_000_000
const MOST_PARTS = 20_000
/**
 * The most work that the style sheets of a drawing may cause. Each comparison of an element with a rule counts as 1,
 * and so does each character of style written to an element.
 */
const MOST_STYLING = 10_000_000
const PLAIN_SELECTOR = /^[\w\s.#,*>-]+$/

/** Writes the rules of style sheets into every part that they apply to. */
function spreadStyles(page: Document, parts: number): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('\n'))
  const styles = new Map<Element, string>()
  let work = 0
  for (const rule of sheet.cssRules) {
    // Use only plain rules, not those for animation, for print or for a pointer.
    if (!(rule instanceof CSSStyleRule) || !PLAIN_SELECTOR.test(rule.selectorText)) continue
    const style = `${rule.style.cssText};`
    const meant = page.querySelectorAll(rule.selectorText)
    work += parts + meant.length * style.length
    if (work > MOST_STYLING) throw new Error('This drawing has too many styles.')
    for (const part of meant) styles.set(part, (styles.get(part) ?? '') + style)
  }
  for (const [part, style] of styles) part.setAttribute('style', style + (part.getAttribute('style') ?? ''))
}

/**
 * Returns the harmless parts of a drawing; null for a text that is not a drawing, or is larger than anybody would draw.
 * Throws if the style sheets are too much work.
 */
export function knownSvg(text: string): SVGSVGElement | null {
  if (text.replace(/;base64,[\w+/=\s]+/g, '').length > MOST_SIGNS) return null
  const page = new DOMParser().parseFromString(text, 'image/svg+xml')
  const drawing = page.documentElement
  const parts = page.getElementsByTagName('*').length
  if (!(drawing instanceof SVGSVGElement) || parts > MOST_PARTS) return null
  spreadStyles(page, parts)
  keepKnown(drawing)
  return drawing
}
