// Bullet holes, with sparks and smoke, on whatever a shot meets.
import {
  DataTexture,
  Mesh,
  MeshBasicMaterial,
  NearestFilter,
  type Object3D,
  PlaneGeometry,
  Sprite,
  SpriteMaterial,
  SRGBColorSpace,
  type Texture,
  Vector3,
} from 'three'
import { spriteTexture } from '../pixels/sprite-texture.ts'
import { forAll } from '../world3d/track.ts'
import type { Spot, Surface } from './world.ts'

const HOLE_LIMIT = 200
const SCALE = 1.7 / 4.2
const SIDE = 12

let hole: DataTexture | undefined

/**
 * The pixels are computed on the first call, and every later call returns the same texture. All
 * decal materials share it, which is why `dispose` below leaves it alone.
 */
export function holeTexture(): Texture {
  if (hole) return hole
  const pixels = new Uint8Array(4 * SIDE * SIDE)
  for (let y = 0; y < SIDE; y++)
    for (let x = 0; x < SIDE; x++) {
      // The middle of 12 pixels lies at 5.5, so this is the distance from the centre, moved by
      // -0.7 to 0.7 in a fixed pattern that makes the rim ragged. The pixel x = 0, y = 5 is 5.52
      // away, but its shift of -0.7 gives 4.82, so it still gets the outer brown instead of
      // staying clear.
      const r = Math.hypot(x - 5.5, y - 5.5) + (((7 * x + 13 * y) % 5) - 2) * 0.35
      const colour = r < 2.2 ? [0, 0, 0, 255] : r < 3.6 ? [18, 13, 10, 255] : r < 5 ? [52, 38, 30, 191] : [0, 0, 0, 0]
      pixels.set(colour, 4 * (y * SIDE + x))
    }
  hole = forAll(new DataTexture(pixels, SIDE, SIDE))
  hole.magFilter = hole.minFilter = NearestFilter
  hole.colorSpace = SRGBColorSpace
  hole.needsUpdate = true
  return hole
}

interface Puff {
  readonly sprite: Sprite
  readonly delay: number
  readonly lasts: number
  /** How many units the puff of smoke rises in a second, and by what share it grows. */
  readonly rise: number
  readonly grow: number
  age: number
}

export const createHoleDecals = (scene: Object3D, scale = SCALE): HoleDecals => new HoleDecals(scene, scale)

export class HoleDecals {
  private readonly shape: PlaneGeometry
  private readonly material = new MeshBasicMaterial({
    map: holeTexture(),
    transparent: true,
    alphaTest: 0.1,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -4,
    polygonOffsetUnits: -4,
  })
  /** The oldest first. */
  private readonly holes: Mesh[] = []
  private readonly puffs: Puff[] = []

  constructor(
    private readonly scene: Object3D,
    private readonly scale: number,
  ) {
    this.shape = new PlaneGeometry(0.45 * scale, 0.45 * scale)
  }

  get count(): number {
    return this.holes.length
  }

  /**
   * `t` is the distance along `direction` at which the shot meets the surface, and `n` is the
   * surface's normal. A shot that meets nothing, with an infinite or non-positive `t`, leaves no
   * mark.
   */
  shot(from: Spot, direction: Spot, { t, n }: Surface, sparks = true): void {
    if (!(Number.isFinite(t) && t > 0)) return
    const point = new Vector3(direction.x, direction.y, direction.z).multiplyScalar(t).add(from)
    const normal = new Vector3(n.x, n.y, n.z)
    // A zero normal would give `lookAt` no direction to turn to, so the hole then faces back along
    // the shot.
    if (normal.lengthSq() < 0.000001) normal.set(-direction.x, -direction.y, -direction.z)
    normal.normalize()
    const mark = new Mesh(this.shape, this.material)
    mark.position.copy(point).addScaledVector(normal, 0.012)
    // `lookAt` turns the plane's front towards the normal. The random turn must come after it,
    // because it then spins the hole within the surface instead of tilting it.
    mark.lookAt(normal.clone().add(mark.position))
    mark.rotateZ(2 * Math.PI * Math.random())
    this.holes.push(mark)
    this.scene.add(mark)
    // The 201st hole pushes out the oldest. Only the mesh goes, since all holes share one geometry
    // and one material.
    if (this.holes.length > HOLE_LIMIT) this.holes.shift()?.removeFromParent()
    if (!sparks) return
    const { scale } = this
    // This moves `point` itself, which is fine because the hole has already copied its position.
    point.addScaledVector(normal, 0.25 * scale)
    const still = { delay: 0, lasts: 0.09, rise: 0, grow: 0 }
    this.puff(Math.random() < 0.5 ? 'spark-1' : 'spark-2', point, 0.9 * scale, still, 2)
    this.puff('smoke-1', point, 0.8 * scale, { delay: 0.05, lasts: 0.7, rise: 0.8 * scale, grow: 0.9 }, 1)
  }

  frame(dt: number): void {
    // The loop runs backwards because `blowAway` takes the current entry out of the list.
    for (let at = this.puffs.length - 1; at >= 0; at--) {
      const puff = this.puffs[at]
      if (!puff) continue
      puff.age += dt
      // This is negative during the delay, then runs from 0 to 1. For smoke it is 0 at an age of
      // 0.05 s, 0.5 at 0.4 s, and 1 at 0.75 s, when the puff is removed.
      const part = (puff.age - puff.delay) / puff.lasts
      if (part >= 1) {
        this.blowAway(at)
        continue
      }
      const { sprite, rise, grow } = puff
      sprite.visible = part >= 0
      // Opacity stays full for the first 70% and then falls evenly to 0: at 0.85 it is 0.5.
      sprite.material.opacity = part < 0.7 ? 1 : (1 - part) / 0.3
      sprite.position.y += rise * dt
      sprite.scale.multiplyScalar(1 + grow * dt)
    }
  }

  /** Removes the holes; sparks and smoke fade by themselves. */
  clear(): void {
    for (const one of this.holes.splice(0)) one.removeFromParent()
  }

  dispose(): void {
    this.clear()
    while (this.puffs.length > 0) this.blowAway(0)
    this.shape.dispose()
    this.material.dispose()
  }

  /**
   * Each puff has its own material, so that it can fade without changing the others; `blowAway`
   * has to dispose of it. If there is no picture of that name, nothing is added.
   */
  private puff(name: string, { x, y, z }: Spot, high: number, life: Omit<Puff, 'sprite' | 'age'>, order: number): void {
    const picture = spriteTexture(name)
    if (!picture) return
    const sprite = new Sprite(new SpriteMaterial({ map: picture.map, transparent: true, depthWrite: false }))
    sprite.position.set(x, y, z)
    sprite.scale.set(high * picture.ratio, high, 1)
    sprite.renderOrder = order
    sprite.visible = life.delay === 0
    this.scene.add(sprite)
    this.puffs.push({ sprite, ...life, age: 0 })
  }

  private blowAway(at: number): void {
    const [puff] = this.puffs.splice(at, 1)
    puff?.sprite.material.dispose()
    puff?.sprite.removeFromParent()
  }
}
