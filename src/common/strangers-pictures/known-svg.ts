// What is kept of a stranger's SVG: parts and looks that are known to be harmless. Nothing in it moves, names an address, or
// brings a drawing of its own.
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
/** How the names begin of what may stand in an attribute or in a style. */
const LOOKS =
  /^(fill|stroke|stop-|flood-|background-color|font|color|opacity|display|visibility|overflow|clip|mask|filter|transform|text-anchor|(letter|word)-spacing|(dominant|alignment)-baseline|baseline-shift|mix-blend|isolation|paint-order|(image|shape)-rendering)/

const BITMAP = /^\s*data:image\/(png|jpe?g|gif|webp|avif|bmp);base64,[\w+/=\s]*$/i
/** Another part of the drawing. The browser would read codes in its name, so a name with codes is none. */
export const PART_NAME = /^\s*#([^\s%\\]+)\s*$/
export const PART_IN_VALUE = /url\(\s*["']?#([^\s%\\"'()]+)["']?\s*\)/gi
/** What else could name something. */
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
  // How many dashes go around letters cannot be known.
  if (part.localName === 'text' || part.localName === 'tspan') part.style.strokeDasharray = 'none'
  for (const child of [...part.children])
    if (child instanceof SVGElement && PARTS.has(child.localName)) keepKnown(child)
    else child.remove()
}

/** Without the pictures within it. */
const MOST_SIGNS = 2_000_000
const MOST_PARTS = 20_000
/** Looks at parts for style sheets, and letters written at them. */
const MOST_STYLING = 10_000_000
const PLAIN_SELECTOR = /^[\w\s.#,*>-]+$/

/** Writes what style sheets say at each part that it is for. */
function spreadStyles(page: Document, parts: number): void {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(Array.from(page.querySelectorAll('style'), ({ textContent }) => textContent).join('\n'))
  const styles = new Map<Element, string>()
  let work = 0
  for (const rule of sheet.cssRules) {
    // Other rules are for movement, for paper, or for a pointer.
    if (!(rule instanceof CSSStyleRule) || !PLAIN_SELECTOR.test(rule.selectorText)) continue
    const style = `${rule.style.cssText};`
    const meant = page.querySelectorAll(rule.selectorText)
    work += parts + meant.length * style.length
    if (work > MOST_STYLING) throw new Error('This drawing has too many styles.')
    for (const part of meant) styles.set(part, (styles.get(part) ?? '') + style)
  }
  for (const [part, style] of styles) part.setAttribute('style', style + (part.getAttribute('style') ?? ''))
}

/** Null for a text that is no drawing, or is longer than anybody draws. */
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
