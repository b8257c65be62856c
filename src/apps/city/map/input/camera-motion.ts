// How the map moves: under a finger, by itself after a throw, and from one zoom to the next.
import {
  type Camera,
  clampZoom,
  deviceToTile,
  isoTileX,
  isoTileY,
  nearestZoomStep,
  type Spot,
  ZOOM_STEPS,
} from '../projection.ts'

export interface CameraHost {
  /** The camera, whose values are changed in place. */
  cam: Camera
  /** The canvas pixel in the middle of the part that no panel covers. */
  mid(): Spot
  /** Brings the camera back into its bounds. */
  clamp(): void
  /** Makes the map draw new frames. */
  wake(): void
  /** Canvas pixels for each page pixel. */
  dpr(): number
}

interface Tween {
  from: number
  to: number
  t0: number
  dur: number
  /** While the zoom changes, the place `ground` on the map stays under the canvas pixel `anchor`. */
  anchor: Spot
  ground: Spot
}

const ZOOM_MS = 180
const SETTLE_MS = 160
/** How long a gliding map takes to lose about two thirds of its speed. */
const GLIDE_MS = 325
const STILL = 0.02

export class CameraMotion {
  /** The speed of a gliding map, in canvas pixels per millisecond; null when it does not glide. */
  glide: Spot | null = null
  tween: Tween | null = null
  private lastT = 0

  constructor(private readonly host: CameraHost) {}

  /** The place on the map under a canvas pixel, in tile coordinates. */
  tilePoint(at: Spot): Spot {
    return deviceToTile(this.host.cam, this.host.mid(), at.x, at.y)
  }

  panBy(dx: number, dy: number): void {
    const { cam } = this.host
    const px = dx / cam.zoom
    const py = dy / cam.zoom
    cam.cx -= isoTileX(px, py)
    cam.cy -= isoTileY(px, py)
    this.moved()
  }

  /** Zooms so that the place `ground` ends up under the canvas pixel `anchor`. */
  zoomHolding(zoom: number, ground: Spot, anchor: Spot): void {
    const { cam } = this.host
    cam.zoom = clampZoom(zoom)
    const now = this.tilePoint(anchor)
    cam.cx += ground.x - now.x
    cam.cy += ground.y - now.y
    this.moved()
  }

  /** Like `panBy`, but in page pixels. */
  panPage(dx: number, dy: number): void {
    const dpr = this.host.dpr()
    this.panBy(dx * dpr, dy * dpr)
  }

  zoomBy(factor: number, anchor: Spot): void {
    this.zoomHolding(this.host.cam.zoom * factor, this.tilePoint(anchor), anchor)
  }

  /** Lets the map glide at this speed, after a drag or a key press. */
  throwBy(x: number, y: number): void {
    this.glide = { x, y }
    this.host.wake()
  }

  private moved(): void {
    this.host.clamp()
    this.host.wake()
  }

  zoomTo(zoom: number, anchor = this.host.mid(), dur = ZOOM_MS): void {
    this.glide = null
    const ground = this.tilePoint(anchor)
    this.tween = { from: this.host.cam.zoom, to: clampZoom(zoom), t0: performance.now(), dur, anchor, ground }
    this.host.wake()
  }

  /** Zooms to the next step in (1) or out (-1). */
  zoomStep(way: 1 | -1, anchor?: Spot): void {
    const base = this.tween?.to ?? this.host.cam.zoom
    const step = way > 0 ? ZOOM_STEPS.find((one) => one > base * 1.01) : ZOOM_STEPS.findLast((one) => one < base / 1.01)
    if (step !== undefined) this.zoomTo(step, anchor)
  }

  /** Zooms to the nearest of the `ZOOM_STEPS`. */
  settle(anchor?: Spot): void {
    this.zoomTo(nearestZoomStep(this.host.cam.zoom), anchor, SETTLE_MS)
  }

  /**
   * Continues a zoom or a glide. `held` means that the player is moving the map by hand; a glide then waits. Returns
   * whether a zoom or a glide was under way.
   */
  update(now: number, held: boolean): boolean {
    const dt = this.lastT ? Math.min(50, now - this.lastT) : 16
    this.lastT = now
    const { tween, glide } = this
    if (tween) {
      const part = Math.max(0, Math.min(1, (now - tween.t0) / tween.dur))
      const eased = 1 - (1 - part) ** 3
      this.zoomHolding(tween.from * (tween.to / tween.from) ** eased, tween.ground, tween.anchor)
      if (part === 1) this.tween = null
    }
    if (glide && !held) {
      this.panBy(glide.x * dt, glide.y * dt)
      const slower = Math.exp(-dt / GLIDE_MS)
      const next = { x: glide.x * slower, y: glide.y * slower }
      this.glide = Math.hypot(next.x, next.y) < STILL ? null : next
    }
    return tween !== null || glide !== null
  }
}
