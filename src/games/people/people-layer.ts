// Shows the other people of a world room in a 3D scene. A game makes one layer, gives it to its room, and calls `tick`
// in each frame.
import { Group, InstancedMesh, MeshBasicMaterial, type Object3D, PlaneGeometry, RingGeometry } from 'three'
import type { WorldPerson } from '../rooms/people.ts'
import { frameStep } from '../world3d/step.ts'
import type { Moment, Place } from './figures.ts'
import { keepNamesApart, type NamePlace } from './names-apart.ts'
import { type FightTarget, type PersonOptions, PersonView } from './person-view.ts'
import { shadowTexture } from './pictures.ts'

const GONE_AFTER_MS = 2500
const MARK_MS = 400
const NAMES_MS = 120

interface PeopleOptions {
  /** How many of the scene's units one unit of the room takes. */
  readonly scale?: number
  /** A colour that darkens pixel heroes, for dark places. */
  readonly shade?: number
  /** An element whose data attributes say who is shown, for tests. */
  readonly el?: HTMLElement
}

export const createPeopleLayer = (scene: Object3D, options: PeopleOptions = {}): PeopleLayer =>
  new PeopleLayer(scene, options)

export class PeopleLayer {
  private readonly group = new Group()
  private readonly shadows = new Shadows()
  private readonly looks: PersonOptions
  private readonly el: HTMLElement | undefined
  /** Each frame goes through these lists. Use an index, because an iterator would be a new object. */
  private readonly views: PersonView[] = []
  private readonly shownTargets: FightTarget[] = []
  private readonly byId = new Map<string, PersonView>()
  private readonly names: NamePlace[] = []
  private readonly time = { marked: 0, named: 0 }
  private readonly moment: Moment = { dt: 0, now: 0, camera: null }

  constructor(scene: Object3D, { scale = 1, shade = 0xffffff, el }: PeopleOptions) {
    this.looks = { shade, ring: new RingGeometry(0.42, 0.55, 32).rotateX(-Math.PI / 2) }
    this.el = el
    this.group.name = 'people'
    this.group.scale.setScalar(scale)
    scene.add(this.group)
  }

  get count(): number {
    return this.views.length
  }

  /** Takes the room's newest list of people. */
  people(list: readonly WorldPerson[]): void {
    const now = performance.now()
    for (const person of list) {
      const view = this.byId.get(person.id)
      if (view?.wears(person)) view.update(person)
      else this.add(person, view)
    }
    for (const person of list) {
      const view = this.byId.get(person.id)
      if (view) view.seen = now
    }
    for (const view of [...this.views]) if (now - view.seen > GONE_AFTER_MS) this.gone(view.id)
  }

  gone(id: string): void {
    const view = this.byId.get(id)
    if (!view) return
    this.byId.delete(id)
    const at = this.views.indexOf(view)
    this.views.splice(at, 1)
    this.shownTargets.splice(at, 1)
    this.names.splice(this.names.indexOf(view.name), 1)
    view.dispose()
  }

  clear(): void {
    for (const { id } of [...this.views]) this.gone(id)
  }

  /** Shows a speech bubble. */
  say(id: string, text: string): void {
    this.byId.get(id)?.say(text, performance.now())
  }

  talking(id: string, on: boolean): void {
    this.byId.get(id)?.talking(on)
  }

  hurt(id: string, hp: number, weapon: string): void {
    this.byId.get(id)?.hurt(hp, weapon, performance.now())
  }

  /** Plays the move that goes with an effect. `kind` is the kind of effect that the room told of, such as "shot". */
  acted(id: string, kind: string): void {
    this.byId.get(id)?.act(kind, performance.now())
  }

  /**
   * Returns all people at the places where they are shown now, for the fights. The list and its records are reused for
   * each frame.
   */
  targets(): readonly FightTarget[] {
    return this.shownTargets
  }

  /** Call this once a frame. `camera` is the place of the player's camera, in the room's units. */
  tick(seconds: number, camera: Place | null = null): void {
    const { views, moment } = this
    moment.dt = frameStep(seconds)
    moment.now = performance.now()
    moment.camera = camera
    // Build only one body in each frame. Otherwise the view would freeze for a second when the room is full.
    for (let at = 0; at < views.length; at++) if (views[at]?.build()) break
    for (let at = 0; at < views.length; at++) views[at]?.tick(moment)
    if (camera && moment.now - this.time.named >= NAMES_MS) {
      this.time.named = moment.now
      keepNamesApart(this.names)
    }
    this.shadows.follow(views, this.group)
    if (this.el && moment.now - this.time.marked >= MARK_MS) this.mark(this.el, moment.now)
  }

  dispose(): void {
    this.clear()
    this.shadows.dispose()
    this.looks.ring.dispose()
    this.group.removeFromParent()
  }

  /**
   * Adds a person. If they were here before and have changed their look, the new figure takes the place of the old one.
   */
  private add(person: WorldPerson, before: PersonView | undefined): void {
    const at = before && { ...before.target, yaw: before.group.rotation.y }
    if (before) this.gone(before.id)
    const view = new PersonView(person, this.looks, at)
    this.byId.set(person.id, view)
    this.views.push(view)
    this.shownTargets.push(view.target)
    this.names.push(view.name)
    this.group.add(view.group)
  }

  private mark(el: HTMLElement, now: number): void {
    this.time.marked = now
    el.dataset.people = this.views.map(({ id, shown }) => `${id}:${shown}`).join(' ')
    el.dataset.emoting = this.views.flatMap(({ id, emoting }) => (emoting ? [id] : [])).join(' ')
  }
}

/** Draws everybody's soft shadow in one go. */
class Shadows {
  private readonly shape = new PlaneGeometry(1, 0.62).rotateX(-Math.PI / 2)
  private readonly material = new MeshBasicMaterial({
    map: shadowTexture(),
    transparent: true,
    depthWrite: false,
    polygonOffset: true,
    polygonOffsetFactor: -2,
    polygonOffsetUnits: -2,
  })
  private mesh: InstancedMesh | null = null

  follow(views: readonly PersonView[], group: Group): void {
    const mesh = this.mesh && this.mesh.instanceMatrix.count >= views.length ? this.mesh : this.enlarge(views, group)
    const { array } = mesh.instanceMatrix
    for (let at = 0; at < views.length; at++) {
      const person = views[at]?.group
      if (!person) continue
      const { position, rotation } = person
      // Write the turn and the place straight into the matrix.
      const from = 16 * at
      array[from] = array[from + 10] = Math.cos(rotation.y)
      array[from + 8] = Math.sin(rotation.y)
      array[from + 2] = -Math.sin(rotation.y)
      array[from + 5] = array[from + 15] = 1
      array[from + 12] = position.x
      array[from + 13] = position.y + 0.02
      array[from + 14] = position.z
    }
    mesh.count = views.length
    mesh.instanceMatrix.needsUpdate = true
  }

  dispose(): void {
    this.mesh?.dispose()
    this.mesh?.removeFromParent()
    this.shape.dispose()
    this.material.dispose()
  }

  private enlarge({ length }: readonly PersonView[], group: Group): InstancedMesh {
    this.mesh?.dispose()
    this.mesh?.removeFromParent()
    this.mesh = new InstancedMesh(this.shape, this.material, Math.max(16, 2 * length))
    this.mesh.frustumCulled = false
    // Draw the shadows before the people and their labels.
    this.mesh.renderOrder = -1
    group.add(this.mesh)
    return this.mesh
  }
}
