// A city on a canvas. Screens use this to show the city, and to hear what the player does there.
import type { CityAction } from '../sim/actions/action.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import type { CityState } from '../sim/state.ts'
import { frameLoop } from './frame-loop.ts'
import { isOverlay } from './ground/overlays.ts'
import { CityInput, type Hover } from './input/city-input.ts'
import { type CityTool, splitWireActions } from './input/drag-actions.ts'
import { drawLens } from './lens.ts'
import { actionsToSend, costOf, previewOf, type ToolPreview } from './preview/preview.ts'
import { deviceToTile, nearestZoomStep, onMap, type Spot, tileToDevice } from './projection.ts'
import { CityRenderer, type Insets, type Picked, type RaidLayer } from './renderer.ts'
import { sizeOf } from './sprites/buildings.ts'

export interface CityHover {
  /** Where the pointer is: its tile (`x`, `y`), and the point within the canvas in page pixels (`sx`, `sy`). */
  x: number
  y: number
  sx: number
  sy: number
  /**
   * The action that the preview shows, or several, as for a road with a bend. Null if there is nothing to show, as with
   * the query tool.
   */
  action: CityAction | CityAction[] | null
  /** Whether a finger hides the tile. If so, show the tile in a lens: see `setLens`. */
  covered: boolean
}

interface CityViewEvents {
  /** An action of the player. Carry it out on the city, then call `setSim`. */
  action: CityAction
  /**
   * The player has drawn a road or power line in several parts. The city could pay for each part alone, but not for all
   * of them, so nothing is built. The number is the price of all parts, in dollars.
   */
  tooDear: number
  query: Picked
  hover: CityHover | null
}

interface Options {
  plot?: CityPlot
  maxDpr?: number
  /** Whether to write the price, or why the city refuses, on the map itself. */
  labels?: boolean
}

/** How long the preview of a refused drag stays on the map after the finger has let go. */
const REFUSED_MS = 1_600
/** The zoom below which a finger covers the tile that it points at. */
const LENS_BELOW = 2
const FINGER_SLOP = 10
const MOUSE_SLOP = 2

export type CityView = ReturnType<typeof createCityView>

export function createCityView(canvas: HTMLCanvasElement, options: Options = {}) {
  const renderer = new CityRenderer(canvas, options.maxDpr || undefined)
  let labels = options.labels !== false
  renderer.labels = labels
  const { cam } = renderer
  let plot = options.plot ?? null
  let tool: CityTool = { k: 'query' }
  /** The actions that the preview shows; null if there are none. */
  let held: CityAction[] | null = null
  let hovered: Hover | null = null
  let refusedUntil = 0
  /** The tile on which the player has just used a tool with the mouse; null once the mouse has moved on. */
  let done: Hover | null = null
  let glass: HTMLCanvasElement | null = null
  const priced = pricer(() => renderer.sim)
  const { on, emit, silence } = emitter()

  const loop = frameLoop(canvas, {
    resize: () => renderer.resize(),
    draw: (now) => {
      input.update(now)
      if (refusedUntil && performance.now() > refusedUntil) {
        refusedUntil = 0
        renderer.preview = null
      }
      renderer.draw(now)
      if (glass && hovered) drawLens(glass, canvas, hovered.sx, hovered.sy, renderer.dpr)
    },
  })

  const preview = (actions: CityAction[] | null, hover: Hover | null) => {
    // Show no preview while the mouse stays on the tile where the player has just built. A preview might say that
    // nothing can be built there now, and the player would think that nothing was built.
    if (hover?.x !== done?.x || hover?.y !== done?.y) done = null
    const wanted = done ? null : actions
    held = wanted && renderer.sim ? splitWireActions(renderer.sim, wanted) : wanted
    hovered = hover
    renderer.preview = priced(held)
    renderer.labels = labels
    refusedUntil = 0
    if (hover) {
      const { touch, ...place } = hover
      const action = held && held.length > 1 ? held : (held?.[0] ?? null)
      emit('hover', { ...place, action, covered: touch && cam.zoom < LENS_BELOW })
    } else emit('hover', null)
    loop.wake()
  }

  const commit = (wanted: CityAction[], touch: boolean) => {
    const { sim } = renderer
    const actions = sim ? splitWireActions(sim, wanted) : wanted
    const shown = priced(actions)
    const isBad = shown?.label.bad === true
    const sent = sim ? actionsToSend(sim, actions, isBad) : []
    for (const action of sent) emit('action', action)
    if (sim && isBad && sent.length === 0) emit('tooDear', costOf(sim, actions))
    if (touch) preview(null, null)
    else if (!isBad) done = hovered
    if (!touch || !isBad) return
    renderer.preview = shown
    refusedUntil = performance.now() + REFUSED_MS
  }

  const input = new CityInput({
    canvas,
    cam,
    dpr: () => renderer.dpr,
    mid: () => renderer.mid(),
    clamp: () => renderer.clamp(),
    wake: loop.wake,
    tool: () => tool,
    size: sizeOf,
    preview,
    commit,
    tap: (dx, dy, touch) => emit('query', renderer.pickAt(dx, dy, touch ? FINGER_SLOP * renderer.dpr : MOUSE_SLOP)),
  })

  /** Wraps a function so that the map is drawn again after each call. */
  const waking =
    <Args extends unknown[]>(act: (...args: Args) => void) =>
    (...args: Args) => {
      act(...args)
      loop.wake()
    }
  renderer.resize()
  loop.wake()

  return {
    /** Shows a city. Call this again after each change. */
    setSim: waking((state: CityState, itsPlot?: CityPlot) => {
      plot = itsPlot ?? plot
      renderer.setSim(state, plot)
      if (held && !refusedUntil) renderer.preview = priced(held)
    }),
    setTool: waking((next: CityTool) => {
      tool = next
      input.toolChanged()
      preview(null, null)
    }),
    /** Colours the city's tiles by one of the `CITY_OVERLAYS`. Any other value removes the colours. */
    setOverlay: waking((key: unknown) => {
      renderer.overlay = isOverlay(key) ? key : null
    }),
    /** Marks the building with this id; null marks none. */
    setSelected: waking((id: number | null) => {
      renderer.selected = id
    }),
    center: waking((x: number, y: number) => {
      Object.assign(cam, { cx: x, cy: y })
      renderer.clamp()
    }),
    /** The tile coordinates that the camera looks at. */
    looksAt: (): Spot => ({ x: cam.cx, y: cam.cy }),
    /** Zooms to the step nearest to `zoom`. The camera keeps looking at the same place. */
    zoomTo: (zoom: number) => input.motion.zoomTo(nearestZoomStep(zoom)),
    resize: waking(() => renderer.resize()),
    /** Sets how many page pixels the panels cover at each side. The camera looks at the middle of the rest. */
    setInsets: waking((insets: Partial<Insets>) => {
      renderer.insets = { top: 0, right: 0, bottom: 0, left: 0, ...insets }
      renderer.clamp()
    }),
    /** Converts tile coordinates to a point within the canvas, in page pixels. */
    toScreen: (x: number, y: number): { sx: number; sy: number } => {
      const at = tileToDevice(cam, renderer.mid(), x, y)
      return { sx: at.x / renderer.dpr, sy: at.y / renderer.dpr }
    },
    /** The tile at a point within the canvas, in page pixels; null outside the map. */
    toTile: (sx: number, sy: number): Spot | null => {
      const point = deviceToTile(cam, renderer.mid(), sx * renderer.dpr, sy * renderer.dpr)
      const x = Math.floor(point.x)
      const y = Math.floor(point.y)
      return onMap(x, y) ? { x, y } : null
    },
    setLabels: waking((isOn: boolean) => {
      labels = isOn
      renderer.labels = isOn
    }),
    setRaid: waking((raid: RaidLayer | null) => {
      renderer.raid = raid
    }),
    /** Sets the canvas that shows what a finger covers; null for none. A larger canvas shows more of the map. */
    setLens: waking((canvasBeside: HTMLCanvasElement | null) => {
      glass = canvasBeside
    }),
    on,
    destroy: () => {
      loop.stop()
      input.destroy()
      silence()
    },
    debug: () => ({
      cam: { ...cam },
      timing: renderer.timing,
      ground: renderer.ground,
      dpr: renderer.dpr,
      W: canvas.width,
      H: canvas.height,
      tool,
      preview: renderer.preview,
      profile: (isOn: boolean) => {
        renderer.timing.profile = isOn
      },
    }),
  }
}

/** Prices a drag. The price is worked out again only when the drag, the city, its money or its time has changed. */
function pricer(city: () => CityState | null) {
  let last: { key: string; preview: ToolPreview | null } | undefined
  return (actions: CityAction[] | null): ToolPreview | null => {
    const sim = city()
    if (!sim || !actions) return null
    const key = `${JSON.stringify(actions)}|${sim.version}|${sim.funds}|${sim.tick}`
    if (last?.key !== key) last = { key, preview: previewOf(sim, actions) }
    return last.preview
  }
}

type Listener<Name extends keyof CityViewEvents> = (detail: CityViewEvents[Name]) => void

function emitter() {
  const listeners: { [Name in keyof CityViewEvents]: Listener<Name>[] } = {
    action: [],
    tooDear: [],
    query: [],
    hover: [],
  }
  return {
    /** Calls `listener` for each event of this name, until the returned function is called. */
    on: <Name extends keyof CityViewEvents>(name: Name, listener: Listener<Name>): (() => void) => {
      listeners[name].push(listener)
      return () => {
        const at = listeners[name].indexOf(listener)
        if (at >= 0) listeners[name].splice(at, 1)
      }
    },
    emit: <Name extends keyof CityViewEvents>(name: Name, detail: CityViewEvents[Name]): void => {
      for (const listener of [...listeners[name]])
        try {
          listener(detail)
        } catch (error) {
          // An error in one listener must not keep the event from the others.
          console.error('city view:', error)
        }
    },
    silence: () => {
      for (const list of Object.values(listeners)) list.length = 0
    },
  }
}
