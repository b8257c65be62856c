// A VR headset: starting and ending its use, its sticks, and the lines that its controllers point with.
import {
  BufferGeometry,
  type Camera,
  type Group,
  Line,
  LineBasicMaterial,
  Raycaster,
  Vector3,
  type WebGLRenderer,
} from 'three'

/**
 * "asking" until the browser has said whether there is a headset. "none" can also mean that starting the headset
 * failed.
 */
export type HeadsetState = 'asking' | 'ready' | 'in' | 'none' | 'no browser'

const DEAD = 0.15
const RIM = 0.92
const TURN = Math.PI / 6

interface Sticks {
  ahead: number
  side: number
  /** How far to turn in this frame, in radians. Each push of the stick turns once. */
  turn: number
  run: boolean
}

interface Pointers {
  readonly long: number
  readonly color: number
  readonly opacity: number
  /** Called when a controller's trigger is pressed. The ray begins at that controller. */
  readonly onPress: (ray: Raycaster) => void
}

export class Headset {
  state: HeadsetState = 'asking'
  private readonly pushed: Sticks = { ahead: 0, side: 0, turn: 0, run: false }
  private readonly listeners = new Set<(state: HeadsetState) => void>()
  private isTurned = false

  constructor(
    private readonly renderer: WebGLRenderer,
    private readonly rig: Group,
    private readonly camera: Camera,
  ) {
    renderer.xr.addEventListener('sessionend', () => {
      // Put the camera back. Otherwise the screen would go on showing the view from where the head was.
      camera.position.set(0, 0, 0)
      camera.rotation.set(0, 0, 0)
      this.change('ready')
    })
  }

  /** Whether the headset shows the world now. */
  get on(): boolean {
    return this.renderer.xr.isPresenting
  }

  /** How far the head is turned away from the player's own direction, in radians. */
  get yaw(): number {
    return this.on ? this.camera.rotation.y : 0
  }

  /** Calls the listener with the present state and with every new one, until the returned function is called. */
  listen(listener: (state: HeadsetState) => void): () => void {
    this.listeners.add(listener)
    listener(this.state)
    return () => void this.listeners.delete(listener)
  }

  /** Finds out whether there is a headset. */
  async ask(): Promise<void> {
    const { xr } = navigator
    if (!xr) return this.change('no browser')
    const isThere = await xr.isSessionSupported('immersive-vr').catch(() => false)
    if (this.state === 'asking') this.change(isThere ? 'ready' : 'none')
  }

  async enter(): Promise<void> {
    const { xr } = this.renderer
    try {
      const session = await navigator.xr?.requestSession('immersive-vr', { optionalFeatures: ['local-floor'] })
      if (!session) return this.change('no browser')
      xr.enabled = true
      xr.setReferenceSpaceType('local-floor')
      await xr.setSession(session)
      this.change('in')
    } catch {
      this.change('none')
    }
  }

  /** Reads the sticks. Call this once a frame. It returns the same object each time, with new values. */
  sticks(): Readonly<Sticks> {
    const { pushed } = this
    pushed.ahead = pushed.side = pushed.turn = 0
    pushed.run = false
    const sources = this.on ? this.renderer.xr.getSession()?.inputSources : undefined
    for (const { gamepad, handedness } of sources ?? []) {
      if (!gamepad) continue
      const { axes } = gamepad
      const x = axes[2] ?? axes[0] ?? 0
      const y = axes[3] ?? axes[1] ?? 0
      if (handedness === 'left') {
        if (Math.abs(y) > DEAD) pushed.ahead -= y
        if (Math.abs(x) > DEAD) pushed.side += x
        pushed.run ||= y < -RIM
      } else if (handedness === 'right') pushed.turn += this.snap(x)
    }
    return pushed
  }

  /** Gives both controllers a line to point with. Their triggers then call `onPress`. */
  point({ long, color, opacity, onPress }: Pointers): void {
    const shape = new BufferGeometry().setFromPoints([new Vector3(), new Vector3(0, 0, -long)])
    const light = new LineBasicMaterial({ color, opacity, transparent: true })
    const ray = new Raycaster()
    for (const hand of [0, 1]) {
      const controller = this.renderer.xr.getController(hand)
      controller.add(new Line(shape, light))
      controller.addEventListener('selectstart', () => {
        controller.updateWorldMatrix(true, false)
        ray.ray.origin.setFromMatrixPosition(controller.matrixWorld)
        ray.ray.direction.set(0, 0, -1).transformDirection(controller.matrixWorld)
        onPress(ray)
      })
      this.rig.add(controller)
    }
  }

  end(): void {
    this.listeners.clear()
    // The headset may have ended the session by itself a moment ago.
    void this.renderer.xr
      .getSession()
      ?.end()
      .catch(() => {})
  }

  private snap(x: number): number {
    if (Math.abs(x) < 0.3) this.isTurned = false
    if (this.isTurned || Math.abs(x) <= 0.7) return 0
    this.isTurned = true
    return -Math.sign(x) * TURN
  }

  private change(state: HeadsetState): void {
    this.state = state
    for (const listener of this.listeners) listener(state)
  }
}
