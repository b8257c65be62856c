// Estimates how much work it is for the browser to draw an SVG. Use it only after `known-svg.ts` has removed the
// harmful parts.
import { PART_IN_VALUE, PART_NAME } from './known-svg.ts'

const MOST_SHAPES = 20_000
/** The greatest total length of all outlines in a drawing, in pixels at the largest size at which it is drawn. */
const MOST_LENGTH = 100_000_000
const MOST_MS = 2_000

/** How many plain shapes each of these elements counts as, because it takes that long to draw. */
const HEAVY: Readonly<Record<string, number>> = {
  image: 100,
  pattern: 100,
  feGaussianBlur: 100,
  feDropShadow: 100,
  feDisplacementMap: 100,
  feTurbulence: 100,
}
const SHAPES_A_FILTER = 50
/**
 * An element counts as one more shape for every 200 characters of its attributes. A very long path counts as even more,
 * because twice the length is more than twice the work.
 */
const SIGNS_A_SHAPE = 200
const SIGNS_OF_A_LONG_PATH = 12_000
const LETTERS_A_SHAPE = 20
const DASHES_A_SHAPE = 50

/** How many pixels the units of fixed length have, rounded up. */
const PIXELS: Readonly<Record<string, number>> = { '': 1, px: 1, q: 1, pt: 4 / 3, mm: 3.78, pc: 16, cm: 37.8, in: 96 }
/** The largest font size that Chromium draws, in pixels. */
const LARGEST_LETTER = 10_000
/** The width of a drawing that doesn't say its size, in pixels. */
const USUAL_WIDTH = 300

const SVG = 'http://www.w3.org/2000/svg'
const SIDES = ['width', 'height', 'r', 'rx', 'ry', 'x1', 'x2', 'y1', 'y2']

const numbersIn = (text: string): number[] =>
  text
    .trim()
    .split(/[\s,]+/)
    .map((number) => Math.abs(Number(number.replace(/px$/, ''))))

/**
 * Returns the greatest size that an element can have, in pixels; NaN if that can't be estimated, as for a sum. `whole`
 * is what "100%" means, and `letter` what "1em" means.
 */
function sizeOf(part: SVGElement, name: string, whole: number, letter = LARGEST_LETTER): number {
  const text = part.getAttribute(name) ?? ''
  if (/[(/]|inherit/i.test(text)) return Number.NaN
  const [, number = '0', unit = ''] = /^\s*([-+.\d]+(?:e[-+]?\d+)?)(%|[a-z]*)/i.exec(text) ?? []
  const size = Math.abs(Number.parseFloat(number)) || 0
  return size * (PIXELS[unit.toLowerCase()] ?? (/%|v|cq/i.test(unit) ? whole / 100 : letter))
}

/** Returns the attributes and styles of an element, each as its name and value. */
function* looksOf(part: SVGElement): Generator<[name: string, value: string]> {
  for (const { localName, value } of part.attributes) if (localName !== 'style') yield [localName, value]
  for (const name of part.style) yield [name, part.style.getPropertyValue(name)]
}

/** Returns the width and height of an element's view box; null if it has none, or an invalid or empty one. */
function viewBoxOf(part: SVGElement): [width: number, height: number] | null {
  const box = (part as Partial<SVGSVGElement>).viewBox?.baseVal
  return box && box.width > 0 && box.height > 0 ? [box.width, box.height] : null
}

/** Returns the greatest size that "100%" can mean inside the drawing. */
function wholeOf(parts: readonly SVGElement[]): number {
  const views = parts.filter((part) => /^(svg|symbol|use)$/.test(part.localName))
  let whole = USUAL_WIDTH
  for (const view of views)
    whole = Math.max(whole, sizeOf(view, 'width', 0), sizeOf(view, 'height', 0), ...(viewBoxOf(view) ?? []))
  // Views of more than 100% may lie inside each other.
  for (const view of views) whole = Math.max(whole, sizeOf(view, 'width', whole), sizeOf(view, 'height', whole))
  return whole
}

/** Returns the greatest length that an element's outline can have, before it is enlarged. */
function lengthOf(part: SVGElement, whole: number): number {
  const kind = part.localName
  if (/^(path$|poly)/.test(kind)) {
    const path = document.createElementNS(SVG, 'path')
    path.setAttribute('d', kind === 'path' ? (part.getAttribute('d') ?? '') : `M${part.getAttribute('points') ?? ''}z`)
    return path.getTotalLength()
  }
  if (!/^(rect|circle|ellipse|line)$/.test(kind)) return 0
  // The outline of a circle is 2π times its radius. So is that of an ellipse with only `rx` or only `ry`.
  const times = /^(circle|ellipse)$/.test(kind) ? 2 * Math.PI : 4
  return times * SIDES.reduce((sum, side) => sum + sizeOf(part, side, whole), 0)
}

/** Returns how many times longer a transform can make a line. */
function stretchOf({ a, b, c, d }: DOMMatrixReadOnly): number {
  const squares = (a * a + b * b + c * c + d * d) / 2
  const area = a * d - b * c
  return Math.sqrt(squares + Math.sqrt(Math.max(0, squares * squares - area * area)))
}

/** Returns how many times longer a style can make a line; NaN if that can't be estimated. */
function stretchOfStyle(style: string): number {
  try {
    // How far something is moved doesn't matter, and may depend on its size.
    const matrix = new DOMMatrix(style.replace(/translate[XY]?\([^()]*\)/g, ''))
    return matrix.is2D ? stretchOf(matrix) : Number.NaN
  } catch {
    return Number.NaN
  }
}

/** Returns how many times larger an element's transforms can make everything inside it. */
function transformOf(part: SVGElement): number {
  const { transform, patternTransform } = part as Partial<SVGGraphicsElement & SVGPatternElement>
  const list = (transform ?? patternTransform)?.baseVal
  let times = 1
  for (let at = 0; list && at < list.numberOfItems; at++) times *= stretchOf(list.getItem(at).matrix)
  const style = part.style.transform
  const styled = style ? stretchOfStyle(style) : times
  // Elsewhere a style replaces the attribute, but browsers ignore some transforms of these.
  return /^(svg|symbol|pattern)$/.test(part.localName) ? Math.max(1, times, styled) : styled
}

/** Returns how many times larger an element can make everything inside it. */
function enlargementOf(part: SVGElement, drawnSide: number, whole: number): number {
  const times = transformOf(part)
  const box = viewBoxOf(part)
  if (box) return (times * (part.parentElement ? Math.max(drawnSide, whole) : drawnSide)) / Math.min(...box)
  if (part.parentElement) return times
  // Here a smaller size means more work, and a letter can be of any size.
  const sides = ['width', 'height'].map((side) => sizeOf(part, side, 100, Number.NaN))
  return (times * drawnSide) / Math.min(...sides.map((side) => (side === 0 ? 100 : side)))
}

/**
 * Returns the length of the shortest dash pattern in the drawing. The estimate assumes that every line is dashed with
 * it.
 */
function shortestDashes(parts: readonly SVGElement[]): number {
  let shortest = Number.POSITIVE_INFINITY
  for (const part of parts)
    for (const [name, value] of looksOf(part)) {
      if (name !== 'stroke-dasharray' || value === 'none') continue
      const row = numbersIn(value).reduce((sum, dash) => sum + dash, 0)
      // A pattern of length 0 draws no dashes, so leave it out. The length of a pattern in percent is unknown: it
      // counts as 0, and then the drawing is not shown.
      if (row !== 0) shortest = Math.min(shortest, row || 0)
    }
  return shortest
}

function shapesOf(part: SVGElement, dashes: number, whole: number): number {
  const heavy = HEAVY[part.localName]
  if (heavy) return heavy
  let signs = 0
  let filters = 0
  for (const [name, value] of looksOf(part)) {
    signs += value.length
    if (name === 'filter') filters += value.split('(').length - 1
  }
  const letters = part.children.length ? 0 : part.textContent.length
  const lines = dashes < Number.POSITIVE_INFINITY ? lengthOf(part, whole) / dashes : 0
  return (
    1 +
    (signs / SIGNS_A_SHAPE) * (1 + signs / SIGNS_OF_A_LONG_PATH) +
    letters / LETTERS_A_SHAPE +
    lines / DASHES_A_SHAPE +
    filters * SHAPES_A_FILTER
  )
}

/**
 * Adds up a number over all elements of a drawing. An element that others refer to counts once for each time it is
 * drawn.
 */
function sumOver(
  parts: readonly SVGElement[],
  own: (part: SVGElement) => number,
  times: (part: SVGElement) => number = () => 1,
): number {
  const end = performance.now() + MOST_MS
  // If several elements have the same id, references lead to the first of them.
  const named = new Map([...parts].reverse().map((part) => [part.id, part]))
  const known = new Map<Element, number>()

  function sumWithin(part: SVGElement): number {
    const before = known.get(part)
    if (before !== undefined) return before
    // If looking at the drawing takes too long, the sum becomes NaN, and the drawing is not shown.
    if (performance.now() > end) return Number.NaN
    // If an element contains itself, its sum becomes NaN, too.
    known.set(part, Number.NaN)
    let sum = own(part)
    let paints = 0
    for (const child of part.children) sum += sumWithin(child as SVGElement)
    for (const [name, value] of looksOf(part))
      for (const found of name === 'href' ? [PART_NAME.exec(value)] : value.matchAll(PART_IN_VALUE)) {
        const other = found && named.get(found[1] ?? '')
        // `fill` and `stroke` also apply to everything inside this element, so the pattern that they refer to may be
        // drawn many times.
        if (other && (name === 'fill' || name === 'stroke')) paints += sumWithin(other)
        else if (other) sum += sumWithin(other)
      }
    sum *= (1 + paints) * times(part)
    known.set(part, sum)
    return sum
  }
  return parts[0] ? sumWithin(parts[0]) : 0
}

/** Whether a phone can draw the drawing in a moment, up to `drawnSide` pixels wide and high. */
export function isLight(drawing: SVGElement, drawnSide: number): boolean {
  const parts = [drawing, ...drawing.querySelectorAll<SVGElement>('*')]
  const dashes = shortestDashes(parts)
  const whole = wholeOf(parts)
  return (
    sumOver(parts, (part) => shapesOf(part, dashes, whole)) <= MOST_SHAPES &&
    sumOver(
      parts,
      (part) => lengthOf(part, whole),
      (part) => enlargementOf(part, drawnSide, whole),
    ) <= MOST_LENGTH
  )
}
