// The data of a foe. Appearance and strength follow from the foe's block, the rest changes during a fight.
import type { FoeGrit } from '../layout/rules/foes.ts'
import type { MazeProp } from '../world.ts'

export const FOE_HEIGHT = 4.9

export type FoeWho = 'beard' | 'bald' | 'gray'
/** "idle" while the foe sleeps, "down" after death. */
type FoeState = 'idle' | 'chase' | 'fight' | 'hit' | 'down'

/** A foe. Times are in seconds; a countdown is over at 0 or below. */
export interface MazeFoe {
  readonly id: string
  /** The district that the foe comes from. */
  readonly height: number
  readonly who: FoeWho
  readonly kind: 'brute' | 'soldier'
  /** Whether to show the second set of pictures when this foe is hit. Only gray foes who are not enraged have one. */
  readonly isOther: boolean
  readonly max: number
  readonly grit: FoeGrit
  /** Where the foe waits for the player. */
  readonly home: { readonly x: number; readonly z: number; readonly floor: number }
  x: number
  z: number
  floor: number
  health: number
  state: FoeState
  /** How many seconds ago the foe entered this state, or was last hit. */
  t: number
  isAwake: boolean
  /** Whether the foe saw the player at the last check. */
  seesPlayer: boolean
  /** How many seconds until the foe looks for the player again. */
  looksIn: number
  /** The value of `t` at which the foe strikes or shoots next. */
  next: number
  /** Whether the player has taunted this foe. A taunted foe stays enraged, even after the player's death. */
  isEnraged: boolean
  roars: number
  /** How many seconds the foe stays red after a hit. */
  hurt: number
  muzzle: number
  shots: number
  /**
   * The barrel that the foe carries, the seconds until the foe may look for one, and the progress of a throw (from 1 to
   * 0).
   */
  carries: MazeProp | null
  liftsIn: number
  throwing: number
  /** How many seconds until the foe's eyes can shoot again, and how long they still flare. */
  lasersIn: number
  flare: number
  eyesGlow: boolean
  burning: number
  blind: number
  isCharred: boolean
  /** A place to go to first, to get around a wall. */
  around: { readonly x: number; readonly z: number } | null
  /** The direction in which the foe runs in panic, and for how many seconds. */
  panic: { angle: number; left: number }
  /** How the foe slides after a hit: the average speed in units per second, and the seconds that are left. */
  slide: { x: number; z: number; left: number }
  bledAt: number
  criedAt: number
  /** The name of the picture that shows the foe now. */
  frame: string
  isMirrored: boolean
}

/** Whether rage makes this foe stronger. Gray foes only cry. */
export const isFurious = ({ isEnraged, who }: MazeFoe): boolean => isEnraged && who !== 'gray'

/** Returns which set of pictures shows the foe in the current condition. */
export function foeLook({ who, isEnraged, health, max }: MazeFoe): string {
  if (isEnraged) return who === 'gray' ? 'gray-cry' : `${who}-rage`
  return who === 'bald' && health < max / 2 ? 'bald-torn' : who
}

export const foeThrowLook = (foe: MazeFoe): string => foeLook(foe).replace('torn', 'mad')

export const foeHitLook = (foe: MazeFoe): string =>
  foe.who === 'gray' && foe.isOther && !foe.isEnraged ? 'gray-b' : foeLook(foe)
