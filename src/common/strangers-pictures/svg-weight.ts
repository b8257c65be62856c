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

const SVG = 'http://www.w3.org/2000/svg'
const SIDES = ['width', 'height', 'r', 'rx', 'ry', 'x1', 'x2', 'y1', 'y2']

const numbersIn = (text: string): number[] =>
  text
    .trim()
    .split(/[\s,]+/)
    .map((number) => Math.abs(Number(number.replace(/(px|deg)$/, ''))))

const sizeOf = (part: SVGElement, name: string): number =>
  Math.abs(Number.parseFloat(part.getAttribute(name) ?? '')) || 0

/** Returns the attributes and styles of an element, each as its name and value. */
function* looksOf(part: SVGElement): Generator<[name: string, value: string]> {
  for (const { localName, value } of part.attributes) if (localName !== 'style') yield [localName, value]
  for (const name of part.style) yield [name, part.style.getPropertyValue(name)]
}

/**
 * Estimates how long an element's outline is, before it is enlarged. Sizes with a unit, such as "5%" or "5cm", count as
 * plain numbers.
 */
function lengthOf(part: SVGElement): number {
  if (!/^(path|poly|rect|circle|ellipse|line$)/.test(part.localName)) return 0
  const points = part.getAttribute('points')
  const way = part.getAttribute('d') ?? (points === null ? null : `M${points}z`)
  // The outline of a circle is 2π times its radius. So is that of an ellipse with only `rx` or only `ry`.
  const times = /^(circle|ellipse)$/.test(part.localName) ? 2 * Math.PI : 4
  if (way === null) return times * SIDES.reduce((sum, side) => sum + sizeOf(part, side), 0)
  const path = document.createElementNS(SVG, 'path')
  path.setAttribute('d', way)
  return path.getTotalLength()
}

/** Returns how many times larger an element can make everything inside it. */
function enlargementOf(part: SVGElement, drawnSide: number): number {
  const width = sizeOf(part, 'width')
  const height = sizeOf(part, 'height')
  const box = part.getAttribute('viewBox')
  const view = box ? numbersIn(box).slice(2) : part.parentElement ? null : [width || 100, height || 100]
  let times = 1
  if (view) times = Math.max(drawnSide, part.parentElement ? Math.max(width, height) : 0) / Math.min(...view)
  else if (part.localName === 'use') times = Math.max(1, width / drawnSide, height / drawnSide)

  const moves = [part.getAttribute('transform'), part.getAttribute('patternTransform'), part.style.transform]
  for (const [, kind = '', inner = ''] of moves.join(' ').matchAll(/\b(\w+)\s*\(([^()]*)/g)) {
    const numbers = numbersIn(inner)
    if (/^(scale[XY]?|matrix)$/.test(kind)) times *= Math.max(...numbers.slice(0, 4))
    else if (/^skew/.test(kind)) times /= Math.cos((Math.max(...numbers) * Math.PI) / 180)
    // Any other transform, such as a rotation in 3D, can't be estimated, so the drawing is not shown.
    else if (!/^(translate|rotate)$/.test(kind)) return Number.NaN
  }
  return times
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

function shapesOf(part: SVGElement, dashes: number): number {
  const heavy = HEAVY[part.localName]
  if (heavy) return heavy
  let signs = 0
  let filters = 0
  for (const [name, value] of looksOf(part)) {
    signs += value.length
    if (name === 'filter') filters += value.split('(').length - 1
  }
  const letters = part.children.length ? 0 : part.textContent.length
  const lines = dashes < Number.POSITIVE_INFINITY ? lengthOf(part) / dashes : 0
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
  return (
    sumOver(parts, (part) => shapesOf(part, dashes)) <= MOST_SHAPES &&
    sumOver(parts, lengthOf, (part) => enlargementOf(part, drawnSide)) <= MOST_LENGTH
  )
}
