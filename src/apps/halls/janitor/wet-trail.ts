// The wet marks that the janitor's mop leaves on the floor. They dry within seconds.
import { CircleGeometry, Color, InstancedMesh, Matrix4, MeshBasicMaterial, MultiplyBlending } from 'three'
import { lying } from '#games/world3d/merge.ts'
import type { Track } from '#games/world3d/track.ts'

const MARKS = 26
const DRY_SECONDS = 11
const EVERY_SECONDS = 0.42

/** The colour of a dry mark. It is multiplied with the floor's colour, so white changes nothing. */
const DRY = new Color(1, 1, 1)
const WET = new Color(0.12, 0.1, 0.16)

/** How wet a mark of this age (in seconds) is, from 0 to 0.5. Marks get wet quickly and dry slowly. */
const wetness = (age: number): number => 0.5 * Math.min(1, 3 * age) * (1 - age / DRY_SECONDS) ** 2

export class WetTrail {
  readonly mesh: InstancedMesh
  private readonly ages = new Float32Array(MARKS).fill(DRY_SECONDS)
  private readonly place = new Matrix4()
  private readonly tone = new Color()
  private next = 0
  private since = 0

  constructor(track: Track) {
    const material = new MeshBasicMaterial({
      blending: MultiplyBlending,
      premultipliedAlpha: true,
      transparent: true,
      depthWrite: false,
      fog: false,
    })
    this.mesh = track(new InstancedMesh(track(lying(new CircleGeometry(0.36, 20))), track(material), MARKS))
    this.mesh.frustumCulled = false
    for (let at = 0; at < MARKS; at++) this.mesh.setColorAt(at, DRY)
  }

  /** `x` and `z` are the mop's place. No new marks appear while `rests` is true. */
  step(dt: number, rests: boolean, x: number, z: number): void {
    this.since += dt
    if (this.since > EVERY_SECONDS && !rests) {
      this.since = 0
      this.ages[this.next] = 0
      this.mesh.setMatrixAt(this.next, this.place.makeTranslation(x, 0.012 + 0.0003 * this.next, z))
      this.mesh.instanceMatrix.needsUpdate = true
      this.next = (this.next + 1) % MARKS
    }
    for (let at = 0; at < MARKS; at++) {
      const age = Math.min(DRY_SECONDS, (this.ages[at] ?? 0) + dt)
      this.ages[at] = age
      this.mesh.setColorAt(at, this.tone.lerpColors(DRY, WET, wetness(age)))
    }
    if (this.mesh.instanceColor) this.mesh.instanceColor.needsUpdate = true
  }
}
