// Steers the player and shows the maze: in first person, from above, or in a headset.
import type { Controls } from '#games/first-person/controls.ts'
import type { ArmsOverlay } from '#games/first-person/overlay.ts'
import type { View3d } from '#games/world3d/view.ts'
import { Steering } from '../above/steering.ts'
import { TopView } from '../above/view.ts'
import { Worn, type WornActions } from '../headset/worn.ts'
import type { TopPerson } from '../top/state.ts'
import type { Ground } from '../walk/ground.ts'
import type { Steps } from '../walk/mover.ts'
import type { MazeWorld } from '../world.ts'
import { DYING } from './harm.ts'

const TURN = 1.9
const PACES = { headset: 0.65, above: 1.7 }
/** How far the camera turns at most when the view shakes, in radians: up or down, left or right, and tilted. */
const SHAKEN = [0.03, 0.03, 0.0225] as const

interface Surroundings {
  readonly view: View3d
  readonly controls: Controls
  readonly overlay: ArmsOverlay
}

export class Eyes {
  private readonly worn: Worn
  private readonly steering = new Steering()
  /** The view from above; null while it is not used. */
  private above: TopView | null = null

  constructor(
    private readonly world: MazeWorld & { readonly ground: Ground },
    private readonly around: Surroundings,
    /** The other players, as the view from above shows them. */
    private readonly people: () => readonly TopPerson[],
    actions: WornActions,
  ) {
    this.worn = new Worn(around.view, world, actions)
  }

  seeFromAbove(isAbove: boolean): void {
    const { view, overlay } = this.around
    this.above?.end()
    this.above = isAbove ? new TopView(this.world, overlay.hands, this.people) : null
    if (this.above) view.canvas.after(this.above.canvas)
  }

  /**
   * Call these when the user points at the view (in CSS pixels) or drags over it. Both return true in the view from
   * above, because that view turns the player itself.
   */
  pointTo(x: number, y: number): boolean {
    this.steering.point(x, y - (this.above?.canvas.clientTop ?? 0))
    return this.above !== null
  }

  dragBy(dx: number, dy: number): boolean {
    if (this.above) this.steering.dragBy(dx, dy)
    return this.above !== null
  }

  /** Call this when the player tries to use something. */
  use(): void {
    this.above?.use()
  }

  /** Turns the player, and writes into `wish` where they want to go, according to keys, fingers and controllers. */
  steer(dt: number, wish: Steps): void {
    this.worn.step(dt)
    if (this.above && !this.worn.isOn) this.steerFromAbove(dt, this.above, wish)
    else this.steerAhead(dt, wish)
  }

  /** Makes the controls continue from the direction in which the player looks now. */
  faceAhead(): void {
    const { yaw, pitch } = this.world.player
    Object.assign(this.around.controls.look, { yaw, pitch })
  }

  /** Shows what the player sees. With a headset, this is always the first-person view. */
  look(dt: number): void {
    const { above, worn, world } = this
    const { view } = this.around
    world.isFromAbove = above !== null && !worn.isOn
    view.drawn = !world.isFromAbove
    if (worn.isOn) worn.place()
    else this.lookAhead()
    if (world.isFromAbove) above?.frame(dt)
  }

  end(): void {
    this.above?.end()
    this.worn.end()
  }

  /**
   * Steers the player in first person and in a headset. Pushing the stick on the screen to the side turns the player,
   * instead of moving them sideways.
   */
  private steerAhead(dt: number, wish: Steps): void {
    const { controls, view } = this.around
    const { player } = this.world
    const { ahead, side, run, crouch, jump } = controls.wish(dt)
    const aside = side - controls.stick.x
    if (player.dying === 0) player.yaw = controls.look.yaw - controls.stick.x * TURN * dt
    const way = player.yaw + view.headset.yaw
    const sin = Math.sin(way)
    const cos = Math.cos(way)
    Object.assign(wish, {
      x: aside * cos - ahead * sin,
      z: -aside * sin - ahead * cos,
      run,
      crouch,
      jump,
      pace: this.worn.isOn ? PACES.headset : 1,
    })
  }

  /**
   * Steers the player in the view from above. The player looks where the user points or drags, or else in the direction
   * of the movement.
   */
  private steerFromAbove(dt: number, above: TopView, wish: Steps): void {
    const { controls } = this.around
    const { player } = this.world
    const { ahead, side, run, crouch, jump } = controls.wish(dt)
    const x = side + Number(controls.isHeld('turnRight')) - Number(controls.isHeld('turnLeft'))
    Object.assign(wish, { x, z: -ahead, run, crouch, jump, pace: PACES.above })
    const aim = this.steering.aim(dt, above.camera, player)
    if (player.dying > 0) return
    if (aim !== null) player.yaw = aim
    else if (Math.hypot(x, ahead) > 0.01) player.yaw = Math.atan2(-x, ahead)
    player.pitch = 0
  }

  private lookAhead(): void {
    const { rig, camera } = this.around.view
    const { player } = this.world
    const shake = player.shake * player.shake
    const off = (part: 0 | 1 | 2) => (Math.random() * 2 - 1) * SHAKEN[part] * shake
    const fallen = player.dying > 0 ? Math.min(0.5, (DYING - player.dying) * 0.8) : 0
    rig.position.set(player.x, player.y, player.z)
    camera.rotation.set(player.pitch + player.recoil + off(0), player.yaw + off(1), fallen + off(2))
  }
}
