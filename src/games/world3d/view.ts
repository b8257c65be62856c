// A 3D view on its own canvas. It takes care of size, sharpness, frames, the headset, resting and ending.

import {
  Group,
  type Intersection,
  MathUtils,
  type Object3D,
  PerspectiveCamera,
  Raycaster,
  Scene,
  Vector2,
  WebGLRenderer,
} from 'three'
import { isThumbed } from '#common/thumbed.ts'
import { watchFrameRate } from './frame-rate.ts'
import { Headset } from './headset.ts'
import { gfxPixelRatio } from './quality.ts'
import { frameStep } from './step.ts'
import { endRenderer } from './track.ts'

/** A point of the picture, from -1 to 1 in each direction. 0 is the middle. */
export interface PicturePoint {
  readonly x: number
  readonly y: number
}

export interface View3d {
  readonly canvas: HTMLCanvasElement
  readonly renderer: WebGLRenderer
  readonly scene: Scene
  /** The player's eyes, placed relative to `rig`. The camera turns first, and then tilts. */
  readonly camera: PerspectiveCamera
  /** The place of the player. A headset moves the camera relative to it. */
  readonly rig: Group
  readonly headset: Headset
  /** Whether the pointer is a finger. */
  readonly touch: boolean
  /**
   * Set this to false while the world shows something else instead, such as a map. `frame` is still called, and a
   * headset still gets its pictures.
   */
  drawn: boolean
  /**
   * Returns the nearest of the things under a point of the picture, and its distance; null if none is within `reach`.
   */
  pick(point: PicturePoint, things: readonly Object3D[], reach: number): Intersection | null
  /**
   * Stops the frames (true) or starts them again (false). Stop them while the view is out of sight or under another
   * world.
   */
  rest(on: boolean): void
  end(): void
}

export interface ViewOptions {
  /** How many degrees the picture covers from top to bottom. A tall screen shows more. */
  readonly fov?: number
  readonly near?: number
  readonly far?: number
  /** The longest time that one frame moves the world on, in seconds. */
  readonly longestStep?: number
  /**
   * For a view that is open for hours, and must keep the device cool. It draws some 30 pictures a second, and no
   * sharper than the page's own pixels.
   */
  readonly isCalm?: boolean
}

const CALM_MS = 30

/**
 * In degrees. If a tall screen would show less than `LEAST_ACROSS` from side to side, it shows more from top to bottom,
 * up to `MOST_UPRIGHT`.
 */
const LEAST_ACROSS = 46
const MOST_UPRIGHT = 88

/**
 * Returns how many degrees a screen of this shape shows from top to bottom. With a `fov` of 70, a desk shows 70, and a
 * phone held upright about 86.
 */
export function fieldFor(fov: number, aspect: number): number {
  const upright = 2 * MathUtils.RAD2DEG * Math.atan(Math.tan((LEAST_ACROSS / 2) * MathUtils.DEG2RAD) / aspect)
  return Math.max(fov, Math.min(upright, MOST_UPRIGHT))
}

function openRenderer(canvas: HTMLCanvasElement, touch: boolean, isCalm: boolean): WebGLRenderer | null {
  try {
    const powerPreference = isCalm ? 'low-power' : 'high-performance'
    return new WebGLRenderer({ canvas, antialias: !touch, powerPreference })
  } catch {
    return null
  }
}

/**
 * Opens a 3D view in `place`; returns null if the device can't draw in 3D. Calls `frame` before each picture, with the
 * seconds since the one before, limited to `longestStep`. Ending the view also frees everything in its scene.
 */
export function openView(
  place: HTMLElement,
  frame: (dt: number, time: number) => void,
  { fov = 70, near = 0.05, far = 200, longestStep, isCalm = false }: ViewOptions = {},
): View3d | null {
  // Each view makes a new canvas, because a canvas whose view has ended can't be drawn on again.
  const canvas = document.createElement('canvas')
  canvas.className = 'view-3d'
  place.prepend(canvas)
  const touch = isThumbed()
  const renderer = openRenderer(canvas, touch, isCalm)
  if (!renderer) {
    canvas.remove()
    return null
  }
  // Don't measure the frame rate of a calm view. It draws so few pictures that they don't show how fast the device is.
  const tick = isCalm ? () => {} : watchFrameRate(renderer, touch)
  const scene = new Scene()
  const camera = new PerspectiveCamera(fov, 1, near, far)
  const rig = new Group()
  camera.rotation.order = 'YXZ'
  rig.add(camera)
  scene.add(rig)
  const headset = new Headset(renderer, rig, camera)

  const size = () => {
    const { clientWidth: width, clientHeight: height } = canvas
    if (!width || !height || headset.on) return
    renderer.setPixelRatio(isCalm ? 1 : gfxPixelRatio(touch))
    renderer.setSize(width, height, false)
    camera.aspect = width / height
    camera.fov = fieldFor(fov, camera.aspect)
    camera.updateProjectionMatrix()
  }
  const sizes = new ResizeObserver(size)
  sizes.observe(canvas)
  renderer.xr.addEventListener('sessionend', size)

  let last: number | null = null
  const loop = (time: number) => {
    if (isCalm && last !== null && time - last < CALM_MS) return
    const dt = frameStep((time - (last ?? time)) / 1000, longestStep)
    last = time
    frame(dt, time)
    if (!view.drawn && !headset.on) return
    if (!headset.on) tick()
    renderer.render(scene, camera)
  }
  const ray = new Raycaster()
  const through = new Vector2()
  const view: View3d = {
    canvas,
    renderer,
    scene,
    camera,
    rig,
    headset,
    touch,
    drawn: true,
    pick({ x, y }, things, reach) {
      camera.updateWorldMatrix(true, false)
      ray.setFromCamera(through.set(x, y), camera)
      ray.far = reach
      return ray.intersectObjects([...things])[0] ?? null
    },
    rest(on) {
      last = null
      renderer.setAnimationLoop(on ? null : loop)
    },
    end() {
      renderer.setAnimationLoop(null)
      sizes.disconnect()
      headset.end()
      endRenderer(renderer)
      canvas.remove()
    },
  }
  renderer.setAnimationLoop(loop)
  return view
}
