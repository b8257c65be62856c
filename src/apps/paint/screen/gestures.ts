// What pointers, wheel and keys do on the canvas.
import type { Colour } from '../canvas/cells.ts'
import { type Changes, easel } from '../canvas/easel.ts'
import { flood } from '../tools/flood.ts'
import {
  type Cell,
  linePoints,
  type Shape,
  type ShapeKind,
  shapeCells,
  stampOf,
  straightened,
} from '../tools/shapes.ts'
import { TOOLS } from '../tools/tools.ts'
import { heldScale, nearestStep } from '../view/zoom.ts'
import { ownSides } from './piece.ts'
import type { Studio } from './studio.ts'

/** Something that begins with a press on the canvas. It hears of every move, and of the release. */
interface Gesture {
  move(cell: Cell, event: PointerEvent): void
  end(): void
  /** Called instead of `end` if the gesture is called off. Removes what it has drawn or selected. */
  cancel(): void
}

/**
 * For gestures that act fully on each move and leave nothing to finish or remove.
 */
const NOTHING = () => {}

/**
 * Listens to the canvas and turns input into gestures. A press goes through `onDown` to `begin`,
 * which picks a gesture by button and tool; `onMove` feeds it, and `onUp` ends or cancels it
 * through `finish`. A second finger cancels the gesture and starts a pinch. The caller must pass
 * on key events itself, through the returned `onKeyDown` and `onKeyUp`, and call `end` to remove
 * the listeners.
 */
export function startGestures(canvas: HTMLCanvasElement, studio: Studio, onReadout: (cell: Cell | null) => void) {
  const { stage, over } = studio
  // The pointers now pressed, by id, in the order they came down, with their latest place in the
  // window.
  const held = new Map<number, { x: number; y: number }>()
  let gesture: Gesture | null = null
  // Fingers and view as they were when the pinch began. `spread` works from these start values at
  // each move, so rounding does not add up.
  let pinch: { gap: number; x: number; y: number; scale: number; ox: number; oy: number } | null = null
  let isSpaceHeld = false
  // Wheel movement that has not yet led to a zoom step.
  let wheel = 0

  function stroke(at: Cell, colour: Colour | undefined): Gesture {
    const { tool, size } = studio.state()
    // The pencil covers one cell whatever size is set; brush and eraser use the size.
    const stamp = stampOf(tool === 'pencil' ? 1 : size, tool === 'brush')
    // Collects the whole stroke, so that it is committed or reverted as one.
    const changes: Changes = new Map()
    let last = at
    const dab = ([x, y]: Cell) => {
      // An undefined `colour` comes from the eraser.
      for (const [dx, dy] of stamp) easel.put(changes, x + dx, y + dy, colour)
    }
    over.isDrawing = true
    dab(at)
    return {
      move(cell) {
        // Moves can skip cells when the pointer is fast, so the line between them is filled in.
        // Its first point is dropped because it was painted last time.
        for (const point of linePoints(last, cell).slice(1)) dab(point)
        last = cell
      },
      end: () => studio.commit(changes),
      cancel: () => easel.revert(changes),
    }
  }

  function shape(kind: ShapeKind, from: Cell, colour: Colour, inside: Colour): Gesture {
    const { size, fill } = studio.state()
    const show = (to: Cell) => {
      const bounds = easel.bounds()
      const own: Shape = { kind, from, to, size, fill, colour, inside }
      // Without bounds there is no canvas to draw on, so the preview stays empty.
      over.preview = bounds ? shapeCells(own, bounds) : []
      stage.requestFrame()
    }
    const clear = () => {
      over.preview = []
      stage.requestFrame()
    }
    show(from)
    return {
      move: (cell, { shiftKey }) => show(shiftKey ? straightened(kind, from, cell) : cell),
      end() {
        const changes: Changes = new Map()
        // Until now the shape existed as a preview alone. It must be copied before `clear` empties
        // that list.
        for (const [x, y, own] of over.preview) easel.put(changes, x, y, own)
        clear()
        studio.commit(changes)
      },
      cancel: clear,
    }
  }

  function select(from: Cell): Gesture {
    const bounds = easel.bounds()
    // Both ends are held within the canvas: with x from 0 to 9, a drag from 7 to 14 selects 7 to
    // 9.
    const hold = (value: number, low: number, high: number) => Math.min(high, Math.max(low, value))
    const show = (to: Cell) => {
      if (!bounds) return
      const xs = [hold(from[0], bounds.x0, bounds.x1), hold(to[0], bounds.x0, bounds.x1)]
      const ys = [hold(from[1], bounds.y0, bounds.y1), hold(to[1], bounds.y0, bounds.y1)]
      studio.set({ selection: { x0: Math.min(...xs), x1: Math.max(...xs), y0: Math.min(...ys), y1: Math.max(...ys) } })
    }
    show(from)
    return {
      move: show,
      end() {
        const box = studio.state().selection
        // A selection of a single cell, as a plain click leaves, counts as none.
        if (box && box.x0 === box.x1 && box.y0 === box.y1) studio.deselect()
      },
      cancel: studio.deselect,
    }
  }

  /**
   * Handles a press while a piece floats over the canvas: at the lower right corner of a picture, to resize it; inside
   * the piece, to move it; outside, to put it down.
   */
  function touchPiece([x, y]: Cell, event: PointerEvent): Gesture | null {
    const { piece } = studio.state()
    if (!piece) return null
    const [px, py] = stage.pointAt(event.clientX, event.clientY)
    // The reach is set in screen pixels and turned into cells: at scale 3, a mouse has 3 cells and
    // a finger 6.
    const reach = (event.pointerType === 'mouse' ? 9 : 18) / stage.sight.scale
    const right = piece.x + piece.clip.w
    const bottom = piece.y + piece.clip.h
    const isInside = x >= piece.x && y >= piece.y && x < right && y < bottom
    const isAtCorner = Math.abs(px - right) <= reach && Math.abs(py - bottom) <= reach
    // Inside the piece, just its last cell resizes. Otherwise the reach could cover a small piece
    // entirely, and it could no longer be moved.
    if (piece.source && isAtCorner && (!isInside || (x === right - 1 && y === bottom - 1))) {
      return {
        move(_, { clientX, clientY, shiftKey }) {
          const [toX, toY] = stage.pointAt(clientX, clientY)
          const [ownW, ownH] = ownSides(piece)
          const w = Math.max(1, Math.round(toX - piece.x))
          // The height follows the picture's own proportions unless Shift is held: a picture of 40
          // by 20 that is pulled to width 30 gets height 15.
          const h = shiftKey ? Math.max(1, Math.round(toY - piece.y)) : Math.max(1, Math.round((w * ownH) / ownW))
          studio.relook({ w, h }, true)
        },
        end: NOTHING,
        cancel: NOTHING,
      }
    }
    if (!isInside) {
      // This press is used up by putting the piece down; it does not also start a stroke.
      studio.place()
      return null
    }
    return {
      // `piece` is the state at the press, so each move counts from there: a piece at x 10,
      // gripped at 12 and dragged to 15, lands at 13.
      move: ([toX, toY]) => studio.movePiece(piece.x + toX - x, piece.y + toY - y),
      end: NOTHING,
      cancel: NOTHING,
    }
  }

  function pan(event: PointerEvent): Gesture {
    const { ox, oy, scale } = stage.sight
    const x = event.clientX
    const y = event.clientY
    canvas.style.cursor = 'grabbing'
    return {
      // Screen pixels become cells: at scale 4, dragging 40 pixels to the right lowers `ox` by 10.
      move: (_, { clientX, clientY }) => stage.moveTo(ox - (clientX - x) / scale, oy - (clientY - y) / scale),
      end: NOTHING,
      cancel: NOTHING,
    }
  }

  function begin(cell: Cell, event: PointerEvent): Gesture | null {
    const { tool, colours, piece } = studio.state()
    // Checked before the piece, so that the view can still be moved while one floats. Button 1 is
    // the middle one.
    if (event.button === 1 || tool === 'hand' || isSpaceHeld) return pan(event)
    if (event.button > 2) return null
    if (piece) return touchPiece(cell, event)
    const isSecond = event.button === 2
    // The right button swaps the two roles, so a shape's `colour` and `inside` trade places too.
    const [colour, other] = isSecond ? [colours[1], colours[0]] : colours
    switch (tool) {
      case 'pencil':
      case 'brush':
        return stroke(cell, colour)
      case 'eraser':
        return stroke(cell, undefined)
      case 'line':
      case 'rect':
      case 'ellipse':
        return shape(tool, cell, colour, other)
      case 'select':
        return select(cell)
      case 'fill': {
        // Fill, pick and text do their work at the press and return null, as there is no drag to
        // follow.
        const why = flood(easel, ...cell, colour)
        if (why) studio.say(why)
        return null
      }
      case 'pick':
        studio.pick(...cell, isSecond)
        return null
      case 'text':
        studio.startWords(...cell)
        return null
    }
  }

  function finish(how: 'end' | 'cancel') {
    const own = gesture
    // Cleared before the last call, so that the gesture already counts as over while `end` or
    // `cancel` runs.
    gesture = null
    over.isDrawing = false
    own?.[how]()
    showCursor()
    stage.requestFrame()
  }

  const between = () => {
    // Takes the two pointers that were pressed first. With fewer than two, the defaults put both
    // points in one place.
    const [a = { x: 0, y: 0 }, b = a] = [...held.values()]
    // A gap of 0 becomes 1, because `spread` divides by the gap at the start.
    return { gap: Math.hypot(a.x - b.x, a.y - b.y) || 1, x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 }
  }

  function showCursor() {
    const { tool, piece } = studio.state()
    canvas.style.cursor =
      tool === 'hand' || isSpaceHeld ? 'grab' : piece ? 'move' : tool === 'text' ? 'text' : 'crosshair'
  }

  function showBrush(cell: Cell | null) {
    const { tool, size } = studio.state()
    const isBrush = tool === 'pencil' || tool === 'brush' || tool === 'eraser'
    over.brush =
      cell && isBrush
        ? { x: cell[0], y: cell[1], size: tool === 'pencil' ? 1 : size, isEraser: tool === 'eraser' }
        : null
    stage.requestFrame()
  }

  const onDown = (event: PointerEvent) => {
    canvas.focus({ preventScroll: true })
    // Moves and the release then still arrive when the pointer leaves the canvas.
    canvas.setPointerCapture(event.pointerId)
    held.set(event.pointerId, { x: event.clientX, y: event.clientY })
    if (held.size === 2) {
      // The first finger may have begun a stroke before the second came down; cancelling takes
      // that paint back.
      finish('cancel')
      pinch = { ...between(), ...stage.sight }
    }
    if (held.size > 1 || pinch) return
    const cell = stage.cellAt(event.clientX, event.clientY)
    if (cell) gesture = begin(cell, event)
  }

  const onMove = (event: PointerEvent) => {
    const own = held.get(event.pointerId)
    // Changes the stored point in place, so `between` sees it at once.
    if (own) Object.assign(own, { x: event.clientX, y: event.clientY })
    const cell = stage.cellAt(event.clientX, event.clientY)
    if (event.pointerType === 'mouse') {
      showBrush(cell)
      onReadout(cell)
    }
    // With three fingers down, or one left over from a pinch, nothing moves.
    if (pinch) return held.size === 2 ? spread(pinch) : undefined
    // A mouse that merely hovers is not in `held`, so it moves no gesture.
    if (own && cell) gesture?.move(cell, event)
  }

  /** Keeps the same part of the canvas between the two fingers. */
  function spread(from: NonNullable<typeof pinch>) {
    const now = between()
    // Twice the gap asks for twice the scale.
    const scale = heldScale((from.scale * now.gap) / from.gap)
    const [fromX, fromY] = stage.fromMiddle(from.x, from.y)
    const [nowX, nowY] = stage.fromMiddle(now.x, now.y)
    stage.sight.scale = scale
    // The first two terms give the canvas point that lay between the fingers at the start, and the
    // last puts it under their present middle. From scale 4 to 8, with `ox` 0 and both middles at
    // 40: 0 + 10 - 5 = 5.
    stage.moveTo(from.ox + fromX / from.scale - nowX / scale, from.oy + fromY / from.scale - nowY / scale)
  }

  const onUp = (event: PointerEvent) => {
    // Ignores pointers whose press was not seen here.
    if (!held.delete(event.pointerId)) return
    if (!pinch) return finish(event.type === 'pointerup' ? 'end' : 'cancel')
    // If one of three fingers lifts, the pinch begins again with the two that remain.
    if (held.size === 2) pinch = { ...between(), ...stage.sight }
    // The pinch lasts until the last finger lifts, so the one that remains does not start to draw.
    if (held.size > 0) return
    pinch = null
    // Fingers can stop between two zoom steps, so the view settles on the nearest.
    stage.zoomAbout(nearestStep(stage.sight.scale))
    // `spread` changes just the stage; this brings the studio's state, and with it the bar's zoom
    // text, up to date.
    studio.set({ scale: stage.sight.scale })
  }

  const onLeave = () => {
    showBrush(null)
    onReadout(null)
  }

  /** A mouse wheel zooms, and a touchpad moves the canvas. A touchpad's pinch arrives as a wheel with Ctrl. */
  const onWheel = (event: WheelEvent) => {
    event.preventDefault()
    const { deltaX, deltaY, deltaMode, clientX, clientY } = event
    // Deltas in lines or pages count as a wheel, and so do whole pixel steps of 50 or more without
    // sideways movement: 100 zooms, 12.5 moves the canvas.
    const isWheel = deltaMode > 0 || (Math.abs(deltaX) < 1 && Math.abs(deltaY) >= 50 && Number.isInteger(deltaY))
    if (!event.ctrlKey && !isWheel) {
      const { ox, oy, scale } = stage.sight
      return stage.moveTo(ox + deltaX / scale, oy + deltaY / scale)
    }
    // A line counts as 40, enough for one step. Small deltas of a pinch add up first: three of -15
    // make -45 and zoom in once.
    wheel += deltaMode > 0 ? 40 * deltaY : deltaY
    if (Math.abs(wheel) < 40) return
    studio.zoom(wheel < 0, clientX, clientY)
    wheel = 0
  }

  const ARROWS: Readonly<Record<string, Cell>> = {
    ArrowLeft: [-1, 0],
    ArrowRight: [1, 0],
    ArrowUp: [0, -1],
    ArrowDown: [0, 1],
  }

  // Undoes one thing for each press of Escape, the piece first. Returns false if there was nothing
  // to undo, so that the key stays free for the rest of the page.
  function stepBack() {
    const { piece, selection } = studio.state()
    if (piece) studio.cancelPiece()
    else if (gesture) finish('cancel')
    else if (selection) studio.deselect()
    else return false
    return true
  }

  /** Handles a key; returns whether it was meant for the canvas. */
  function press(event: KeyboardEvent): boolean {
    const key = event.key.toLowerCase()
    const { piece, selection, hasGrid } = studio.state()
    if (event.ctrlKey || event.metaKey) {
      if (key === 'z') event.shiftKey ? studio.redo() : studio.undo()
      else if (key === 'y') studio.redo()
      else if (key === 'c') void studio.copy()
      else if (key === 'a') studio.selectAll()
      else return false
      return true
    }
    if (event.altKey) return false
    const arrow = ARROWS[event.key]
    if (arrow && piece) {
      const far = event.shiftKey ? 10 : 1
      studio.movePiece(piece.x + far * arrow[0], piece.y + far * arrow[1])
      return true
    }
    // Looked up here but used last, so the fixed keys below win over a tool with the same key.
    const tool = TOOLS.find((one) => one.key.toLowerCase() === key)
    if (key === 'escape') return stepBack()
    if (key === ' ') isSpaceHeld = true
    else if (key === 'enter' && piece) studio.place()
    else if ((key === 'delete' || key === 'backspace') && selection) studio.takeBackSelected()
    else if (key === 'x') studio.swapColours()
    else if (key === 'g') studio.set({ hasGrid: !hasGrid })
    else if (key === '+' || key === '=') studio.zoom(true)
    else if (key === '-' || key === '_') studio.zoom(false)
    else if (key === '0') studio.showAll()
    else if (tool) studio.chooseTool(tool.id)
    else return false
    showCursor()
    return true
  }

  // One abort removes every listener that was added with this signal.
  const closed = new AbortController()
  const on = { signal: closed.signal }
  canvas.addEventListener('pointerdown', onDown, on)
  // By default, this event would take the focus away from the text field that the press has just opened.
  canvas.addEventListener('mousedown', (event) => event.preventDefault(), on)
  canvas.addEventListener('pointermove', onMove, on)
  canvas.addEventListener('pointerup', onUp, on)
  canvas.addEventListener('pointercancel', onUp, on)
  canvas.addEventListener('pointerleave', onLeave, on)
  // `preventDefault` has no effect in a passive listener, and the page would scroll or zoom as
  // well.
  canvas.addEventListener('wheel', onWheel, { ...on, passive: false })
  canvas.addEventListener('contextmenu', (event) => event.preventDefault(), on)
  return {
    showCursor,
    /** For keys anywhere in the screen, except those meant for a field or a button. */
    onKeyDown(event: KeyboardEvent) {
      const target = event.target as HTMLElement
      if (target.matches('input, select, textarea')) return
      // A focused button is pressed by these two keys itself; other keys still work as shortcuts.
      if (target.matches('button') && (event.key === ' ' || event.key === 'Enter')) return
      if (!press(event)) return
      event.preventDefault()
      event.stopPropagation()
    },
    // Does not look at the target, so Space is let go even if the focus has moved to a field
    // meanwhile.
    onKeyUp(event: KeyboardEvent) {
      if (event.key !== ' ') return
      isSpaceHeld = false
      showCursor()
    },
    end: () => closed.abort(),
  }
}
