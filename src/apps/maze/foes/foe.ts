// A foe as plain data. Who he is follows from his block; the rest changes as he fights.
import type { FoeGrit } from '../layout/rules/foes.ts'
import type { MazeProp } from '../world.ts'

export const FOE_HEIGHT = 4.9

export type FoeWho = 'beard' | 'bald' | 'gray'
/** "idle" until he notices the player; the fallen stay "down". */
type FoeState = 'idle' | 'chase' | 'fight' | 'hit' | 'down'

/** Times are in seconds; those that count down are over at 0. */
export interface MazeFoe {
  readonly id: string
  /** The district that he belongs to, wherever he is now. */
  readonly height: number
  readonly who: FoeWho
  readonly kind: 'brute' | 'soldier'
  /** Whether he shows the second set of pictures when he is hit; only gray foes have one. */
  readonly isOther: boolean
  readonly max: number
  readonly grit: FoeGrit
  /** Where he waits. */
  readonly home: { readonly x: number; readonly z: number; readonly floor: number }
  x: number
  z: number
  floor: number
  health: number
  state: FoeState
  /** Seconds in this state. */
  t: number
  isAwake: boolean
  /** Whether he saw the player the last time he looked. */
  seesPlayer: boolean
  /** Seconds until he looks again. */
  looksIn: number
  /** The value of `t` at which he strikes or shoots next. */
  next: number
  /** Whether the player has taunted him. He then stays enraged, even after the player's death. */
  isEnraged: boolean
  roars: number
  /** How much longer he is red from a blow. */
  hurt: number
  muzzle: number
  shots: number
  /** The barrel in his hands, the seconds until he may look for one, and what is left of his throw (1 to 0). */
  carries: MazeProp | null
  liftsIn: number
  throwing: number
  /** Seconds until his eyes can shoot again, and how much longer they flare. */
  lasersIn: number
  flare: number
  eyesGlow: boolean
  burning: number
  blind: number
  isCharred: boolean
  /** Where he goes first, because a wall is in his way. */
  around: { readonly x: number; readonly z: number } | null
  /** In which direction he runs in panic, and for how much longer. */
  panic: { angle: number; left: number }
  /** How he slides after a blow: units a second, and the time that is left. */
  slide: { x: number; z: number; left: number }
  bledAt: number
  criedAt: number
  /** The name of his picture. */
  frame: string
  isMirrored: boolean
}

/** Whether rage makes him fight harder. Gray foes only cry. */
export const isFurious = ({ isEnraged, who }: MazeFoe): boolean => isEnraged && who !== 'gray'

/** The family of pictures that shows how he looks now. */
export function foeLook({ who, isEnraged, health, max }: MazeFoe): string {
  if (isEnraged) return who === 'gray' ? 'gray-cry' : `${who}-rage`
  return who === 'bald' && health < max / 2 ? 'bald-torn' : who
}

export const foeThrowLook = (foe: MazeFoe): string => foeLook(foe).replace('torn', 'mad')

export const foeHitLook = (foe: MazeFoe): string =>
  foe.who === 'gray' && foe.isOther && !foe.isEnraged ? 'gray-b' : foeLook(foe)
