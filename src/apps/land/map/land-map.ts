// Draws the map in three layers: the land from above, the grid or the borders, and the marks. It only draws when
// something has changed.
import { later } from '#common/clock.ts'
import { newListeners } from '#common/listeners.ts'
import { districtCell, sectorStart } from '#games/land/cells.ts'
import { mapMarks } from '../above/map-marks.ts'
import { createSatelliteView, type SatelliteView } from '../above/satellite-view.ts'
import { type Facts, reachOf } from '../data/facts.ts'
import type { LandData } from '../data/land-data.ts'
import { LAYERS } from '../data/settings.ts'
import {
  around,
  type Camera,
  cameraOf,
  DEFAULT_MAP_SIZE,
  districtAt,
  FIRST_VIEW,
  isNear,
  isSameCamera,
  type MapSize,
  type Point,
  ringsInSight,
  shiftOf,
  toScreen,
  type View,
  wheelBase,
  wheelFactor,
  worldCell,
  zoomed,
} from './camera.ts'
import { Gestures } from './gestures.ts'
import { Ground } from './ground/ground.ts'
import { drawMarks, type Pointed } from './marks/draw-marks.ts'
import { Flags } from './marks/land-marks.ts'

const LEAST_SIDE = 240
const RATIO_MAX = 2
const ABOVE_RATIO_MAX = 1.5
const GO_ZOOM = 14
const SHOW_ZOOM = 16
const SECTOR_ZOOM = 18
const RINGED_MS = 4_000
/** The most districts that are passed to the view from above in one frame. */
const FED_AT_ONCE = 60_000
const STEP = 80
/** How long after its last move the map still counts as moving. A finger does not move in every frame. */
const MOVING_MS = 80

/** What the components around the map need to know about it. */
export interface MapState {
  readonly isWorld: boolean
  /**
   * The width of a drawn square in districts; 1 if districts are drawn one by one. While `hover` is null, a larger
   * width may be out of date.
   */
  readonly sector: number
  readonly hasAbove: boolean
  /** The place and the district that the mouse points at; null if there is none. */
  readonly hover: { readonly at: Point; readonly height: number } | null
  readonly size: MapSize
}

/** Facts that the marks depend on. `#drawMarks` adds more. */
const MARKED_FROM = [
  ...(['layers', 'tip', 'listings', 'realms'] as const),
  ...(['runners', 'skulls', 'furthest', 'skiers'] as const),
]

interface Seen {
  readonly camera: Camera
  readonly size: MapSize
  readonly ratio: number
  readonly facts: Facts
  readonly isAbove: boolean
}

/** Writes facts into an element's data attributes, where tests can read them. */
function note({ dataset }: HTMLElement, facts: Readonly<Record<string, string | number>>): void {
  for (const [name, value] of Object.entries(facts)) if (dataset[name] !== String(value)) dataset[name] = String(value)
}

export class LandMap {
  #state: MapState = { isWorld: false, sector: 1, hasAbove: false, hover: null, size: DEFAULT_MAP_SIZE }
  readonly #listeners = newListeners()
  #view: View = FIRST_VIEW
  #pointed: Omit<Pointed, 'selected'> = { hovered: null, ringed: null }
  #drawnView: View | null = null
  readonly #gestures = new Gestures()
  #ground: Ground | null = null
  readonly #flags = new Flags(() => this.#ask())
  readonly #stops: (() => void)[] = []
  #above: SatelliteView | null = null
  #canvas: HTMLCanvasElement | null = null
  /** The view from above has all batches of districts before `batch`, and the districts below `upTo` of that batch. */
  #fed = { batch: 0, upTo: 0 }
  #markedFrom: Facts | null = null
  /** What the marks were last drawn from, and where the camera was. */
  #marked: { readonly from: readonly unknown[]; readonly camera: Camera } | null = null
  #movedAt = 0
  #frame = 0
  #rings = ''
  #stopRing = () => {}
  /** Cancels the timer for the next frame. */
  #stopWaiting = () => {}

  constructor(private readonly data: LandData) {}

  readonly now = (): MapState => this.#state
  readonly subscribe = this.#listeners.subscribe

  /** Starts to draw the map into the elements in `box`. Call the returned function to stop. */
  mount(box: HTMLElement, above: HTMLCanvasElement, ground: HTMLElement, canvas: HTMLCanvasElement): () => void {
    this.#canvas = canvas
    this.#ground = new Ground(ground)
    this.#above = createSatelliteView(above)
    this.#tell({ hasAbove: this.#above !== null })
    const resize = () => {
      const side = (length: number) => Math.max(LEAST_SIDE, Math.round(length))
      const width = side(box.clientWidth)
      const height = side(box.clientHeight)
      const { size } = this.#state
      if (width !== size.width || height !== size.height) this.#tell({ size: { width, height } })
      this.#ask()
    }
    // Measure before the first picture, or it would be painted in the wrong size.
    resize()
    const measure = new ResizeObserver(resize)
    measure.observe(box)
    const lost = (event: Event) => {
      event.preventDefault()
      this.#above = null
      this.#tell({ hasAbove: false })
      this.#ask()
    }
    above.addEventListener('webglcontextlost', lost)
    const wheel = (event: WheelEvent) => this.#wheel(event)
    // Don't let React listen to the wheel: its listeners can't keep the page from scrolling.
    box.addEventListener('wheel', wheel, { passive: false })
    this.#stops.push(
      () => measure.disconnect(),
      () => above.removeEventListener('webglcontextlost', lost),
      () => box.removeEventListener('wheel', wheel),
      this.data.subscribe(() => this.#ask()),
    )
    this.#ask()
    return () => {
      for (const stop of this.#stops.splice(0)) stop()
      cancelAnimationFrame(this.#frame)
      this.#frame = 0
      this.#stopRing()
      this.#stopWaiting()
      this.#above = null
      this.#fed = { batch: 0, upTo: 0 }
      this.#markedFrom = null
      this.#marked = null
      this.#canvas = null
    }
  }

  get #world(): number {
    return worldCell(this.data.facts.surveyed, this.#state.size)
  }

  get #stage() {
    return { view: this.#view, size: this.#state.size, world: this.#world }
  }

  get camera(): Camera {
    return cameraOf(this.#view, this.#world)
  }

  #tell(change: Partial<MapState>): void {
    this.#state = { ...this.#state, ...change }
    this.#listeners.tell()
  }

  get #isMoving(): boolean {
    return performance.now() - this.#movedAt < MOVING_MS
  }

  #ask(): void {
    if (this.#frame === 0 && this.#canvas) this.#frame = requestAnimationFrame(() => this.#draw())
  }

  #look(view: View): void {
    this.#view = view
    const isWorld = view.mode === 'world'
    if (isWorld !== this.#state.isWorld) this.#tell({ isWorld })
    this.#tellSector()
    this.#ask()
  }

  /**
   * Tells the components about a new square size only if their texts depend on it, because each change makes React
   * render them all.
   */
  #tellSector(): void {
    const { sector } = this.camera
    const told = this.#state
    const isSame = told.hover ? sector === told.sector : sector > 1 === told.sector > 1
    if (!isSame) this.#tell({ sector })
  }

  // Moving the map.

  showWorld(): void {
    this.#look({ ...this.#view, mode: 'world' })
  }

  /** Goes twice as close, or half as close. */
  zoomStep(direction: 1 | -1): void {
    const { width, height } = this.#state.size
    const wanted = this.camera.cell * 2 ** direction
    this.#look(zoomed({ ...this.#stage, wanted, at: { x: width / 2, y: height / 2 } }))
  }

  /** Goes to a district and opens its card. */
  goTo(height: number): void {
    this.#look(around(districtCell(height), Math.max(this.#view.zoom, GO_ZOOM)))
    void this.data.openDistrict(height)
  }

  /** Goes to a district and draws a ring around it for a while. */
  show(height: number): void {
    this.#look(around(districtCell(height), Math.max(this.#view.zoom, SHOW_ZOOM)))
    this.#point({ ringed: height })
    this.#stopRing()
    this.#stopRing = later(RINGED_MS, () => this.#point({ ringed: null }))
  }

  /** Moves the map if an open card covers a district. `free` is the part of the map that the card leaves visible. */
  reveal(height: number, free: { readonly width: number; readonly height: number }): void {
    const { camera } = this
    const { size } = this.#state
    const { x, y } = districtCell(height)
    const at = toScreen(camera, size, x + 0.5, y + 0.5)
    if (at.x < free.width && at.y < free.height - camera.cell / 2) return
    const { cx, cy, cell } = camera
    const shift = (place: number, room: number) => (place < room ? 0 : (place - room / 2) / cell)
    this.#look({
      ...this.#view,
      mode: 'region',
      zoom: cell,
      x: cx - 0.5 + shift(at.x, free.width),
      y: cy - 0.5 + shift(at.y, free.height - cell / 2),
    })
  }

  /** Whether a district is visible on the map, even if only in part. */
  isInSight(height: number): boolean {
    const { width, height: high } = this.#state.size
    const { cell } = this.camera
    const { x, y } = districtCell(height)
    const at = toScreen(this.camera, this.#state.size, x, y)
    return at.x + cell > 0 && at.y + cell > 0 && at.x < width && at.y < high
  }

  #point(change: Partial<Omit<Pointed, 'selected'>>): void {
    this.#pointed = { ...this.#pointed, ...change }
    this.#ask()
  }

  // Fingers, mouse and keys.

  #placeOf({ clientX, clientY }: { clientX: number; clientY: number }): Point {
    const { width, height } = this.#state.size
    // Measure the parent, because the canvas may be shifted at the moment.
    const box = this.#canvas?.parentElement?.getBoundingClientRect()
    if (!box) return { x: 0, y: 0 }
    return { x: ((clientX - box.left) * width) / box.width, y: ((clientY - box.top) * height) / box.height }
  }

  #wheel(event: WheelEvent): void {
    event.preventDefault()
    // Hide the tip: after zooming, another square may lie under the mouse.
    this.#hover(null)
    const wanted = wheelBase(this.#view, this.camera) * wheelFactor(event, this.#state.size.height)
    this.#look(zoomed({ ...this.#stage, wanted, at: this.#placeOf(event) }))
  }

  press(event: PointerEvent): void {
    if (event.pointerType === 'mouse' && event.button !== 0) return
    this.#canvas?.setPointerCapture(event.pointerId)
    this.#gestures.press(event.pointerId, this.#placeOf(event), this.#stage)
  }

  move(event: PointerEvent): void {
    const at = this.#placeOf(event)
    const view = this.#gestures.move(event.pointerId, at, this.#stage)
    if (view) {
      if (this.#canvas) this.#canvas.style.cursor = 'grabbing'
      this.#hover(null)
      this.#look(view)
    } else if (event.pointerType === 'mouse' && this.#gestures.isIdle) this.#hover(at)
  }

  release(event: PointerEvent): void {
    if (this.#canvas) this.#canvas.style.cursor = ''
    if (!this.#gestures.release(event.pointerId)) return
    // Hide the tip, or it would cover what opens now.
    this.#hover(null)
    const { camera } = this
    const at = this.#placeOf(event)
    const height = districtAt(camera, this.#state.size, at)
    if (height > reachOf(this.data.facts)) return
    if (camera.sector === 1) {
      void this.data.openDistrict(height)
      return
    }
    const { x, y } = districtCell(height)
    const middle = (cell: number) => sectorStart(cell, camera.sector) + camera.sector / 2
    this.#look(around({ x: middle(x) - 0.5, y: middle(y) - 0.5 }, SECTOR_ZOOM))
  }

  cancel(event: PointerEvent): void {
    this.#gestures.cancel(event.pointerId)
  }

  leave(): void {
    if (this.#gestures.isIdle) this.#hover(null)
  }

  /**
   * Handles keys: arrows move the map, + and - zoom, and Enter opens the district in the middle, if districts are drawn
   * one by one.
   */
  key(event: KeyboardEvent): void {
    const steps: Readonly<Record<string, readonly [number, number]>> = {
      ArrowLeft: [-1, 0],
      ArrowRight: [1, 0],
      ArrowUp: [0, -1],
      ArrowDown: [0, 1],
    }
    const step = steps[event.key]
    const { cell, cx, cy, sector } = this.camera
    const { size } = this.#state
    if (step) {
      const [dx, dy] = step.map((way) => (way * STEP) / cell)
      this.#look({ ...this.#view, mode: 'region', zoom: cell, x: cx - 0.5 + (dx ?? 0), y: cy - 0.5 + (dy ?? 0) })
    } else if (event.key === '+' || event.key === '-') this.zoomStep(event.key === '+' ? 1 : -1)
    else if (event.key === 'Enter' && sector === 1)
      void this.data.openDistrict(districtAt(this.camera, size, { x: size.width / 2, y: size.height / 2 }))
    else return
    event.preventDefault()
  }

  #hover(at: Point | null): void {
    const height = at && districtAt(this.camera, this.#state.size, at)
    if (at === null || height === null || height > reachOf(this.data.facts)) {
      if (this.#state.hover) this.#tell({ hover: null })
      if (this.#pointed.hovered !== null) this.#point({ hovered: null })
      return
    }
    const hovered = this.camera.sector === 1 ? height : null
    this.#tell({ hover: { at, height }, sector: this.camera.sector })
    if (hovered !== this.#pointed.hovered) this.#point({ hovered })
  }

  // Drawing.

  #draw(): void {
    this.#frame = 0
    const canvas = this.#canvas
    if (!canvas) return
    const { facts } = this.data
    const { camera } = this
    const { size } = this.#state
    this.#tellSector()
    const ratio = Math.min(RATIO_MAX, devicePixelRatio)
    const above = facts.look === 'sat' ? this.#above : null
    const fed = above ? this.#drawAbove(above, facts, camera, ratio) : facts.batches
    if (this.#drawnView !== this.#view) this.#movedAt = performance.now()
    this.#drawnView = this.#view
    const isMoving = this.#isMoving
    const ground = this.#ground?.draw({ camera, size, ratio, facts, isMoving, above: above !== null })
    this.#drawMarks(canvas, { camera, size, ratio, facts, isAbove: above !== null })
    // bench/screens/land.ts reads how far the land is drawn: one more than the highest district.
    const batches = Math.min(fed, ground?.batches ?? 0)
    if (batches > 0) note(canvas, { drawn: facts.store.countAfter(batches) })
    const nextIn = fed < facts.batches ? 0 : (ground?.nextIn ?? null)
    this.#stopWaiting()
    if (nextIn === 0) this.#ask()
    else if (nextIn !== null) this.#stopWaiting = later(nextIn, () => this.#ask())
    this.#readInSight(camera, size)
  }

  /**
   * Draws the marks. While only the camera moves, the last drawing is moved along instead, unless it is too far off.
   */
  #drawMarks(canvas: HTMLCanvasElement, seen: Seen): void {
    const { camera, size, ratio, facts, isAbove } = seen
    const pointed = { ...this.#pointed, selected: facts.opening ?? facts.open?.height ?? null }
    const from = [
      ...[size, ratio, isAbove, this.#view.mode, this.#flags.arrived],
      ...Object.values(pointed),
      ...MARKED_FROM.map((fact) => facts[fact]),
      reachOf(facts),
      // On the grid, founded land is part of the ground and not of the marks.
      isAbove && facts.founded,
    ]
    const before = this.#marked
    if (before && from.every((value, at) => value === before.from[at])) {
      if (isSameCamera(before.camera, camera)) {
        canvas.style.transform = ''
        return
      }
      const moved = shiftOf(before.camera, camera, size)
      if (this.#isMoving && isNear(moved, size)) {
        canvas.style.transform = `translate(${moved.x}px, ${moved.y}px) scale(${moved.scale})`
        this.#ask()
        return
      }
    }
    const pen = canvas.getContext('2d')
    if (!pen) return
    this.#marked = { from, camera }
    canvas.style.transform = ''
    const wide = Math.round(size.width * ratio)
    const high = Math.round(size.height * ratio)
    if (canvas.width !== wide) canvas.width = wide
    if (canvas.height !== high) canvas.height = high
    pen.setTransform(ratio, 0, 0, ratio, 0, 0)
    pen.clearRect(0, 0, size.width, size.height)
    const isWorld = this.#view.mode === 'world'
    const drawn = drawMarks({ pen, camera, size, facts, pointed, isWorld, flags: this.#flags, isAbove })
    note(canvas, {
      ...drawn,
      sat: isAbove ? 'on' : 'off',
      layers: LAYERS.filter((layer) => facts.layers[layer]).join(' '),
      view: this.#view.mode,
      cell: camera.cell,
      cx: camera.cx,
      cy: camera.cy,
      w: size.width,
      h: size.height,
    })
  }

  /** Draws the land from above. Returns how many whole batches of districts the view has by now. */
  #drawAbove(above: SatelliteView, facts: Facts, camera: Camera, ratio: number): number {
    const { store, tip, surveyed, layers } = facts
    above.size(Math.max(store.highest, tip ?? 0, surveyed))
    above.world(Math.max(tip ?? 0, surveyed - 1))
    let room = FED_AT_ONCE
    for (let batch = store.batches[this.#fed.batch]; batch && room > 0; batch = store.batches[this.#fed.batch]) {
      const from = Math.max(batch.from, this.#fed.upTo)
      const end = Math.min(batch.end, from + room)
      above.put(store, from, end)
      room -= end - from
      this.#fed = end < batch.end ? { batch: this.#fed.batch, upTo: end } : { batch: this.#fed.batch + 1, upTo: 0 }
    }
    const before = this.#markedFrom
    const isSame = (['layers', 'sales', 'founded', 'realms'] as const).every((fact) => before?.[fact] === facts[fact])
    if (!isSame) {
      above.marks(mapMarks(facts))
      this.#markedFrom = facts
    }
    const sharp = Math.min(ratio, ABOVE_RATIO_MAX)
    above.draw({ camera, size: this.#state.size, ratio: sharp, marks: layers.land || layers.world })
    return this.#fed.batch
  }

  #readInSight(camera: Camera, size: MapSize): void {
    const [first, last] = ringsInSight(camera, size)
    const rings = `${first} ${last}`
    if (rings === this.#rings) return
    this.#rings = rings
    this.data.readRings(first, last)
  }
}
