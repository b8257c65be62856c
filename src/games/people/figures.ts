// Draws a person in a 3D scene: as their own avatar or, if they have none, as a pixel hero in colours that belong to
// them.
import type { Object3D } from 'three'
import { buildAvatar } from '../avatars/avatar.ts'
import type { AvatarLook } from '../looks/avatar-look.ts'
import {
  type HeroShown,
  heroAct,
  heroFacing,
  heroFrameFor,
  heroHurt,
  newHeroFrameState,
} from '../pixels/heroes/frames.ts'
import { heroLookFor } from '../pixels/heroes/looks.ts'
import { createHeroSprite } from '../pixels/heroes/sprite.ts'

export interface Place {
  readonly x: number
  readonly y: number
  readonly z: number
}

/** What a person does now. The same record is reused for every frame. */
export interface Doing {
  anim: string
  emoting: boolean
  fight: boolean
  weapon: string
  x: number
  z: number
  yaw: number
}

/**
 * The time of one frame, and the camera. All people share this record, because a plain number that is passed between
 * functions may become a new object.
 */
export interface Moment {
  /** `dt` is the number of seconds since the last frame. `now` is in ms on the page's steady clock. */
  dt: number
  now: number
  /** Where the player's camera is, in the room's units. */
  camera: Place | null
}

export interface PersonFigure {
  readonly object: Object3D
  /** The name of the picture or the move that is shown, such as "run-1" or "avatar:run". */
  readonly shown: string
  pose(doing: Doing, moment: Moment): void
  hurt(now: number, weapon: string): void
  /** `kind` is the kind of effect that the room told of, such as "shot". */
  act(now: number, kind: string): void
  dispose(): void
}

/**
 * How the body moves for each kind of effect. Effects that are missing here, such as an exploding mine, don't move the
 * body.
 */
const MOVES: Readonly<Record<string, string>> = {
  swing: 'swing',
  shot: 'shot',
  flame: 'flame',
  throw: 'throw',
  mine: 'throw',
}

export function avatarFigure(look: AvatarLook): PersonFigure {
  const avatar = buildAvatar(look)
  avatar.group.rotation.y = Math.PI
  const state = { anim: 'stand', fight: false, weapon: '' }
  // Put together the name of a gesture only when it changes, because no new texts should be made for each frame.
  let anim = 'stand'
  let emoting = false
  return {
    object: avatar.group,
    get shown() {
      return `avatar:${state.anim}`
    },
    pose(doing, moment) {
      if (doing.anim !== anim || doing.emoting !== emoting) {
        anim = doing.anim
        emoting = doing.emoting
        state.anim = emoting ? `emote${anim === 'stand' ? '' : anim}` : anim
      }
      state.fight = doing.fight
      state.weapon = doing.weapon
      avatar.pose(state, moment.now)
    },
    hurt: (now) => avatar.hurt(now),
    act(now, kind) {
      const move = MOVES[kind]
      if (move) avatar.act(now, move)
    },
    dispose: () => avatar.dispose(),
  }
}

const HURT_COLOUR = 0xff5a5a
const HURT_MS = 160

/** `phase` is different for each person, so that a crowd doesn't walk in step. */
export function heroFigure(id: string, shade: number, phase: number): PersonFigure {
  const hero = createHeroSprite(heroLookFor(id))
  hero.sprite.name = 'hero'
  hero.tint(shade)
  const state = newHeroFrameState(phase)
  const shown: HeroShown = { frame: '', mirror: false, stretch: 1 }
  const time = { hurtUntil: 0 }
  let isRed = false
  return {
    object: hero.sprite,
    get shown() {
      return shown.frame
    },
    pose(doing, { now, camera }) {
      if (camera) state.dir = heroFacing(doing.yaw, doing.x, doing.z, camera.x, camera.z, state.dir)
      heroFrameFor(state, doing, now, shown)
      hero.show(shown.frame, shown.mirror, shown.stretch)
      const hurts = now < time.hurtUntil
      if (hurts !== isRed) hero.tint(hurts ? HURT_COLOUR : shade)
      isRed = hurts
    },
    hurt(now, weapon) {
      heroHurt(state, now, weapon)
      time.hurtUntil = now + HURT_MS
    },
    act: (now, kind) => void heroAct(state, now, kind),
    dispose: () => hero.dispose(),
  }
}
