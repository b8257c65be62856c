// The effects of a fight: what flashes, burns and flies. Each effect is removed when its time is over.
import {
  AdditiveBlending,
  BufferGeometry,
  CanvasTexture,
  type ColorRepresentation,
  Float32BufferAttribute,
  Group,
  Line,
  LineBasicMaterial,
  type Material,
  Mesh,
  MeshBasicMaterial,
  type Object3D,
  PlaneGeometry,
  Sprite,
  SpriteMaterial,
  Vector3,
} from 'three'
import { spriteTexture } from '../pixels/sprite-texture.ts'
import { forAll } from '../world3d/track.ts'
import type { Spot } from './world.ts'

/**
 * The most effects at the same time. Strangers can add effects, too; when there are too many, the oldest are removed.
 */
const MOST_EFFECTS = 200

const RAY = forAll(new BufferGeometry().setAttribute('position', new Float32BufferAttribute([0, 0, 0, 0, 0, 1], 3)))
const DISC = forAll(new PlaneGeometry(2, 2).rotateX(-Math.PI / 2))

let soft: CanvasTexture | undefined

/** The picture of a light that fades towards its edge. */
function softTexture(): CanvasTexture {
  if (soft) return soft
  const canvas = document.createElement('canvas')
  canvas.width = canvas.height = 64
  const pen = canvas.getContext('2d')
  if (pen) {
    const shine = pen.createRadialGradient(32, 32, 0, 32, 32, 32)
    shine.addColorStop(0, 'rgb(255 255 255 / 100%)')
    shine.addColorStop(0.35, 'rgb(255 255 255 / 65%)')
    shine.addColorStop(1, 'rgb(255 255 255 / 0%)')
    pen.fillStyle = shine
    pen.fillRect(0, 0, 64, 64)
  }
  soft = forAll(new CanvasTexture(canvas))
  return soft
}

/** `part` is how much of the effect's time is over, from 0 to 1. */
type Step = (part: number, seconds: number) => void

interface Running {
  readonly object: Object3D
  readonly begun: number
  readonly lasts: number
  readonly step: Step
}

/** The settings of materials that shine. */
const GLOWING = { transparent: true, depthWrite: false, blending: AdditiveBlending } as const
/** Lights are drawn this many times as large as their radius, because they fade towards the edge. */
const SOFT_EDGE = 1.5

function light(color: ColorRepresentation, radius: number, { x, y, z }: Spot, opacity = 1): Sprite {
  const sprite = new Sprite(new SpriteMaterial({ map: softTexture(), color, opacity, ...GLOWING }))
  sprite.position.set(x, y, z)
  sprite.scale.setScalar(2 * SOFT_EDGE * radius)
  return sprite
}

/** Returns a picture of the atlas as a sprite; null until its sheet has loaded. */
function drawn(name: string, high: number, { x, y, z }: Spot): Sprite | null {
  const picture = spriteTexture(name)
  if (!picture) return null
  const sprite = new Sprite(new SpriteMaterial({ map: picture.map, transparent: true, depthWrite: false }))
  sprite.position.set(x, y, z)
  sprite.scale.set(high * picture.ratio, high, 1)
  return sprite
}

/** Shows picture number `at` of a cycle. After the last picture, the first comes again. */
function turn({ material }: Sprite, names: readonly string[], at: number): void {
  const picture = spriteTexture(names[Math.floor(at) % names.length] ?? '')
  if (picture) material.map = picture.map
}

const BOOM = Array.from({ length: 8 }, (_, at) => `boom-${at + 1}`)
const FLAMES = ['flame-1', 'flame-2', 'flame-3']

const chance = (most: number) => (2 * Math.random() - 1) * most

export class Effects {
  private readonly running: Running[] = []
  private seconds = 0

  constructor(private readonly scene: Object3D) {}

  get count(): number {
    return this.running.length
  }

  /** Call this when something that may explode or burn is on its way, so that its pictures are loaded in time. */
  expectBlast(): void {
    for (const name of [...BOOM, ...FLAMES]) spriteTexture(name)
  }

  /** Shows the object for `lasts` seconds. Its materials are freed with it, unless they are marked as shared. */
  add(object: Object3D, lasts: number, step: Step): void {
    if (this.running.length >= MOST_EFFECTS) this.end(0)
    this.running.push({ object, begun: this.seconds, lasts, step })
    this.scene.add(object)
    step(0, this.seconds)
  }

  frame(dt: number): void {
    this.seconds += dt
    for (let at = this.running.length - 1; at >= 0; at--) {
      const effect = this.running[at]
      if (!effect) continue
      const part = (this.seconds - effect.begun) / effect.lasts
      if (part >= 1) this.end(at)
      else effect.step(part, this.seconds)
    }
  }

  dispose(): void {
    while (this.running.length > 0) this.end(0)
  }

  tracer(from: Spot, to: Spot, isLaser: boolean): void {
    const beam = new LineBasicMaterial({
      color: isLaser ? '#7ab8ff' : '#ffe2a0',
      transparent: true,
      opacity: 0.9,
      blending: AdditiveBlending,
      depthWrite: false,
    })
    const ray = new Line(RAY, beam)
    ray.position.set(from.x, from.y, from.z)
    ray.lookAt(to.x, to.y, to.z)
    ray.scale.z = Math.hypot(to.x - from.x, to.y - from.y, to.z - from.z)
    this.add(ray, 0.09, (part) => {
      beam.opacity = 0.9 * (1 - part)
    })
    this.swell(light('#ffe7a8', 0.07, to), 0.12, 0.07, 0.21)
  }

  blast(place: Spot, radius: number): void {
    const at = { ...place, y: Math.max(0.4, place.y) }
    const reach = 0.3 + 0.65 * radius
    this.swell(light('#ff8a3a', 0.3, at, 0.85), 0.45, 0.3, reach)
    this.swell(light('#fff1c0', 0.2, at), 0.2, 0.2, 0.2 + 0.3 * radius)
    const cloud = drawn('boom-1', 2 * reach, at)
    if (!cloud) return
    this.add(cloud, 0.64, (part) => {
      turn(cloud, BOOM, part * BOOM.length)
      // The cloud rises, so that the ground doesn't cut it in half.
      cloud.position.y = at.y + 0.65 * reach * Math.min(1, 3 * part)
    })
  }

  flash(place: Spot): void {
    this.swell(light('#ffffff', 0.5, { ...place, y: Math.max(0.5, place.y) }), 0.35, 0.5, 6.5)
  }

  fire({ x, z }: Spot, radius: number, seconds: number): void {
    const fire = new Group()
    fire.position.set(x, 0.02, z)
    const glow = new MeshBasicMaterial({ map: softTexture(), color: '#ff6a1a', ...GLOWING })
    const ground = new Mesh(DISC, glow)
    ground.scale.setScalar(radius * 1.15)
    const flames = Array.from({ length: 9 }, (_, k) => {
      const angle = (k / 9) * 2 * Math.PI
      const away = radius * (0.25 + (0.6 * ((37 * k) % 10)) / 10)
      const flame = drawn(FLAMES[k % 3] ?? '', 1.1, { x: away * Math.cos(angle), y: 0, z: away * Math.sin(angle) })
      flame?.center.set(0.5, 0)
      return flame
    }).filter((flame) => flame !== null)
    fire.add(ground, ...flames)
    this.add(fire, seconds, (part, now) => {
      const left = Math.min(1, (1 - part) / 0.15)
      glow.opacity = (0.6 + 0.1 * Math.sin(9 * now)) * left
      flames.forEach((flame, k) => {
        turn(flame, FLAMES, 9 * now + k)
        flame.scale.y = 1.1 + 0.25 * Math.sin((1000 * now) / 70 + 1.7 * k)
        flame.material.opacity = left
      })
    })
  }

  flame(from: Spot, direction: Spot): void {
    for (let k = 0; k < 4; k++) {
      const puff = drawn('boom-2', 1, from) ?? light(k % 2 === 0 ? '#ff5012' : '#ffa02a', 0.22, from)
      const way = new Vector3(direction.x + chance(0.125), direction.y + chance(0.09), direction.z + chance(0.125))
      way.normalize().multiplyScalar(0.55 * (12 + 5 * Math.random()))
      const { x: wide, y: high } = puff.scale
      this.add(puff, 0.55, (part) => {
        const size = 0.6 + 3.2 * part
        puff.position.set(from.x + way.x * part, from.y + way.y * part, from.z + way.z * part)
        puff.scale.set(wide * size, high * size, 1)
        puff.material.opacity = 0.9 * (1 - part)
      })
    }
  }

  /** Makes a light grow from one radius to another while it fades. */
  private swell(sprite: Sprite, seconds: number, from: number, to: number): void {
    const { material } = sprite
    const { opacity } = material
    this.add(sprite, seconds, (part) => {
      sprite.scale.setScalar(2 * SOFT_EDGE * (from + (to - from) * part))
      material.opacity = opacity * (1 - part)
    })
  }

  private end(at: number): void {
    const [effect] = this.running.splice(at, 1)
    effect?.object.traverse((one) => {
      const { material } = one as { material?: Material }
      if (material && !material.userData.shared) material.dispose()
    })
    effect?.object.removeFromParent()
  }
}
