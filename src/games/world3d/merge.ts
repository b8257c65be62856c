// Merges the many pieces of a model into a few meshes: one for the plain colours, one for everything that glows, and
// one for each painted texture.
import {
  type BufferGeometry,
  Color,
  type ColorRepresentation,
  Float32BufferAttribute,
  Group,
  type Material,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  MeshLambertMaterial,
} from 'three'
import { mergeGeometries } from 'three/examples/jsm/utils/BufferGeometryUtils.js'
import type { Breathe } from '#common/clock.ts'
import type { Track } from './track.ts'

/** Returns a matrix that moves a piece to a place, and turns it around its upright axis by `turn`, in radians. */
export const placeAt = (x: number, y: number, z: number, turn = 0): Matrix4 =>
  new Matrix4().makeRotationY(turn).setPosition(x, y, z)

/** Lays a flat shape on the ground. */
export const lying = (shape: BufferGeometry): BufferGeometry => shape.rotateX(-Math.PI / 2)

export interface Plain {
  color: ColorRepresentation
  /** Whether the piece shines by itself, as a lamp or a lit door does. */
  glows?: boolean
  /**
   * How bright the piece's lowest point is, compared with its top. With a darker foot, a thing seems to stand on the
   * ground.
   */
  foot?: number
  /** The colour at the lowest point; the same as `color` if it is not given. */
  low?: ColorRepresentation
  /** A painted surface for the piece, which these colours tint. It needs `vertexColors`. */
  skin?: Material
}

const isPlain = (surface: Material | Plain): surface is Plain => 'color' in surface && !('isMaterial' in surface)

interface Part {
  piece: BufferGeometry
  surface: Material | Plain
  place: Matrix4 | undefined
}

export class Pieces {
  private readonly parts: Part[] = []

  constructor(private readonly track: Track) {}

  /** Adds a piece. Don't use the piece afterwards, because merging frees it. */
  add(piece: BufferGeometry, surface: Material | Plain, place?: Matrix4): this {
    this.parts.push({ piece, surface, place })
    return this
  }

  /** Returns the model, with one mesh for each material. */
  group(): Group {
    const merging = this.merge()
    for (;;) {
      const { done, value } = merging.next()
      if (done) return value
    }
  }

  /** Does the same as `group`, but with pauses, so that the page can react in between. */
  async groupSlowly(breathe: Breathe): Promise<Group> {
    const merging = this.merge()
    for (;;) {
      const { done, value } = merging.next()
      if (done) return value
      await breathe()
    }
  }

  private *merge(): Generator<void, Group> {
    // The emissive light stands for the light that walls reflect. Without it, stone would look like mud on the side
    // away from the sun.
    const lit = this.track(new MeshLambertMaterial({ vertexColors: true, emissive: 0x2c1f22 }))
    const glowing = this.track(new MeshBasicMaterial({ vertexColors: true }))
    const byMaterial = new Map<Material, BufferGeometry[]>()
    for (const { piece, surface, place } of this.parts) {
      const plain = isPlain(surface) ? surface : { color: 0xffffff, skin: surface }
      const material = plain.skin ?? (plain.glows ? glowing : lit)
      const geometry = piece.index ? piece.toNonIndexed() : piece.clone()
      piece.dispose()
      if (place) geometry.applyMatrix4(place)
      tint(geometry, plain)
      const same = byMaterial.get(material)
      if (same) same.push(geometry)
      else byMaterial.set(material, [geometry])
      yield
    }
    const group = new Group()
    for (const [material, parts] of byMaterial) {
      const merged = mergeGeometries(parts)
      for (const part of parts) part.dispose()
      const mesh = new Mesh(this.track(merged), material)
      mesh.matrixAutoUpdate = false
      group.add(mesh)
      yield
    }
    return group
  }
}

function tint(geometry: BufferGeometry, { color, foot = 1, low = color }: Plain): void {
  const position = geometry.getAttribute('position')
  const full = new Color(color)
  const dark = new Color(low).multiplyScalar(foot)
  const tone = new Color()
  geometry.computeBoundingBox()
  const { min, max } = geometry.boundingBox ?? { min: { y: 0 }, max: { y: 1 } }
  const tones = new Float32Array(position.count * 3)
  for (let at = 0; at < position.count; at++) {
    const up = (position.getY(at) - min.y) / (max.y - min.y || 1)
    tone.lerpColors(dark, full, up)
    tones.set([tone.r, tone.g, tone.b], at * 3)
  }
  geometry.setAttribute('color', new Float32BufferAttribute(tones, 3))
}
