// Adds the other people of a room to a world, and what the player can do with them: fights and the hunt for prizes.
import { Vector3 } from 'three'
import { weaponById } from '../../arms/weapons.ts'
import { createFightLayer } from '../../fights/fight-layer.ts'
import type { ControlsOptions } from '../../first-person/controls.ts'
import { type ArmsController, mountArms } from '../../first-person/mount-arms.ts'
import { createHuntLayer } from '../../hunt/hunt-layer.ts'
import { createPeopleLayer } from '../../people/people-layer.ts'
import { toggleWorldMusic } from '../../sound/world-music.ts'
import { emoteAnim, type WorldPose } from '../people.ts'
import type { WorldRoomHook } from '../use-world-room.ts'
import { MakeRoom } from './make-room.ts'
import type { Kit, Player, PlayerOptions } from './world.ts'

export interface CompanyOptions {
  /** Whether players can hide and find prizes here. */
  readonly hunts: boolean
  /**
   * How other people are drawn. `scale` is how many of the scene's units are one unit of the room. `shade` is a colour
   * that darkens pixel heroes, for dark places.
   */
  readonly people?: { readonly scale?: number; readonly shade?: number }
}

const SLOTS = [1, 2, 3, 4, 5, 6, 7, 8, 9]
const NO_HANDS = { fight: false, weapon: '' }

/** Whether a dialog is open. The player can't see a blow coming then, so their hands count as lowered. */
const isReading = (): boolean => document.querySelector('dialog:modal') !== null

const armed = (arms: ArmsController): ControlsOptions => ({
  use: () => arms.use(),
  hold: (on) => arms.hold(on),
  next: (direction) => arms.next(direction),
  keys: {
    ...Object.fromEntries(SLOTS.map((slot) => [slot, () => void arms.slot(slot)])),
    h: () => arms.toggle(),
    f: () => void arms.emote(),
  },
})

/**
 * Returns a kit that also brings the other people. `onPlayer` gets the player as soon as the world has called `walk`.
 */
export function bringCompany(
  kit: Kit,
  room: WorldRoomHook,
  { hunts, people: looks = {} }: CompanyOptions,
  onPlayer: (player: Player) => void,
): { kit: Kit; end: () => void } {
  const { root, view } = kit
  const { scene, camera, headset } = view
  const joined = () => room.worldRef.current
  const people = createPeopleLayer(scene, { el: root, ...looks })
  room.attach(people)
  const eyes = new Vector3()
  /** The fights and the hunt, if the world has them, in the order in which each frame updates them. */
  const parts: { frame(dt: number): void; dispose(): void }[] = []
  let arms: ArmsController | null = null

  const moveOn = (dt: number) => {
    people.tick(dt, camera.getWorldPosition(eyes).divideScalar(looks.scale ?? 1))
    for (const part of parts) part.frame(dt)
  }
  const fight = (player: Player, hands: ArmsController, { start, surface, respawn }: PlayerOptions) => {
    if (!surface) return null
    const place = {
      scene,
      camera,
      surface,
      me: () => player.at,
      blocked: (...ray: Parameters<typeof surface>) => surface(...ray)?.t ?? Number.POSITIVE_INFINITY,
      respawn: respawn ?? (() => player.put(start)),
    }
    const fights = createFightLayer(root, place, hands, joined, () => room.peopleRef.current, weaponById)
    room.attachFight(fights)
    parts.push(fights)
    return fights
  }

  const walk = (options: PlayerOptions): Player => {
    const hands = options.surface ? mountArms(root) : null
    arms = hands
    const own = hands ? armed(hands) : {}
    const keys = { n: toggleWorldMusic, ...own.keys, ...options.keys }
    const pilot = kit.walk({ ...own, ...options, keys })
    const newcomer = new MakeRoom(pilot.at, options.move)
    const walker: Player = {
      ...pilot,
      put(place) {
        pilot.put(place)
        newcomer.begin()
      },
    }
    const fights = hands && fight(walker, hands, options)
    if (hunts) {
      const hunt = createHuntLayer(root, { scene, me: () => walker.at }, joined)
      room.attachHunt(hunt)
      parts.push(hunt)
    }
    const { at, body } = walker
    const pose: WorldPose = { ...at, anim: body.anim }
    const player: Player = {
      ...walker,
      arms: hands,
      fights,
      step(dt, time) {
        walker.step(dt, time, fights?.down, fights?.fallen)
        newcomer.step(dt, body.pace > 0, room.lastPeople.current)
        Object.assign(pose, at, (!headset.on && !isReading() && fights?.pose()) || NO_HANDS)
        pose.anim = emoteAnim(body.anim, !headset.on && (hands?.emoting ?? false))
        joined()?.move(pose)
        joined()?.listener(at)
        hands?.view(!headset.on && !fights?.down && (options.showsHands?.() ?? true))
        hands?.frame(dt, body.pace, body.crouch)
        moveOn(dt)
      },
    }
    onPlayer(player)
    return player
  }

  const company = {
    room,
    frame(dt: number) {
      arms?.view(false)
      arms?.frame(dt, 0, false)
      moveOn(dt)
    },
  }
  return {
    kit: { ...kit, walk, company },
    end() {
      room.attach(null)
      room.attachFight(null)
      room.attachHunt(null)
      for (const part of parts) part.dispose()
      people.dispose()
      arms?.dispose()
    },
  }
}
