// The sun over the streets. Its shadows are only drawn around the walker, and drawn again when the walker has moved on.
import { DirectionalLight, PCFShadowMap } from 'three'
import type { View3d } from '#games/world3d/view.ts'

/** The direction of the sun, and how far away the light is. */
const [UP_X, UP_Y, UP_Z] = [-260, 320, 180] as const
/** Shadows reach this many units to each side, and are drawn again after a walk of STRIDE units. */
const REACH = 130
const STRIDE = 30
const SHARP = { touch: 1024, mouse: 2048 } as const

export class Sun {
  private readonly light = new DirectionalLight(0xfff1d6, 2.1)
  private x = Number.POSITIVE_INFINITY
  private z = 0

  constructor({ renderer, scene, touch }: Pick<View3d, 'renderer' | 'scene' | 'touch'>) {
    renderer.shadowMap.enabled = true
    renderer.shadowMap.type = PCFShadowMap
    const { light } = this
    const { shadow } = light
    shadow.mapSize.setScalar(touch ? SHARP.touch : SHARP.mouse)
    shadow.autoUpdate = false
    shadow.normalBias = 0.12
    shadow.bias = -0.0004
    Object.assign(shadow.camera, { left: -REACH, right: REACH, top: REACH, bottom: -REACH, near: 50, far: 900 })
    light.castShadow = true
    scene.add(light, light.target)
  }

  follow(x: number, z: number): void {
    if (Math.abs(x - this.x) < STRIDE && Math.abs(z - this.z) < STRIDE) return
    this.x = x
    this.z = z
    this.light.position.set(x + UP_X, UP_Y, z + UP_Z)
    this.light.target.position.set(x, 0, z)
    this.light.shadow.needsUpdate = true
  }
}
