// A headset's controllers as the player's hands: the right one holds the weapon and points, the left one wears a panel.
import {
  BufferGeometry,
  CanvasTexture,
  Line,
  LineBasicMaterial,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  Vector3,
} from 'three'
import { weaponIconSprite } from '#games/pixels/hands.ts'
import { spriteTexture } from '#games/pixels/sprite-texture.ts'
import { belongings } from '#games/world3d/track.ts'
import { marchRay } from '../shots/rays.ts'
import type { MazeAim, MazeWorld } from '../world.ts'
import { paintGripFade, paintReticle, paintWrist, WRIST, wristOf } from './cards.ts'

const REACH = 80
/** The distance between the aiming mark and its target, in units. */
const BEFORE = 0.15
const WEAPON_TALL = 0.22

export class WornHands {
  private readonly own = belongings()
  private readonly ray: Line
  private readonly weapon: Mesh<PlaneGeometry, MeshBasicMaterial>
  private readonly reticle: Sprite
  private readonly wrist: Mesh
  private readonly pen: CanvasRenderingContext2D | null
  private readonly panel: CanvasTexture
  private right: Object3D | null = null
  private held = ''
  private told = ''
  private readonly from = new Vector3()
  private readonly way = new Vector3()

  constructor(private readonly world: MazeWorld) {
    const { track } = this.own
    const line = track(new BufferGeometry().setFromPoints([new Vector3(), new Vector3(0, 0, -1)]))
    const light = track(new LineBasicMaterial({ color: '#ff3a2a', opacity: 0.5, transparent: true }))
    this.ray = new Line(line, light)
    const alphaMap = track(new CanvasTexture(paintGripFade()))
    const skin = track(new MeshBasicMaterial({ alphaMap, alphaTest: 0.08, transparent: true, side: 2 }))
    this.weapon = new Mesh(track(new PlaneGeometry()), skin)
    // The muzzle is on the left in the weapon's picture, so turn the picture until the muzzle points forward.
    this.weapon.rotation.y = -Math.PI / 2
    this.weapon.position.z = -0.04
    this.weapon.visible = false
    const aim = track(new SpriteMaterial({ map: track(new CanvasTexture(paintReticle())), depthTest: false }))
    this.reticle = new Sprite(aim)
    this.reticle.scale.setScalar(0.45)
    this.reticle.renderOrder = 10
    const canvas = Object.assign(document.createElement('canvas'), WRIST)
    this.pen = canvas.getContext('2d')
    this.panel = track(new CanvasTexture(canvas))
    this.panel.colorSpace = SRGBColorSpace
    const paper = track(new MeshBasicMaterial({ map: this.panel, transparent: true }))
    this.wrist = new Mesh(track(new PlaneGeometry(0.12, 0.06)), paper)
    this.wrist.position.set(0, 0.05, 0.03)
    this.wrist.rotation.x = -0.7
  }

  /**
   * Adds the wrist panel or the weapon to a new controller. If the headset doesn't say which hands hold the
   * controllers, the first one counts as the right one.
   */
  wear(controller: Object3D, hand: XRHandedness): void {
    if (hand === 'left') controller.add(this.wrist)
    else if (!this.right) {
      this.right = controller
      controller.add(this.ray, this.weapon)
      this.world.scene.add(this.reticle)
    }
  }

  take(controller: Object3D): void {
    if (controller === this.right) this.dropRight()
  }

  /**
   * Returns where the right hand points; null without a right controller. `scale` is the number of maze units in a
   * metre.
   */
  step(scale: number): MazeAim | null {
    this.tell()
    const { right, from, way, world } = this
    if (!right) return null
    this.hold(world.kept.carry.current)
    right.updateWorldMatrix(true, false)
    from.setFromMatrixPosition(right.matrixWorld)
    way.set(0, 0, -1).transformDirection(right.matrixWorld)
    const hit = marchRay(world, from, way, REACH)
    const far = hit ? from.distanceTo(hit.at) : REACH
    this.ray.scale.z = far / scale
    this.reticle.position.copy(from).addScaledVector(way, Math.max(0.3, far - BEFORE))
    const { x, y, z } = from
    return { x, y, z, yaw: Math.atan2(-way.x, -way.z), pitch: Math.asin(Math.max(-1, Math.min(1, way.y))) }
  }

  end(): void {
    this.dropRight()
    this.wrist.removeFromParent()
    this.own.free()
  }

  private dropRight(): void {
    this.right = null
    this.ray.removeFromParent()
    this.weapon.removeFromParent()
    this.reticle.removeFromParent()
  }

  private hold(weapon: string): void {
    if (weapon === this.held) return
    // Try again in the next frame if the picture has not loaded yet.
    const picture = spriteTexture(weaponIconSprite(weapon))
    if (!picture) return
    this.held = weapon
    this.weapon.material.map = picture.map
    this.weapon.material.needsUpdate = true
    this.weapon.scale.set(WEAPON_TALL * picture.ratio, WEAPON_TALL, 1)
    this.weapon.visible = true
  }

  private tell(): void {
    const status = wristOf(this.world.kept)
    const told = JSON.stringify(status)
    if (told === this.told || !this.pen) return
    this.told = told
    paintWrist(this.pen, status)
    this.panel.needsUpdate = true
  }
}
