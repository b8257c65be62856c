// Finds out what has changed on the canvas. Each answer of the network contains every painted pixel, and most are the
// same as before.
import type { PriceAnswer } from '#chain/payments/network-split.ts'
import { parseJson } from '#common/json.ts'
import { listOf, maybe, number, orNull, record, text } from '#common/shape.ts'
import { type Box, colourOf, isColourText, type Key, keyOf } from './cells.ts'

/** What has changed since the last answer. */
export interface News {
  readonly bounds: Box
  /** Who gets the money for paint; null if the canvas can't be painted now. */
  readonly payees: PriceAnswer | null
  /**
   * The changed cells. `colours` and `counts` say, in the same order, which colour each has now and how often it was
   * painted. A count of 0 means that the cell is blank again.
   */
  readonly keys: Float64Array
  readonly colours: Uint32Array
  readonly counts: Uint32Array
}

const Payees = record({
  payTo: maybe(text),
  network: maybe(orNull(record({ one: maybe(orNull(text)), two: maybe(orNull(text)), house: maybe(orNull(text)) }))),
})
const Bounds = record({ minX: number, maxX: number, minY: number, maxY: number })
const Answer = record({ bounds: Bounds, pixels: listOf((row) => row) })

/**
 * Returns a function that reads the network's answers and says what is new in each; null if an answer is the same as
 * the last one.
 */
export function answerReader(): (body: string) => News | null {
  let last = ''
  let known = new Map<Key, number>()
  return (body) => {
    if (body === last) return null
    const json = parseJson(body)
    const answer = Answer(json)
    const payees = Payees(json)
    if (typeof answer === 'symbol' || typeof payees === 'symbol') throw new Error('The answer holds no canvas.')
    const { minX, maxX, minY, maxY } = answer.bounds
    const changes: [Key, colour: number, count: number][] = []
    const cells = new Map<Key, number>()
    for (const row of answer.pixels) {
      const [x, y, colour, count] = row as [number, number, unknown, number]
      if (!Number.isInteger(x) || !Number.isInteger(y) || !isColourText(colour) || !(count >= 1)) continue
      const key = keyOf(x, y)
      const shade = colourOf(colour)
      // Colour and count in one number.
      const cell = shade * 2 ** 24 + Math.min(count, 2 ** 24 - 1)
      cells.set(key, cell)
      if (known.get(key) !== cell) changes.push([key, shade, count])
    }
    for (const key of known.keys()) if (!cells.has(key)) changes.push([key, 0, 0])
    last = body
    known = cells
    return {
      bounds: { x0: minX, y0: minY, x1: maxX, y1: maxY },
      payees: payees.payTo ? payees : null,
      keys: Float64Array.from(changes, ([key]) => key),
      colours: Uint32Array.from(changes, ([, colour]) => colour),
      counts: Uint32Array.from(changes, ([, , count]) => count),
    }
  }
}
