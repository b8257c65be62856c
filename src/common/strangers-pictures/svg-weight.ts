// Estimates how much work a drawing is for the browser, before it is drawn. The drawing has only the parts and
// attributes that `known-svg.ts` keeps.
import { PART_IN_VALUE, PART_NAME } from './known-svg.ts'

const MOST_SHAPES = 20_000
/** How long all lines of a drawing may be together, in pixels of the largest picture made from it. */
const MOST_LENGTH = 100_000_000
const MOST_MS = 2_000

/**
 * How many plain shapes each of these parts counts as. How long they take depends on their size, not on what they are
 * made of.
 */
const HEAVY: Readonly<Record<string, number>> = {
  image: 100,
  pattern: 100,
  feGaussianBlur: 100,
  feDropShadow: 100,
  feDisplacementMap: 100,
  feTurbulence: 100,
}
const SHAPES_A_FILTER = 50
/** A long path is as much work as many shapes, and a path twice as long is more than twice the work. */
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

/** The attributes and styles of a part. */
function* looksOf(part: SVGElement): Generator<[name: string, value: string]> {
  for (const { localName, value } of part.attributes) if (localName !== 'style') yield [localName, value]
  for (const name of part.style) yield [name, part.style.getPropertyValue(name)]
}

/** How long the outline of a part can be, in its own units. */
function lengthOf(part: SVGElement): number {
  if (!/^(path|poly|rect|circle|ellipse|line$)/.test(part.localName)) return 0
  const points = part.getAttribute('points')
  const way = part.getAttribute('d') ?? (points === null ? null : `M${points}z`)
  if (way === null) return 4 * SIDES.reduce((sum, side) => sum + sizeOf(part, side), 0)
  const path = document.createElementNS(SVG, 'path')
  path.setAttribute('d', way)
  return path.getTotalLength()
}

/** How many times a part can enlarge what is inside it. */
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
    // The effect of turning something in space can't be estimated, so such a drawing is not shown.
    else if (!/^(translate|rotate)$/.test(kind)) return Number.NaN
  }
  return times
}

/** The length of the shortest dash pattern, since any line may have it. */
function shortestDashes(parts: readonly SVGElement[]): number {
  let shortest = Number.POSITIVE_INFINITY
  for (const part of parts)
    for (const [name, value] of looksOf(part)) {
      if (name !== 'stroke-dasharray' || value === 'none') continue
      const row = numbersIn(value).reduce((sum, dash) => sum + dash, 0)
      // Leave out a pattern of length 0: it draws no dashes. The length of one in percent is not known, so it counts as
      // the shortest of all.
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

/** Adds something up over the whole drawing. Each part counts as often as it is drawn: wherever it is referred to. */
function sumOver(
  parts: readonly SVGElement[],
  own: (part: SVGElement) => number,
  times: (part: SVGElement) => number = () => 1,
): number {
  const end = performance.now() + MOST_MS
  // If several parts share a name, the name means the first.
  const named = new Map([...parts].reverse().map((part) => [part.id, part]))
  const known = new Map<Element, number>()

  function sumWithin(part: SVGElement): number {
    const before = known.get(part)
    if (before !== undefined) return before
    if (performance.now() > end) throw new Error('This drawing takes too long to look at.')
    // A part that contains itself cannot be counted.
    known.set(part, Number.NaN)
    let sum = own(part)
    let paints = 0
    for (const child of part.children) sum += sumWithin(child as SVGElement)
    for (const [name, value] of looksOf(part))
      for (const found of name === 'href' ? [PART_NAME.exec(value)] : value.matchAll(PART_IN_VALUE)) {
        const other = found && named.get(found[1] ?? '')
        // Everything inside this part may be painted with the part that it refers to.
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
