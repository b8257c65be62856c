// Fingers, mouse, wheel and keys on the map: they move the camera, tap, or drag a tool.
import type { CityAction } from '../../sim/actions/action.ts'
import { deviceToTile, type Spot } from '../projection.ts'
import { type CameraHost, CameraMotion } from './camera-motion.ts'
import { type CityTool, dragActions } from './drag-actions.ts'
import { keysOn, wheelOn } from './keys-and-wheel.ts'

/** Where the pointer is: its tile (`x`, `y`), and the point within the canvas in page pixels (`sx`, `sy`). */
export interface Hover {
  x: number
  y: number
  sx: number
  sy: number
  /** Whether the pointer is a finger or a pen, and not a mouse. A finger hides the tile that it points at. */
  touch: boolean
}

export interface InputHost extends CameraHost {
  canvas: HTMLCanvasElement
  tool(): CityTool
  size(kind: string): readonly [w: number, h: number]
  /** Shows a preview of these actions; null removes it. */
  preview(actions: CityAction[] | null, hover: Hover | null): void
  /** Carries out these actions, after the player has let go. */
  commit(actions: CityAction[], touch: boolean): void
  tap(dx: number, dy: number, touch: boolean): void
}

interface Pointer extends Spot {
  /** Where the pointer was pressed, in canvas pixels (`sx`, `sy`), and whether it is a finger or a pen (`touch`). */
  readonly sx: number
  readonly sy: number
  readonly touch: boolean
}

/**
 * "maybe" is a press that can become a tap or a drag of the map. In "done", the pressed pointer is ignored until it is
 * up, or until a second one makes it a pinch.
 */
type Mode = 'idle' | 'maybe' | 'pan' | 'pinch' | 'tool' | 'done'

/**
 * How long a finger has to rest on the map before the tool's preview appears. A second finger that comes sooner begins
 * a pinch without a preview.
 */
const TOUCH_HOLD_MS = 150
const FINGER_SLACK = 10
const MOUSE_SLACK = 4
/** How fast the map has to be dragged to glide on after the player lets go, in page pixels per millisecond. */
const THROWN = 0.25
const THROW_WITHIN_MS = 80

export class CityInput {
  mode: Mode = 'idle'
  readonly motion: CameraMotion
  private readonly pointers = new Map<number, Pointer>()
  private start: Spot | null = null
  private cur: Spot | null = null
  /** Whether the drag's preview shows. */
  private shown = false
  private holdTimer = 0
  private pinch = { apart: 1, zoom: 1, ground: { x: 0, y: 0 }, middle: { x: 0, y: 0 } }
  /** Whether two fingers took part in this gesture. */
  private pinched = false
  private samples: { t: number; x: number; y: number }[] = []
  private space = false
  private readonly listeners = new AbortController()

  constructor(private readonly host: InputHost) {
    this.motion = new CameraMotion(host)
    const { canvas } = host
    Object.assign(canvas.style, { touchAction: 'none', userSelect: 'none', webkitUserSelect: 'none' })
    canvas.style.setProperty('-webkit-touch-callout', 'none')
    if (!canvas.hasAttribute('tabindex')) canvas.tabIndex = 0
    const { signal } = this.listeners
    const on = <Name extends keyof HTMLElementEventMap>(name: Name, act: (event: HTMLElementEventMap[Name]) => void) =>
      canvas.addEventListener(name, act, { signal, passive: false })
    const prevent = (event: Event) => {
      if (event.cancelable) event.preventDefault()
    }
    on('pointerdown', this.down)
    on('pointermove', this.move)
    on('pointerup', (event) => this.up(event, false))
    on('pointercancel', (event) => this.up(event, true))
    on('pointerleave', ({ pointerType }) => {
      if (pointerType === 'mouse' && !this.pointers.size) host.preview(null, null)
    })
    on('contextmenu', prevent)
    on('touchstart', prevent)
    on('touchmove', prevent)
    // Keep a trackpad's pinch in Safari from zooming the page.
    canvas.addEventListener('gesturestart', prevent, { signal, passive: false })
    wheelOn(canvas, this.motion, (event) => this.at(event), signal)
    keysOn(canvas, this.motion, host.dpr, () => this.cancel(), signal)
    const isSpace = (event: KeyboardEvent) => {
      if (event.key !== ' ') return
      this.space = event.type === 'keydown'
      event.preventDefault()
    }
    on('keydown', isSpace)
    on('keyup', isSpace)
    on('blur', () => {
      this.space = false
    })
  }

  /** Continues a zoom or a glide, and returns whether one was under way. */
  update(now: number): boolean {
    return this.motion.update(now, this.mode === 'pan' || this.mode === 'pinch')
  }

  destroy(): void {
    this.listeners.abort()
    clearTimeout(this.holdTimer)
  }

  toolChanged(): void {
    if (this.mode === 'tool') this.cancel()
  }

  /** Ends a drag without carrying anything out. */
  cancel(): void {
    if (this.mode === 'tool' || this.mode === 'maybe') this.mode = this.pointers.size ? 'done' : 'idle'
    this.endDrag()
    this.host.preview(null, null)
  }

  private endDrag(): void {
    clearTimeout(this.holdTimer)
    this.start = null
    this.cur = null
  }

  /** The canvas pixel under a pointer. */
  private at({ clientX, clientY }: MouseEvent): Spot {
    const { left, top } = this.host.canvas.getBoundingClientRect()
    const dpr = this.host.dpr()
    return { x: (clientX - left) * dpr, y: (clientY - top) * dpr }
  }

  private tileAt({ x, y }: Spot): Spot {
    const point = deviceToTile(this.host.cam, this.host.mid(), x, y)
    return { x: Math.floor(point.x), y: Math.floor(point.y) }
  }

  private hoverAt(at: Spot, touch: boolean): Hover {
    const dpr = this.host.dpr()
    return { ...this.tileAt(at), sx: at.x / dpr, sy: at.y / dpr, touch }
  }

  private actionsBetween(from: Spot, to: Spot): CityAction[] | null {
    return dragActions(this.host.tool(), from, to, this.host.size)
  }

  /** Shows what the tool would do on the one tile under the mouse. */
  private previewTile(at: Spot): void {
    const tile = this.tileAt(at)
    this.host.preview(this.actionsBetween(tile, tile), this.hoverAt(at, false))
  }

  private readonly down = (event: PointerEvent): void => {
    const { canvas, tool } = this.host
    canvas.focus({ preventScroll: true })
    canvas.setPointerCapture(event.pointerId)
    event.preventDefault()
    const at = this.at(event)
    const touch = event.pointerType !== 'mouse'
    this.pointers.set(event.pointerId, { ...at, sx: at.x, sy: at.y, touch })
    this.motion.glide = null
    if (this.pointers.size === 2) {
      if (this.mode === 'tool') this.cancel()
      this.startPinch()
    }
    if (this.pointers.size > 1) return
    this.samples = [{ t: performance.now(), ...at }]
    this.pinched = false
    if (event.button === 1 || event.button === 2 || (event.button === 0 && this.space)) this.mode = 'pan'
    else if (event.button !== 0) this.mode = 'done'
    else if (tool().k === 'query') this.mode = 'maybe'
    else this.startDrag(at, touch)
  }

  private startDrag(at: Spot, touch: boolean): void {
    this.mode = 'tool'
    this.start = this.tileAt(at)
    this.cur = this.start
    this.shown = !touch
    if (!touch) this.showDrag(at, false)
    else
      this.holdTimer = window.setTimeout(() => {
        if (this.mode !== 'tool' || this.shown) return
        this.shown = true
        this.showDrag(at, true)
      }, TOUCH_HOLD_MS)
  }

  private showDrag(at: Spot, touch: boolean): void {
    const { start, cur } = this
    if (start && cur) this.host.preview(this.actionsBetween(start, cur), this.hoverAt(at, touch))
  }

  private readonly move = (event: PointerEvent): void => {
    const at = this.at(event)
    const pointer = this.pointers.get(event.pointerId)
    if (!pointer) {
      if (event.pointerType === 'mouse' && this.mode !== 'done') this.previewTile(at)
      return
    }
    const dx = at.x - pointer.x
    const dy = at.y - pointer.y
    Object.assign(pointer, at)
    const { sx, sy, touch } = pointer
    const isFar = Math.hypot(at.x - sx, at.y - sy) > (touch ? FINGER_SLACK : MOUSE_SLACK) * this.host.dpr()
    if (this.mode === 'maybe' && isFar) {
      this.mode = 'pan'
      this.motion.panBy(at.x - sx, at.y - sy)
    } else if (this.mode === 'pan') {
      this.motion.panBy(dx, dy)
      this.sample(at)
    } else if (this.mode === 'pinch') this.movePinch()
    else if (this.mode === 'tool') this.moveDrag(at, touch, isFar)
  }

  private sample(at: Spot): void {
    const t = performance.now()
    this.samples.push({ t, ...at })
    while (this.samples.length > 2 && t - (this.samples[0]?.t ?? t) > 100) this.samples.shift()
  }

  private moveDrag(at: Spot, touch: boolean, isFar: boolean): void {
    if (!this.shown && isFar) {
      clearTimeout(this.holdTimer)
      this.shown = true
    }
    if (!this.shown) return
    const tile = this.tileAt(at)
    if (!isFar && tile.x === this.cur?.x && tile.y === this.cur.y) return
    this.cur = tile
    this.showDrag(at, touch)
  }

  /** The first two fingers: how far apart they are, and the middle between them. */
  private fingers(): { apart: number; middle: Spot } {
    const [a = { x: 0, y: 0 }, b = a] = this.pointers.values()
    return { apart: Math.hypot(a.x - b.x, a.y - b.y) || 1, middle: { x: (a.x + b.x) / 2, y: (a.y + b.y) / 2 } }
  }

  private startPinch(): void {
    const { apart, middle } = this.fingers()
    this.pinch = { apart, zoom: this.host.cam.zoom, ground: this.motion.tilePoint(middle), middle }
    this.motion.tween = null
    this.mode = 'pinch'
    this.pinched = true
  }

  private movePinch(): void {
    const { apart, middle } = this.fingers()
    this.pinch.middle = middle
    this.motion.zoomHolding((this.pinch.zoom * apart) / this.pinch.apart, this.pinch.ground, middle)
  }

  private up(event: PointerEvent, cancelled: boolean): void {
    const pointer = this.pointers.get(event.pointerId)
    if (!pointer) return
    this.pointers.delete(event.pointerId)
    const at = this.at(event)
    const { mode } = this
    // The pinch begins again, because the first two fingers may now be other ones.
    if (mode === 'pinch' && this.pointers.size > 1) this.startPinch()
    if (mode === 'pinch' && this.pointers.size === 1) {
      this.mode = 'pan'
      const [left] = this.pointers.values()
      this.samples = left ? [{ t: performance.now(), x: left.x, y: left.y }] : []
    }
    // The gesture ends only when the last finger is up.
    if (this.pointers.size) return
    this.mode = 'idle'
    if (mode === 'tool') this.endTool(at, pointer.touch, cancelled)
    else if (this.pinched) {
      this.pinched = false
      this.motion.settle(mode === 'pinch' ? this.pinch.middle : at)
    } else if (cancelled) return
    else if (mode === 'maybe') this.host.tap(at.x, at.y, pointer.touch)
    else if (mode === 'pan') this.throwMap()
  }

  private endTool(at: Spot, touch: boolean, cancelled: boolean): void {
    const { start, shown } = this
    this.endDrag()
    // After a touch that was too short for a preview, only the tile that was pressed counts.
    const actions = start && !cancelled ? this.actionsBetween(start, shown ? this.tileAt(at) : start) : null
    if (actions) this.host.commit(actions, touch)
    else this.host.preview(null, null)
    if (actions && !touch) this.previewTile(at)
  }

  private throwMap(): void {
    const first = this.samples[0]
    const last = this.samples.at(-1)
    if (!first || !last || performance.now() - last.t >= THROW_WITHIN_MS) return
    const span = last.t - first.t
    if (span <= 8) return
    const x = (last.x - first.x) / span
    const y = (last.y - first.y) / span
    if (Math.hypot(x, y) > THROWN * this.host.dpr()) this.motion.throwBy(x, y)
  }
}
