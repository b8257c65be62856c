/*
 * Checks the parts of the canvas that need neither a screen nor a wallet: prices and undo on the
 * easel, the split into records, brushes, shapes, filling, pictures and remembered colours. Tests
 * of the easel get their own from `canvas`, which feeds it answers as the server would give them,
 * so no state passes from one test to the next. Drawing follows one order: cells are put into a
 * `Changes` map, which is then committed or reverted. Pictures are written as rows of letters and
 * read back the same way, so that a turn or a reduction can be checked by eye.
 */
import { expect, test } from 'vitest'
import { answerReader } from './canvas/answer.ts'
import { colourOf, type Key, keyOf, xOf, yOf } from './canvas/cells.ts'
import { type Changes, newEasel } from './canvas/easel.ts'
import { batchesOf } from './canvas/painting.ts'
import { clipOf, firstLook, type Picture, pictureOf, turned, withLook } from './pictures/picture.ts'
import { withRecent } from './tools/colours.ts'
import { flood } from './tools/flood.ts'
import { shapeCells, stampOf, straightened } from './tools/shapes.ts'

const RED = 0xff0000
const canvas = (pixels: unknown[] = [], side = 300) => {
  const easel = newEasel()
  // The reader remembers earlier answers, so one reader serves the whole test. It reports only the
  // cells that changed, and null if nothing did.
  const read = answerReader()
  const take = (rows: unknown[]) => {
    const bounds = { minX: -5, maxX: side, minY: -5, maxY: side }
    const news = read(JSON.stringify({ bounds, pixels: rows, payTo: '1House' }))
    if (news) easel.take(news)
    return news
  }
  take(pixels)
  return { easel, take }
}

test('a pixel costs one satoshi more each time it is painted, and nothing if it already has that colour', () => {
  const { easel, take } = canvas([
    [1, 1, '#ff0000', 3],
    [2, 1, '#00ff00', 1],
  ])
  const stroke: Changes = new Map()
  // Cell 0 is blank and costs 1, cell 1 is red already and costs nothing, cell 2 was painted once
  // and costs 2, and 999 lies outside the bounds.
  for (const x of [0, 1, 2, 999]) easel.put(stroke, x, 1, RED)
  easel.commit(stroke)
  expect(easel.cost()).toEqual({ sats: 3, count: 2 })
  // Meanwhile, somebody else paints two of these cells, one of them in the colour that is waiting there.
  const news = take([
    [1, 1, '#ff0000', 3],
    [2, 1, '#0000ff', 2],
    [0, 1, '#ff0000', 1],
  ])
  expect([...(news?.keys ?? [])].map((key) => [xOf(key), yOf(key)])).toEqual([
    [2, 1],
    [0, 1],
  ])
  // Cell 2 has been painted twice by now and costs 3. Cell 0 has turned red without the user, so
  // it no longer counts.
  expect(easel.cost()).toEqual({ sats: 3, count: 1 })
  expect(
    take([
      [1, 1, '#ff0000', 3],
      [2, 1, '#0000ff', 2],
      [0, 1, '#ff0000', 1],
    ]),
  ).toBeNull()
})

test('paid pixels show on the canvas before the network confirms them, and cost more from then on', () => {
  const { easel, take } = canvas([[1, 1, '#0000ff', 3]])
  const stroke: Changes = new Map()
  for (const x of [0, 1, 2]) easel.put(stroke, x, 1, RED)
  easel.commit(stroke)
  // Paying raises the counts at once: cell 0 goes from 0 to 1, and cell 1 from 3 to 4.
  easel.paid([0, 1].map((x) => [keyOf(x, 1), RED]))
  expect([0, 1, 2].map((x) => easel.colourAt(x, 1))).toEqual([RED, RED, RED])
  expect(easel.cost()).toEqual({ sats: 1, count: 1 })
  const over: Changes = new Map()
  for (const x of [0, 1]) easel.put(over, x, 1, 5)
  // The price includes a gesture that isn't committed yet. Painting over the paid cells costs 2
  // and 5, and cell 2 still costs 1.
  expect(easel.cost()).toEqual({ sats: 1 + 2 + 5, count: 3 })
  take([
    [0, 1, '#ff0000', 1],
    [1, 1, '#ff0000', 4],
  ])
  // The answer confirms the counts that `paid` had already assumed. If it were added to them, the
  // price would rise here.
  expect(easel.cost()).toEqual({ sats: 1 + 2 + 5, count: 3 })
})

test('drawing can be undone and redone, and at most 50,000 pixels can wait', () => {
  const { easel } = canvas()
  const first: Changes = new Map()
  easel.put(first, 1, 1, RED)
  // Two colours for one cell within a gesture are a single step: undo goes back to blank, not to
  // red.
  easel.put(first, 1, 1, 5)
  easel.commit(first)
  easel.undo()
  expect(easel.colourAt(1, 1)).toBeUndefined()
  easel.redo()
  expect(easel.colourAt(1, 1)).toBe(5)
  const all: Changes = new Map()
  let taken = 0
  for (let i = 0; i < 60_000; i++) if (easel.put(all, i % 300, Math.floor(i / 300), RED)) taken++
  // Cell (1, 1) already waits, so recolouring it takes no room: 49,999 new cells and this one make
  // 50,000. The answer of `commit` is about room, not about change: it is true for `all`, which
  // had cells refused, but false for `next`, whose one cell fits.
  expect([taken, easel.commit(all), easel.commit(new Map())]).toEqual([50_000, true, false])
  // Both ends of the area are included, so two places become free, one too few for the three cells
  // that follow.
  expect(easel.takeBack({ x0: 0, y0: 0, x1: 1, y1: 0 })).toBe(2)
  // A gesture without room for all its cells is called off. The next one has room.
  const calledOff: Changes = new Map()
  for (const x of [0, 1, 2]) easel.put(calledOff, x, 250, RED)
  easel.revert(calledOff)
  const next: Changes = new Map()
  easel.put(next, 0, 250, RED)
  expect(easel.commit(next)).toBe(false)
})

test('4,500 pixels go in three records, row by row', () => {
  // Each row is given from right to left, so the first cell is right only if `batchesOf` sorts. A
  // pixel takes at most 18 bytes here, or 36,000 for 2000 of them, so the number of pixels sets
  // the limit, not the bytes.
  const waiting = Array.from({ length: 4500 }, (_, i): [Key, number] => [
    keyOf(99 - (i % 100), Math.floor(i / 100)),
    RED,
  ])
  const batches = batchesOf(waiting)
  expect(batches.map((batch) => batch.length)).toEqual([2000, 2000, 500])
  expect(batches[0]?.[0]).toEqual([0, 0, '#ff0000'])
})

// Up to size 3 the brush fills its whole square. From size 5 on it loses cells: 25 - 4 = 21.
test.each([
  [1, 1],
  [2, 4],
  [3, 9],
  [5, 21],
  [8, 52],
  [12, 112],
])('a round brush of %i covers %i cells', (size, cells) => expect(stampOf(size, true)).toHaveLength(cells))

test('draws shapes, and straightens lines while Shift is held', () => {
  // Dragged from right to left, the corners still span 4 by 4 cells: 12 on the border and 4
  // inside. A border of 2 leaves nothing inside.
  const shape = { kind: 'rect', from: [5, 5], to: [2, 8], size: 1, colour: 1, inside: 2 } as const
  const bounds = { x0: 0, y0: 0, x1: 99, y1: 99 }
  expect(shapeCells({ ...shape, fill: 'outline' }, bounds)).toHaveLength(12)
  expect(shapeCells({ ...shape, fill: 'both' }, bounds).filter(([, , colour]) => colour === 2)).toHaveLength(4)
  expect(shapeCells({ ...shape, fill: 'both', size: 2 }, bounds).every(([, , colour]) => colour === 1)).toBe(true)
  // The line snaps to the nearest eighth of a turn. A slope of 4 in 10 is just under 22.5 degrees
  // and becomes level; 6 in 10 becomes diagonal.
  expect([straightened('line', [0, 0], [10, 4]), straightened('line', [0, 0], [10, 6])]).toEqual([
    [10, 0],
    [10, 10],
  ])
})

test('filling stops at the border of a patch, and a patch that is too large is left as it is and says so', () => {
  const { easel } = canvas([
    [1, 0, '#0000ff', 1],
    [0, 1, '#0000ff', 1],
    [-1, 0, '#0000ff', 1],
    [0, -1, '#0000ff', 1],
  ])
  // The four blue cells touch only at their corners, and yet the filling doesn't slip out between
  // them.
  expect(flood(easel, 0, 0, RED)).toBeNull()
  expect(easel.cost().count).toBe(1)
  expect(flood(easel, 50, 50, RED)).toMatch(/^That patch is bigger than 49,999 pixels \(with what already waits\)/)
  expect(easel.cost().count).toBe(1)
})

/** A picture in which each letter stands for a colour, and a dot for a blank pixel. */
const drawn = (rows: readonly string[], block = 1): Picture => {
  // The character code serves as the colour, so "a" is colour 97. A dot becomes null, which
  // `pictureOf` leaves fully transparent.
  const px = rows.flatMap((row) => {
    const line = [...row].flatMap((dot) => Array(block).fill(dot === '.' ? null : dot.charCodeAt(0)))
    return Array(block).fill(line).flat()
  })
  return pictureOf({ w: (rows[0]?.length ?? 0) * block, h: rows.length * block, px })
}
const shown = ({ w, px }: { w: number; px: readonly (number | null)[] }) =>
  px
    .map((colour) => (colour === null ? '.' : String.fromCharCode(colour)))
    .join('')
    .match(new RegExp(`.{${w}}`, 'g'))

test('a picture of pixel art is reduced to its own pixels, and can be turned and flipped', () => {
  const rows = ['ab.', 'cde']
  const { look, block } = firstLook(drawn(rows, 3), false)
  // Enlarged three times, the picture is 9 by 6, and each run of equal pixels has a length
  // divisible by 3. That gives block 3 and a look of 3 by 2.
  expect([block, look.w, look.h, look.isHard]).toEqual([3, 3, 2, true])
  expect(shown(clipOf(drawn(rows, 3), look))).toEqual(rows)
  expect(shown(clipOf(drawn(rows, 3), withLook(look, { turn: 1 })))).toEqual(['ca', 'db', 'e.'])
  expect(turned(drawn(rows), { turn: 4, flipX: true, flipY: false }).w).toBe(3)
  // What was copied from the canvas keeps its size, even if it consists of large squares.
  expect(firstLook(drawn(rows, 2), true).look).toMatchObject({ w: 6, h: 4 })
  expect(withLook({ ...look, w: 1, h: 1 }, { w: 0.5, h: 0.5 })).toMatchObject({ w: 1, h: 1 })
})

test('a photo starts out small and with soft edges', () => {
  const data = Uint8ClampedArray.from({ length: 4 * 1000 * 500 }, (_, i) =>
    i % 4 === 3 ? 255 : (Math.imul(i, 0x9e3779b1) >>> 13) & 255,
  )
  // The noise has far more than 256 colours and no blocks, so it counts as a photo. Its longer
  // side shrinks from 1000 to 64, the other in proportion to 32.
  expect(firstLook({ w: 1000, h: 500, data }, false).look).toMatchObject({ w: 64, h: 32, isHard: false })
})

test('the last eight colours from outside the palettes are remembered', () => {
  const recent = Array.from({ length: 9 }, (_, i) => i + 1).reduce<readonly number[]>(withRecent, [])
  expect(recent).toEqual([9, 8, 7, 6, 5, 4, 3, 2])
  // A palette colour must give back the very same list, not an equal copy.
  expect(withRecent(recent, colourOf('#000000'))).toBe(recent)
})
