// Moves the camera while the user looks at the city from above, and on its flight there and back.
import { Quaternion, Vector3 } from 'three'
import type { View3d } from '#games/world3d/view.ts'

const NEAREST = 80
const FARTHEST = 520
const HEIGHT = 0.56
const MIDDLE = new Vector3(0, 9, 0)
const FLIGHT_SECONDS = 1.2
/** How long after the last touch the view begins to turn by itself. */
const LEFT_ALONE_MS = 2_500
const TURN = 0.045
const TURN_A_PIXEL = 0.006

export class Above {
  orbit = 0.55
  distance = 150
  /** How far the camera's flight has come, from 0 to 1. */
  flown = 1
  private touched = Number.NEGATIVE_INFINITY
  private readonly from = { place: new Vector3(), turn: new Quaternion() }
  private readonly place = new Vector3()

  constructor(private readonly view: Pick<View3d, 'rig' | 'camera'>) {}

  /** Chooses a distance from which the whole city fits on the screen. */
  fit(bound: number): void {
    const { aspect } = this.view.camera
    this.distance = Math.max(150, 1.32 * bound) * Math.min(1.9, Math.max(1, 1 / Math.sqrt(aspect)))
  }

  /** Starts a flight from the camera's current position. Then call `fly` in each frame. */
  depart(): void {
    const { rig, camera } = this.view
    this.from.place.copy(camera.position).add(rig.position)
    this.from.turn.copy(camera.quaternion)
    this.flown = 0
  }

  get isThere(): boolean {
    return this.flown >= 1
  }

  drag(pixels: number): void {
    this.orbit -= TURN_A_PIXEL * pixels
    this.touched = performance.now()
  }

  zoom(by: number): void {
    this.distance = Math.max(NEAREST, Math.min(FARTHEST, this.distance / by))
    this.touched = performance.now()
  }

  /** Puts the camera over the city. */
  look(dt: number): void {
    if (performance.now() - this.touched > LEFT_ALONE_MS) this.orbit += TURN * dt
    const { rig, camera } = this.view
    const { distance, orbit } = this
    rig.position.set(0, 0, 0)
    rig.rotation.y = 0
    camera.position.set(Math.sin(orbit) * distance, HEIGHT * distance, Math.cos(orbit) * distance)
    camera.lookAt(MIDDLE)
  }

  /** Moves the camera along its flight. In each frame, first put the camera where the flight ends, then call this. */
  fly(dt: number): void {
    if (this.isThere) return
    this.flown = Math.min(1, this.flown + dt / FLIGHT_SECONDS)
    const eased = this.flown * this.flown * (3 - 2 * this.flown)
    const { rig, camera } = this.view
    this.place.copy(camera.position).add(rig.position)
    rig.position.set(0, 0, 0)
    camera.position.lerpVectors(this.from.place, this.place, eased)
    camera.quaternion.slerpQuaternions(this.from.turn, camera.quaternion, eased)
  }
}
