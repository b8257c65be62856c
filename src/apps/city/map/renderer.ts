// Draws a city on a canvas. It does not change the city, except that it clears the `dirty` flags of changes that it has
// noticed.

import { within } from '#common/clock.ts'
import { isThumbed } from '#common/thumbed.ts'
import { findBuilding } from '../sim/buildings.ts'
import type { CityPlot } from '../sim/ground/plot.ts'
import { darkGround } from '../sim/reports/dark-ground.ts'
import { CITY_CELLS, CITY_H, CITY_W } from '../sim/rules/map.ts'
import type { CityBuilding, CityState } from '../sim/state.ts'
import { drawFootprint } from './footprint.ts'
import { type Frame, isCrisp } from './frame.ts'
import { CHUNKS } from './ground/chunks.ts'
import { drawEdge, MAP_BACKGROUND } from './ground/edge.ts'
import { GroundLayer } from './ground/ground-layer.ts'
import { altGroundMask, groundLooksFor, patchSeed, shoreMask } from './ground/looks.ts'
import { OverlayLayer } from './ground/overlay-layer.ts'
import type { CityOverlay } from './ground/overlays.ts'
import { flagDifferences, TileWatch } from './ground/tile-watch.ts'
import { Water } from './ground/water.ts'
import { drawPreview } from './preview/draw-preview.ts'
import type { ToolPreview } from './preview/preview.ts'
import { type Camera, cameraOrigin, clampZoom, deviceToTile, onMap, type Spot } from './projection.ts'
import { atlasStamp, loadIsoAtlas } from './sprites/atlas.ts'
import { nextCoats } from './sprites/coats.ts'
import { drawChosen, drawStanding, type Figure } from './standing/draw-standing.ts'
import { liveSet, type StandingItem, standingItems } from './standing/items.ts'
import { pickItem } from './standing/pick.ts'
import { emittersOf, Smoke } from './standing/smoke.ts'
import { Sparks } from './standing/sparks.ts'
import { Timing } from './timing.ts'
import { CityTraffic } from './traffic/traffic.ts'

export interface Insets {
  top: number
  right: number
  bottom: number
  left: number
}

/** A battle over the city: its figures stand between the buildings, its shots fly over them. */
export interface RaidLayer {
  figures(list: Figure[], zoom: number): void
  drawMarks(frame: Frame): void
}

export interface Picked extends Spot {
  building?: CityBuilding
}

/**
 * How long to wait for the city's pictures before the map is drawn with painted ones. The pictures are stored next to
 * the app, so they usually arrive in time.
 */
const PICTURES_MS = 1_500

/** In seconds. After a longer pause between two frames, cars and smoke only move on by this much. */
const LONGEST_STEP = 0.1

export class CityRenderer {
  readonly cam: Camera = { cx: CITY_W / 2, cy: CITY_H / 2, zoom: 1 }
  dpr = 1
  /** Pixels of the page that panels cover, on each side. */
  insets: Insets = { top: 0, right: 0, bottom: 0, left: 0 }
  overlay: CityOverlay | null = null
  /** The id of the chosen building. */
  selected: number | null = null
  preview: ToolPreview | null = null
  labels = true
  raid: RaidLayer | null = null

  sim: CityState | null = null
  readonly timing = new Timing()
  readonly ground = new GroundLayer()
  private readonly pen: CanvasRenderingContext2D
  private readonly water = new Water()
  private readonly overlays = new OverlayLayer()
  private readonly smoke = new Smoke()
  private readonly sparks = new Sparks()
  private readonly traffic = new CityTraffic()
  private readonly watch = new TileWatch()
  private plot: CityPlot | null = null
  private looks = groundLooksFor(null)
  private alt: Uint8Array = new Uint8Array(CITY_CELLS)
  private shore: Uint8Array = this.alt
  private dark: Uint8Array = this.alt
  private live: Uint8Array = this.alt
  private items: StandingItem[] = []
  /** What the map was last drawn from: the city's version and era, and the stamp of the pictures. */
  private taken = { version: -1, era: -1, stamp: -1 }
  /**
   * Whether the map may be drawn. It waits for its pictures, until they have loaded, have failed to load, or take too
   * long.
   */
  private isReady = false
  private css = { w: 0, h: 0 }
  private zoomSeen = -1
  private lastNow = 0

  constructor(
    readonly canvas: HTMLCanvasElement,
    private readonly maxDpr = Number.POSITIVE_INFINITY,
  ) {
    const pen = canvas.getContext('2d', { alpha: false })
    if (!pen) throw new Error('This device gives no canvas to draw on.')
    this.pen = pen
    void within(PICTURES_MS, loadIsoAtlas(), false).then(() => {
      this.isReady = true
    })
  }

  resize(): void {
    const { canvas } = this
    const { width, height } = canvas.getBoundingClientRect()
    this.dpr = Math.min(devicePixelRatio || 1, isThumbed() ? 1.5 : 2, this.maxDpr)
    this.css = { w: width, h: height }
    const [w, h] = [width, height].map((side) => Math.max(1, Math.round(side * this.dpr)))
    // Only set a size that has changed, because setting it clears the canvas.
    if (w && canvas.width !== w) canvas.width = w
    if (h && canvas.height !== h) canvas.height = h
    this.clamp()
  }

  /** The canvas pixel in the middle of the part that no panel covers. */
  mid(): Spot {
    const { top, right, bottom, left } = this.insets
    const { w, h } = this.css
    return { x: (left + (w - left - right) / 2) * this.dpr, y: (top + (h - top - bottom) / 2) * this.dpr }
  }

  clamp(): void {
    const { cam } = this
    cam.zoom = clampZoom(cam.zoom)
    cam.cx = Math.max(0, Math.min(CITY_W, cam.cx))
    cam.cy = Math.max(0, Math.min(CITY_H, cam.cy))
  }

  /** Shows a city. Call this again after each change. Of the ground, only what has changed is drawn again. */
  setSim(state: CityState, plot: CityPlot | null): void {
    if (plot && plot !== this.plot) {
      this.plot = plot
      this.looks = groundLooksFor(plot)
      this.alt = altGroundMask(patchSeed(plot.parcel), this.looks.altShare)
      this.startAnew()
    }
    if (state !== this.sim) {
      this.sim = state
      this.shore = shoreMask(state.terrain)
      this.traffic.reset()
      this.smoke.puffs = []
      this.startAnew()
    }
    this.sync()
  }

  private startAnew(): void {
    this.watch.reset()
    this.taken.version = -1
  }

  /** Brings the layers up to date if the city or the pictures have changed. */
  private sync(): void {
    const { sim, taken } = this
    if (!sim || !this.isReady) return
    const stamp = atlasStamp()
    if (taken.stamp !== stamp || taken.era !== sim.era) this.startAnew()
    const isPainted = !nextCoats()
    if (taken.version !== sim.version || !isPainted) {
      this.taken = { version: sim.version, era: sim.era, stamp }
      this.takeTiles(sim)
      const land = this.land(sim)
      this.items = standingItems(land, this.live)
      this.smoke.emitters = emittersOf(this.items)
    }
    this.traffic.sync(sim)
  }

  private land(sim: CityState) {
    return { sim, looks: this.looks, alt: this.alt, shore: this.shore, dark: this.dark }
  }

  private takeTiles(sim: CityState): void {
    const changed = this.watch.changes(sim)
    const flags = changed ?? new Uint8Array(CHUNKS)
    for (let k = 0; k < CHUNKS; k++) {
      if (!sim.dirty[k]) continue
      flags[k] = 1
      sim.dirty[k] = 0
    }
    if (changed) {
      const live = liveSet(this.land(sim))
      flagDifferences(flags, this.live, live)
      this.live = live
      this.water.findTiles(sim.terrain)
    }
    // Look for changes in power, too: zones can gain or lose it without a change to their tiles, when a power station
    // starts up or burns down.
    const dark = darkGround(sim)
    flagDifferences(flags, this.dark, dark)
    this.dark = dark
    this.ground.stale(flags)
  }

  draw(now: number): void {
    const began = performance.now()
    const dt = this.lastNow ? Math.min(LONGEST_STEP, Math.max(0, (now - this.lastNow) / 1000)) : 0
    this.lastNow = now
    if (!this.css.w || !this.css.h) return
    this.sync()
    this.drawFrame(now, dt)
    this.timing.add(performance.now() - began)
  }

  private drawFrame(now: number, dt: number): void {
    const { pen, cam, dpr, canvas } = this
    const sim = this.isReady ? this.sim : null
    const { zoom } = cam
    pen.setTransform(1, 0, 0, 1, 0, 0)
    pen.globalAlpha = 1
    pen.globalCompositeOperation = 'source-over'
    const steady = zoom === this.zoomSeen && sim !== null
    this.zoomSeen = zoom
    if (!steady) {
      pen.fillStyle = MAP_BACKGROUND
      pen.fillRect(0, 0, canvas.width, canvas.height)
    }
    if (!sim) return
    const { x: ox, y: oy } = cameraOrigin(cam, this.mid())
    const view = {
      left: -ox / zoom,
      top: -oy / zoom,
      right: (canvas.width - ox) / zoom,
      bottom: (canvas.height - oy) / zoom,
    }
    const frame: Frame = { pen, ox, oy, zoom, view, now, dt, dpr }
    pen.imageSmoothingEnabled = !isCrisp(zoom)
    if (!steady) drawEdge(frame)
    const { timing } = this
    timing.begin()
    this.water.draw(frame, steady)
    timing.mark(pen, 'water')
    this.ground.show(frame, this.land(sim), this.live, timing.frames, steady)
    timing.mark(pen, 'ground')
    if (this.overlay) this.overlays.draw(frame, sim, this.overlay)
    this.sparks.draw(frame, this.water.tiles)
    this.drawCity(frame, sim)
    this.smoke.draw(frame)
    if (this.preview) drawPreview(frame, this.preview, sim.era, this.labels)
    timing.mark(pen, 'smoke and preview')
    this.ground.trim()
  }

  private drawCity(frame: Frame, sim: CityState): void {
    const { traffic, smoke, raid, timing } = this
    const selected = this.selected === null ? undefined : this.items.find(({ b }) => b?.id === this.selected)
    if (selected) drawFootprint(frame, selected.foot, 'rgba(255,226,122,.28)', '#ffe27a')
    traffic.update(frame.dt, sim, frame.zoom)
    timing.mark(frame.pen, 'traffic')
    const figures: Figure[] = []
    traffic.collect(figures, frame.zoom, sim.era)
    raid?.figures(figures, frame.zoom)
    timing.items = drawStanding(frame, this.items, figures, { selected, dimmed: this.overlay !== null })
    if (selected) drawChosen(frame, selected)
    raid?.drawMarks(frame)
    timing.mark(frame.pen, 'standing')
    Object.assign(timing, { cars: traffic.cars.length, peds: traffic.peds.length, puffs: smoke.puffs.length })
  }

  /** The tile under a canvas pixel, and the building that is seen there; the tile may lie off the map. */
  pickAt(dx: number, dy: number, slop = 0): Picked {
    const { cam, sim } = this
    const middle = this.mid()
    const point = deviceToTile(cam, middle, dx, dy)
    const x = Math.floor(point.x)
    const y = Math.floor(point.y)
    if (!sim) return { x, y }
    const origin = cameraOrigin(cam, middle)
    const px = (dx - origin.x) / cam.zoom
    const py = (dy - origin.y) / cam.zoom
    const seen = pickItem(this.items, px, py, slop / cam.zoom)?.b
    const building = seen ?? (onMap(x, y) ? findBuilding(sim, sim.bld[y * CITY_W + x] ?? 0) : undefined)
    return building ? { x, y, building } : { x, y }
  }
}
