// A foe as plain data. Who he is follows from his block; the rest is his fight.
import type { FoeGrit } from '../layout/rules/foes.ts'
import type { MazeProp } from '../world.ts'

export const FOE_HEIGHT = 4.9

export type FoeWho = 'beard' | 'bald' | 'gray'
/** "idle" until he notices the player; the fallen stay "down". */
type FoeState = 'idle' | 'chase' | 'fight' | 'hit' | 'down'

/** Times are in seconds; those that count down are over at 0. */
export interface MazeFoe {
  readonly id: string
  /** The district that he belongs to, wherever he went. */
  readonly height: number
  readonly who: FoeWho
  readonly kind: 'brute' | 'soldier'
  /** He has another way to take a blow. */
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
  /** In this state. */
  t: number
  isAwake: boolean
  /** As he saw it the last time he looked. */
  seesPlayer: boolean
  /** Until he looks again. */
  looksIn: number
  /** When he strikes or shoots next, by `t`. */
  next: number
  /** He was taunted; it never passes. */
  isEnraged: boolean
  roars: number
  /** He is red from a blow. */
  hurt: number
  muzzle: number
  shots: number
  /** The barrel in his hands, until he may look for one again, and the rest of his throw. */
  carries: MazeProp | null
  liftsIn: number
  throwing: number
  /** Until his eyes shoot again, and how long they flare. */
  lasersIn: number
  flare: number
  eyesGlow: boolean
  burning: number
  blind: number
  isCharred: boolean
  /** Where he goes first, since a wall is in his way. */
  around: { readonly x: number; readonly z: number } | null
  /** Where he runs in panic, and for how long. */
  panic: { angle: number; left: number }
  /** He slides from a blow: units a second, and the rest of the time. */
  slide: { x: number; z: number; left: number }
  bledAt: number
  criedAt: number
  /** The name of his picture. */
  frame: string
  isMirrored: boolean
}

/** An enraged foe who is gray only cries. */
export const isFurious = ({ isEnraged, who }: MazeFoe): boolean => isEnraged && who !== 'gray'

/** How he looks: the family of his pictures. */
export function foeLook({ who, isEnraged, health, max }: MazeFoe): string {
  if (isEnraged) return who === 'gray' ? 'gray-cry' : `${who}-rage`
  return who === 'bald' && health < max / 2 ? 'bald-torn' : who
}

export const foeThrowLook = (foe: MazeFoe): string => foeLook(foe).replace('torn', 'mad')

export const foeHitLook = (foe: MazeFoe): string =>
  foe.who === 'gray' && foe.isOther && !foe.isEnraged ? 'gray-b' : foeLook(foe)
