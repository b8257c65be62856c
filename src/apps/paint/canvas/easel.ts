// The canvas as the network has it, and what the user has drawn on it but not painted yet. Both are kept when the
// screen closes, but not when the page does.
import type { PriceAnswer } from '#chain/payments/network-split.ts'
import { newListeners } from '#common/listeners.ts'
import type { News } from './answer.ts'
import { type Box, boxOf, type Colour, isIn, type Key, keyOf, xOf, yOf } from './cells.ts'

interface Painted {
  readonly colour: Colour
  /** How many times the cell was painted. Each time makes the cell one satoshi dearer. */
  readonly count: number
}

/**
 * The colour that was waiting to be painted on a cell before a gesture, and the one after it. `undefined` means none.
 */
interface Change {
  readonly before: Colour | undefined
  readonly after: Colour | undefined
}
/** What one gesture changed. A cell touched twice keeps its first `before`. */
export type Changes = Map<Key, Change>

type Cell = readonly [Key, Colour]

export const WAITING_MOST = 50_000
const UNDO_MOST = 300

export type Easel = ReturnType<typeof newEasel>

export function newEasel() {
  const painted = new Map<Key, Painted>()
  const waiting = new Map<Key, Colour>()
  let bounds: Box | null = null
  let payees: PriceAnswer | null = null
  let box: Box | null = null
  let undo: Changes[] = []
  let redo: Changes[] = []
  let sats = 0
  let count = 0
  /** Gestures that had no room for some of their cells. */
  const cutShort = new WeakSet<Changes>()
  /** Cells that are being paid for. `painted` still has their old colours. */
  let underWay: ReadonlySet<Key> = new Set()
  let version = 0
  const listeners = newListeners()
  let onCell = (_key: Key, _colour: Colour | undefined) => {}
  let onNews = (_news: News, _hasGrown: boolean) => {}

  const tell = () => {
    version++
    listeners.tell()
  }

  /**
   * Adds a waiting cell to the price, or takes it off again. It costs nothing if the canvas already shows that colour.
   */
  function weigh(key: Key, colour: Colour | undefined, sign: 1 | -1) {
    const there = painted.get(key)
    if (colour === undefined || there?.colour === colour) return
    sats += sign * ((there?.count ?? 0) + 1)
    count += sign
  }

  function write(key: Key, colour: Colour | undefined) {
    weigh(key, waiting.get(key), -1)
    if (colour === undefined) waiting.delete(key)
    else waiting.set(key, colour)
    weigh(key, colour, 1)
    onCell(key, colour)
  }

  function apply(changes: Changes, isBack: boolean) {
    for (const [key, { before, after }] of changes) write(key, isBack ? before : after)
    box = boxOf(waiting.keys())
    tell()
  }

  /**
   * Sets the colour that the user wants for one cell, as part of the current gesture. Returns false if the cell is
   * outside the canvas, or if too many cells are waiting already.
   */
  function put(changes: Changes, x: number, y: number, wish: Colour | undefined): boolean {
    if (!bounds || !isIn(bounds, x, y)) return false
    const key = keyOf(x, y)
    const after = wish === painted.get(key)?.colour && !underWay.has(key) ? undefined : wish
    const now = waiting.get(key)
    if (after === now) return true
    if (now === undefined && waiting.size >= WAITING_MOST) {
      cutShort.add(changes)
      return false
    }
    const first = changes.get(key)
    changes.set(key, { before: first ? first.before : now, after })
    write(key, after)
    return true
  }

  /** Ends a gesture; returns whether there was no room for some of its cells. */
  function commit(changes: Changes): boolean {
    for (const [key, { before, after }] of changes) if (before === after) changes.delete(key)
    if (changes.size > 0) {
      undo = [...undo, changes].slice(-UNDO_MOST)
      redo = []
    }
    box = boxOf(waiting.keys())
    tell()
    return cutShort.has(changes)
  }

  function take(news: News) {
    const hasGrown = !bounds || (['x0', 'y0', 'x1', 'y1'] as const).some((side) => bounds?.[side] !== news.bounds[side])
    bounds = news.bounds
    payees = news.payees
    for (let i = 0; i < news.keys.length; i++) {
      const key = news.keys[i] as Key
      const wish = waiting.get(key)
      weigh(key, wish, -1)
      const times = news.counts[i] as number
      if (times === 0) painted.delete(key)
      else painted.set(key, { colour: news.colours[i] as Colour, count: times })
      weigh(key, wish, 1)
    }
    onNews(news, hasGrown)
    tell()
  }

  /**
   * Removes painted cells from those that wait, unless the user has given them another colour in the meantime. What
   * the user did before can't be undone any more.
   */
  function settle(cells: readonly Cell[]) {
    for (const [key, colour] of cells) if (waiting.get(key) === colour) write(key, undefined)
    undo = []
    redo = []
    box = boxOf(waiting.keys())
    tell()
  }

  return {
    version: () => version,
    subscribe: listeners.subscribe,
    /**
     * Sets the functions that draw the canvas. `cell` is called when the colour that waits on a cell changes, and
     * `news` when the canvas itself may have changed.
     */
    drawnBy(cell: typeof onCell, news: typeof onNews) {
      onCell = cell
      onNews = news
    },

    bounds: () => bounds,
    payees: () => payees,
    painted: painted as ReadonlyMap<Key, Painted>,
    waiting: waiting as ReadonlyMap<Key, Colour>,
    box: () => box,
    cost: () => ({ sats, count }),
    canUndo: () => undo.length > 0,
    canRedo: () => redo.length > 0,
    room: () => WAITING_MOST - waiting.size,
    isInside: (x: number, y: number) => bounds !== null && isIn(bounds, x, y),
    /** The colour that the user sees there; undefined for a blank cell. */
    colourAt(x: number, y: number): Colour | undefined {
      const key = keyOf(x, y)
      return waiting.get(key) ?? painted.get(key)?.colour
    },

    put,
    commit,
    /** Undoes a gesture that was called off. The user can't redo it. */
    revert: (changes: Changes) => apply(changes, true),
    undo() {
      const last = undo.pop()
      if (!last) return
      redo.push(last)
      apply(last, true)
    },
    redo() {
      const last = redo.pop()
      if (!last) return
      undo.push(last)
      apply(last, false)
    },
    /** Takes back all waiting cells, or those in a box, as one gesture. Returns how many cells it took back. */
    takeBack(within?: Box): number {
      const changes: Changes = new Map()
      for (const [key, before] of waiting) {
        if (!within || isIn(within, ...placeOf(key))) changes.set(key, { before, after: undefined })
      }
      for (const key of changes.keys()) write(key, undefined)
      commit(changes)
      return changes.size
    },

    take,
    settle,
    /**
     * Marks cells as being paid for until the returned function is called. If the user chooses a cell's old colour in
     * the meantime, the cell waits to be painted again.
     */
    startPaying(cells: readonly Cell[]): () => void {
      underWay = new Set(cells.map(([key]) => key))
      return () => {
        underWay = new Set()
      }
    },
    /** Shows the new colours right after a payment, because the network's next answer may be seconds away. */
    paid(cells: readonly Cell[]) {
      if (bounds)
        take({
          bounds,
          payees,
          keys: Float64Array.from(cells, ([key]) => key),
          colours: Uint32Array.from(cells, ([, colour]) => colour),
          counts: Uint32Array.from(cells, ([key]) => (painted.get(key)?.count ?? 0) + 1),
        })
      settle(cells)
    },
  }
}

const placeOf = (key: Key): [number, number] => [xOf(key), yOf(key)]

/** The one easel that the whole app shares. */
export const easel = newEasel()
