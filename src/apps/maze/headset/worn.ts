// Shows the maze in a headset. The maze is scaled to people's height, so that everybody's eyes are as high as the
// player's.
import { CanvasTexture, Mesh, MeshBasicMaterial, PlaneGeometry, SRGBColorSpace } from 'three'
import type { View3d } from '#games/world3d/view.ts'
import { EYES } from '../walk/place.ts'
import type { MazeWorld } from '../world.ts'
import { paintControls } from './cards.ts'
import { WornHands } from './hands.ts'

/**
 * The height of a person's eyes in metres. `usual` is assumed at first. Measured heights outside `least` and `most` are
 * ignored.
 */
const TALL = { usual: 1.6, least: 0.5, most: 2.3 }
/** Seconds with the headset on until the height is measured, and until the card with the controls disappears. */
const MEASURES = 1.2
const EXPLAINS = 16

/** What the buttons of the controllers do. */
export interface WornActions {
  /** Pulls the weapon's trigger (true), or lets it go. */
  hold(on: boolean): void
  next(step: 1 | -1): void
  jump(): void
  duck(): void
  board(): void
  /** Uses what is at hand: sets off mines, or pulls a switch. Returns false if there is nothing to use. */
  press(): boolean
}

type Heard = (hand: XRHandedness) => void

interface Controller {
  readonly target: ReturnType<View3d['renderer']['xr']['getController']>
  /** Null while the controller is not connected. */
  hand: XRHandedness | null
}

export class Worn {
  /** Seconds since the headset was put on; null while nobody wears it. */
  private since: number | null = null
  private scale = EYES / TALL.usual
  private isMeasured = false
  private hands: WornHands | null = null
  private card: Mesh<PlaneGeometry, MeshBasicMaterial> | null = null
  private readonly pressed = new Set<string>()
  private readonly controllers: readonly Controller[]
  private readonly stops: (() => void)[] = []

  constructor(
    private readonly view: View3d,
    private readonly world: MazeWorld,
    private readonly actions: WornActions,
  ) {
    const { xr } = view.renderer
    this.controllers = [0, 1].map((at) => ({ target: xr.getController(at), hand: null }))
    for (const controller of this.controllers) this.listen(controller)
  }

  get isOn(): boolean {
    return this.view.headset.on
  }

  /** Reads the controllers. Call this in each frame, before the player moves. */
  step(dt: number): void {
    if (!this.isOn) {
      if (this.since !== null) this.takeOff()
      return
    }
    if (this.since === null) this.putOn()
    this.since = (this.since ?? 0) + dt
    if (!this.isMeasured && this.since > MEASURES) this.measure()
    if (this.card && this.since > EXPLAINS) this.dropCard()
    this.readButtons()
    this.world.hand = this.hands?.step(this.scale) ?? null
  }

  /** Moves the headset's view to the player's place. */
  place(): void {
    const { rig } = this.view
    const { x, y, z, yaw } = this.world.player
    rig.position.set(x, y - EYES, z)
    rig.rotation.y = yaw
    rig.scale.setScalar(this.scale)
  }

  end(): void {
    this.takeOff()
    for (const stop of this.stops) stop()
  }

  private putOn(): void {
    this.since = 0
    this.isMeasured = false
    this.scale = EYES / TALL.usual
    this.hands = new WornHands(this.world)
    for (const { target, hand } of this.controllers) {
      this.view.rig.add(target)
      if (hand) this.hands.wear(target, hand)
    }
  }

  private takeOff(): void {
    const { rig } = this.view
    this.since = null
    this.world.hand = null
    this.hands?.end()
    this.hands = null
    this.dropCard()
    for (const { target } of this.controllers) target.removeFromParent()
    rig.rotation.y = 0
    rig.scale.setScalar(1)
    this.pressed.clear()
    this.actions.hold(false)
  }

  /** Measures the person's height, and shows the card with the controls. */
  private measure(): void {
    this.isMeasured = true
    const tall = this.view.camera.position.y
    if (tall > TALL.least && tall < TALL.most) this.scale = EYES / tall
    const map = new CanvasTexture(paintControls())
    map.colorSpace = SRGBColorSpace
    const paper = new MeshBasicMaterial({ map, transparent: true, depthTest: false })
    this.card = new Mesh(new PlaneGeometry(0.9, 0.52), paper)
    this.card.position.set(0, -0.08, -1.2)
    this.card.renderOrder = 999
    this.view.camera.add(this.card)
  }

  private dropCard(): void {
    this.card?.removeFromParent()
    this.card?.geometry.dispose()
    this.card?.material.map?.dispose()
    this.card?.material.dispose()
    this.card = null
  }

  private listen(controller: Controller): void {
    const { target } = controller
    const { actions } = this
    const isLeft = () => controller.hand === 'left'
    const on = (name: 'selectstart' | 'selectend' | 'squeezestart' | 'connected' | 'disconnected', task: Heard) => {
      const heard = ({ data }: { data: XRInputSource }) => task(data?.handedness ?? 'none')
      target.addEventListener(name, heard)
      this.stops.push(() => target.removeEventListener(name, heard))
    }
    on('connected', (hand) => {
      controller.hand = hand
      this.hands?.wear(target, hand)
    })
    on('disconnected', () => {
      controller.hand = null
      this.hands?.take(target)
    })
    on('selectstart', () => {
      if (isLeft()) actions.jump()
      else actions.hold(true)
    })
    on('selectend', () => isLeft() || actions.hold(false))
    on('squeezestart', () => actions.next(isLeft() ? -1 : 1))
  }

  /** Calls the actions of the buttons that were just pressed. */
  private readButtons(): void {
    const { actions } = this
    const press: Readonly<Record<string, () => void>> = {
      'right 4': () => actions.press() || actions.jump(),
      'right 5': () => actions.next(1),
      'left 4': () => actions.duck(),
      'left 5': () => actions.board(),
    }
    for (const { gamepad, handedness } of this.view.renderer.xr.getSession()?.inputSources ?? []) {
      for (const at of [4, 5]) {
        const name = `${handedness} ${at}`
        const isDown = gamepad?.buttons[at]?.pressed ?? false
        if (isDown && !this.pressed.has(name)) press[name]?.()
        if (isDown) this.pressed.add(name)
        else this.pressed.delete(name)
      }
    }
  }
}
