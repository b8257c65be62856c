// Hangs works in the frames near the player, and takes them down when the player is far away.
import { Group, type Mesh, type MeshBasicMaterial, type Object3D } from 'three'
import type { HallsItem } from '../exhibits/exhibit.ts'
import type { ExhibitRing } from '../exhibits/ring.ts'
import type { HangingSpot } from './chunk.ts'
import { pictureMesh } from './frame.ts'
import type { ExhibitPictures, ExhibitTexture } from './pictures.ts'

const HANGS_WITHIN = 15
const COMES_DOWN_BEYOND = 21
/** How many of the nearest frames to fill. */
const FRAMES_MAX = 56
const EVERY_MS = 250

export interface HungPicture extends ExhibitTexture {
  exhibit: HallsItem
}

interface Hung {
  exhibit: HallsItem
  spot: HangingSpot
  /** The picture on the wall; null while it loads, and if it can't be loaded. */
  shown: { mesh: Mesh; texture: ExhibitTexture } | null
}

export class Hanging {
  readonly group = new Group()
  private readonly hung = new Map<string, Hung>()
  private ring: ExhibitRing<HallsItem> | null = null
  private reported: ReadonlySet<string> = new Set()
  private last = Number.NEGATIVE_INFINITY

  constructor(private readonly pictures: ExhibitPictures) {}

  /** Sets the works to hang in the frames. `reported` has the ids of works that the next `step` takes down. */
  show(ring: ExhibitRing<HallsItem> | null, reported: ReadonlySet<string>): void {
    this.ring = ring
    this.reported = reported
    this.last = Number.NEGATIVE_INFINITY
  }

  /**
   * Call this each time the scene is drawn, with the time in milliseconds. Pictures are hung and taken down four times
   * a second.
   */
  step(spots: () => Iterable<HangingSpot>, x: number, z: number, now: number): void {
    if (!this.ring || now - this.last < EVERY_MS) return
    this.last = now
    const away = ({ point }: HangingSpot) => Math.hypot(point.x - x, point.z - z)
    for (const [key, { exhibit, spot }] of this.hung)
      if (this.reported.has(exhibit.id) || away(spot) > COMES_DOWN_BEYOND) this.takeDown(key)
    const near: { spot: HangingSpot; far: number }[] = []
    for (const spot of spots()) {
      const far = away(spot)
      if (far < HANGS_WITHIN) near.push({ spot, far })
    }
    near.sort((a, b) => a.far - b.far)
    for (const { spot } of near.slice(0, FRAMES_MAX)) if (!this.hung.has(spot.key)) this.hang(spot)
    const hanging = new Set(Array.from(this.hung.values(), ({ exhibit }) => exhibit.id))
    this.pictures.trim((id) => hanging.has(id))
  }

  /** Returns the work that an object shows; null if the object is not a picture that hangs in a frame. */
  pictureOf(object: Object3D): HungPicture | null {
    const { exhibit, shown } = this.hung.get(object.name) ?? {}
    return exhibit && shown?.mesh === object ? { exhibit, ...shown.texture } : null
  }

  dispose(): void {
    for (const key of [...this.hung.keys()]) this.takeDown(key)
    this.ring = null
  }

  private hang(spot: HangingSpot): void {
    const exhibit = this.ring?.at(spot.frame.key)
    if (!exhibit) return
    const entry: Hung = { exhibit, spot, shown: null }
    this.hung.set(spot.key, entry)
    void this.pictures.textureOf(exhibit).then((texture) => {
      // The picture could not be loaded, or the frame was emptied in the meantime.
      if (!texture || this.hung.get(spot.key) !== entry) return
      const mesh = pictureMesh(spot.point, texture.map, texture.aspect)
      if (!mesh) return
      mesh.name = spot.key
      entry.shown = { mesh, texture }
      this.group.add(mesh)
    })
  }

  private takeDown(key: string): void {
    const mesh = this.hung.get(key)?.shown?.mesh
    this.hung.delete(key)
    if (!mesh) return
    this.group.remove(mesh)
    mesh.geometry.dispose()
    // Don't free the texture: the same picture may hang again soon.
    ;(mesh.material as MeshBasicMaterial).dispose()
  }
}
