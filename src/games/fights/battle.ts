// What all parts of a fight share: the place, the people who can be hit, the effects and sounds, and the messages to
// the room.
import { Raycaster, Vector2, Vector3 } from 'three'
import type { PeopleLayer } from '../people/people-layer.ts'
import type { FightTarget } from '../people/person-view.ts'
import type { FightHit } from '../rooms/world-room.ts'
import { playSound } from '../sound/effects.ts'
import type { SoundName } from '../sound/sound-files.ts'
import { heardFrom } from './aim.ts'
import { Effects } from './effects.ts'
import { createHoleDecals, type HoleDecals } from './holes.ts'
import { Outbox } from './outbox.ts'
import { FightOverlay } from './screen/overlay.ts'
import type { FightWorld, Spot } from './world.ts'

/** A blast or a fire by one of the player's weapons. */
export type Boom =
  | { readonly k: 'boom'; w: string; x: number; y: number; z: number; r: number }
  | { readonly k: 'fire'; w: string; x: number; y: number; z: number; r: number; s: number }

const AIM_MS = 700

export class Battle {
  readonly effects: Effects
  readonly holes: HoleDecals
  readonly outbox = new Outbox()
  readonly overlay: FightOverlay
  readonly onBoom = new Set<(boom: Boom) => void>()
  /** The battle's own clock, in seconds. It stops while no frames are drawn. */
  time = 0
  /** The player's id in the room; null while they are in no room. */
  id: string | null = null
  /** Whether the player can fight now: the room lets them, their hands are up, and they are not knocked out. */
  on = false
  private readonly foes: FightTarget[] = []
  private aimedAt: Vector2 | null = null
  private aimedUntil = 0

  constructor(
    host: HTMLElement,
    readonly world: FightWorld,
    readonly people: () => PeopleLayer | null,
  ) {
    this.effects = new Effects(world.scene)
    this.holes = createHoleDecals(world.scene)
    this.overlay = new FightOverlay(host)
  }

  /** Finds one of the other players; undefined for the player, and for anybody who isn't here. */
  other(id: string | null): FightTarget | undefined {
    return id === null || id === this.id
      ? undefined
      : this.people()
          ?.targets()
          .find((one) => one.id === id)
  }

  /** Everybody who can be hit now. Each call fills and returns the same list. */
  fighters(): readonly FightTarget[] {
    const { foes } = this
    foes.length = 0
    const all = this.people()?.targets()
    if (!all) return foes
    for (let at = 0; at < all.length; at++) {
      const one = all[at]
      if (one?.fight && !one.down && one.id !== this.id) foes.push(one)
    }
    return foes
  }

  /** Tells the room of a hit, and shows it at once. */
  strike(target: FightTarget, hit: Omit<FightHit, 'to'>, markMs: number): void {
    this.outbox.hit({ to: target.id, ...hit })
    this.people()?.hurt(target.id, target.hp, hit.w)
    this.overlay.markHit(markMs)
  }

  soundAt(name: SoundName, place: { x: number; z: number }, volume = 1, range = 70): void {
    const heard = heardFrom(this.world.me(), place, volume, range)
    if (heard) playSound(name, heard)
  }

  /**
   * Aims at a point of the view (-1 to 1 each way), or at its middle if the point is null. This aim lasts for a moment.
   * With `hold`, it lasts until the next call.
   */
  aim(point: { x: number; y: number } | null, hold: boolean): void {
    this.aimedAt = point && new Vector2(point.x, point.y)
    this.aimedUntil = hold ? Number.POSITIVE_INFINITY : this.time + AIM_MS / 1000
  }

  /** Where the player's eyes are and which way they aim, and where the muzzle of a weapon is. */
  sight(): { from: Vector3; dir: Vector3; muzzle: Vector3 } {
    const { camera } = this.world
    camera.updateMatrixWorld()
    const from = new Vector3().setFromMatrixPosition(camera.matrixWorld)
    const muzzle = new Vector3(0.18, -0.16, -0.5).applyMatrix4(camera.matrixWorld)
    const dir = new Vector3()
    if (this.aimedAt && this.time < this.aimedUntil) {
      const ray = new Raycaster()
      ray.setFromCamera(this.aimedAt, camera)
      dir.copy(ray.ray.direction)
    } else camera.getWorldDirection(dir)
    return { from, dir, muzzle }
  }

  tellBoom(boom: Boom): void {
    for (const listener of this.onBoom) {
      try {
        listener(boom)
      } catch (error) {
        // An error in one listener must not keep the others from hearing of the blast.
        console.error(error)
      }
    }
  }

  dispose(): void {
    this.onBoom.clear()
    this.effects.dispose()
    this.holes.dispose()
    this.overlay.dispose()
  }
}

/** A point as it is sent to the room. */
export const pointOf = ({ x, y, z }: Spot): readonly [number, number, number] => [x, y, z]
