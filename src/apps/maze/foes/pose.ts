// Chooses the pose of a foe's 3D figure. It follows from the picture that would be shown without 3D figures.
import type { PoseState } from '#games/avatars/pose/mover.ts'
import { parseFoeFrame } from './frames.ts'

/**
 * What a figure does in one frame. `act` and `isHurt` mark moments, while the other fields hold
 * for as long as the picture does.
 */
interface FoePose extends PoseState {
  readonly anim: string
  readonly mood: '' | 'hurt' | 'ko'
  readonly facesPlayer: boolean
  /** The action that begins in this frame. */
  readonly act?: 'swing' | 'shot'
  readonly isHurt?: boolean
}

/** The action and the number in a picture's name: "walk" and 1 for "e-beard-walk-1". */
export interface ShownFrame {
  readonly kind: string
  readonly i: number
}

/**
 * Compares the picture with the one `before`, so that a picture held for many frames starts its
 * action once. The result carries `kind` and `i`, and can therefore serve as the next `before`. A
 * name that can't be parsed counts as the first walking picture.
 */
export function foePose(
  frame: string,
  before: ShownFrame,
  isMoving: boolean,
  isSoldier: boolean,
): FoePose & ShownFrame {
  const { kind, i, mood: looks } = parseFoeFrame(frame) ?? { kind: 'walk', i: 1, mood: '' }
  const isNew = kind !== before.kind || i !== before.i
  const runs = looks === 'rage' || kind === 'torch'
  const plain: FoePose & ShownFrame = {
    kind,
    i,
    anim: isMoving ? (runs ? 'run' : 'walk') : 'stand',
    mood: '',
    facesPlayer: !isMoving,
    ...(isSoldier && { weapon: 'rifle' }),
  }
  // Takes away the rifle that `plain` gives a soldier.
  const empty = { ...plain, weapon: '' }
  switch (kind) {
    case 'fight': {
      // Coming from another action doesn't count as a strike, so a foe who roars, holding picture
      // 1, doesn't swing.
      const strikes = isNew && before.kind === 'fight' && (i === 1 || i === 3)
      return { ...empty, fight: true, facesPlayer: true, ...(strikes && { act: 'swing' }) }
    }
    case 'aim':
    case 'fire': {
      const shoots = isNew && kind === 'fire'
      return { ...plain, fight: true, weapon: 'rifle', facesPlayer: true, ...(shoots && { act: 'shot' }) }
    }
    case 'throw': {
      const lifts = i <= 3
      // Picture 4 begins at progress 0.55, just when the barrel leaves his hands.
      const throws = isNew && i === 4
      return {
        ...empty,
        ...(lifts ? { anim: 'lift' } : { fight: true }),
        facesPlayer: true,
        ...(throws && { act: 'swing' }),
      }
    }
    case 'hit':
      // Living foes show pictures 2 to 4 after a hit; from 5 on, the foe is dead.
      if (i >= 5) return { ...plain, anim: 'down', mood: 'ko', facesPlayer: false }
      return { ...plain, mood: 'hurt', facesPlayer: false, isHurt: isNew && i <= 2 }
    case 'burn':
      return { ...plain, anim: 'down', mood: 'ko', isHurt: isNew }
    case 'torch':
      // Flinches at every third picture: 1, 4, 7 and so on.
      return { ...plain, anim: 'run', mood: 'hurt', facesPlayer: false, isHurt: isNew && i % 3 === 1 }
    case 'blind':
      return { ...plain, anim: 'crouch', mood: 'hurt', facesPlayer: false }
    default:
      return { ...plain, mood: looks === 'rage' || looks === 'cry' ? 'hurt' : '' }
  }
}
