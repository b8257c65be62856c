// The record that says what a person's avatar looks like. Whatever is read from outside is turned into a complete look.
import { printed } from '#common/json.ts'
import {
  BEARD_STYLES,
  BOTTOM_STYLES,
  BROW_STYLES,
  EYE_COLORS,
  EYE_SHAPES,
  GLASSES_STYLES,
  HAIR_COLORS,
  HAIR_STYLES,
  HAT_STYLES,
  MOUTH_STYLES,
  SHOE_STYLES,
  SKIN_TONES,
  TOP_STYLES,
} from './choices.ts'

/** Colours are "#" and six lower-case hexadecimal digits. The fields are stored and sent in this order. */
export interface AvatarLook {
  v: 1
  /** "f" is curvy, "m" has broad shoulders. */
  body: 'f' | 'm'
  height: 's' | 'm' | 't'
  build: 'slim' | 'avg' | 'broad'
  skin: string
  eyes: string
  eyeShape: keyof typeof EYE_SHAPES
  brows: keyof typeof BROW_STYLES
  mouth: keyof typeof MOUTH_STYLES
  /** Empty: no lip colour. */
  lips: string
  blush: boolean
  freckles: boolean
  hair: keyof typeof HAIR_STYLES
  hairColor: string
  beard: keyof typeof BEARD_STYLES
  glasses: keyof typeof GLASSES_STYLES
  hat: keyof typeof HAT_STYLES
  hatColor: string
  top: keyof typeof TOP_STYLES
  topColor: string
  bottom: keyof typeof BOTTOM_STYLES
  bottomColor: string
  shoes: keyof typeof SHOE_STYLES
  shoeColor: string
  /** "photo" shows a photograph on the face, in place of drawn features. */
  face: 'drawn' | 'photo'
  faceV: number
}

/** A look as it is saved and sent, which is always without a photograph. */
export type CleanAvatarLook = Omit<AvatarLook, 'faceV' | 'face'> & { face: 'drawn' }

const HEIGHTS = { s: '', m: '', t: '' } as const
const BUILDS = { slim: '', avg: '', broad: '' } as const

const isRecord = (value: unknown): value is Readonly<Record<string, unknown>> =>
  typeof value === 'object' && value !== null

export function normalizeAvatarLook(input: unknown): AvatarLook {
  const given = isRecord(input) ? input : {}
  const colour = (field: string, otherwise: string) => {
    const text = printed(given[field] || '')
    return /^#[0-9a-f]{6}$/.test(text) ? text : otherwise
  }
  const one = <Choice extends string>(field: string, choices: Record<Choice, string>, otherwise: Choice): Choice => {
    const value = given[field]
    return typeof value === 'string' && Object.hasOwn(choices, value) ? (value as Choice) : otherwise
  }
  return {
    v: 1,
    body: given.body === 'f' ? 'f' : 'm',
    height: one('height', HEIGHTS, 'm'),
    build: one('build', BUILDS, 'avg'),
    skin: colour('skin', SKIN_TONES[2]),
    eyes: colour('eyes', EYE_COLORS[0]),
    eyeShape: one('eyeShape', EYE_SHAPES, 'round'),
    brows: one('brows', BROW_STYLES, 'natural'),
    mouth: one('mouth', MOUTH_STYLES, 'smile'),
    lips: colour('lips', ''),
    blush: Boolean(given.blush),
    freckles: Boolean(given.freckles),
    hair: one('hair', HAIR_STYLES, 'short'),
    hairColor: colour('hairColor', HAIR_COLORS[2]),
    beard: one('beard', BEARD_STYLES, 'none'),
    glasses: one('glasses', GLASSES_STYLES, 'none'),
    hat: one('hat', HAT_STYLES, 'none'),
    hatColor: colour('hatColor', '#c8202a'),
    top: one('top', TOP_STYLES, 'tee'),
    topColor: colour('topColor', '#2a6ad0'),
    bottom: one('bottom', BOTTOM_STYLES, 'jeans'),
    bottomColor: colour('bottomColor', '#1d2f5e'),
    shoes: one('shoes', SHOE_STYLES, 'sneakers'),
    shoeColor: colour('shoeColor', '#f4f2ee'),
    face: given.face === 'photo' ? 'photo' : 'drawn',
    faceV: wholeFrom0(given.faceV),
  }
}

function wholeFrom0(value: unknown): number {
  const number = typeof value === 'number' || typeof value === 'string' ? Math.trunc(Number(value)) : 0
  return Number.isFinite(number) ? Math.max(0, number) : 0
}

/** Returns the look to save, send and show, or null if the input is not an object. */
export function cleanAvatarLook(input: unknown): CleanAvatarLook | null {
  if (!isRecord(input)) return null
  const { faceV: _, ...look } = normalizeAvatarLook(input)
  return { ...look, face: 'drawn' }
}
