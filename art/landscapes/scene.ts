// What the record of a place may hold, and the pen that draws what stands on it.
import type { Vec } from '../solid/place.ts'
import { mix } from './noise.ts'

/** Red, green and blue of light, each from 0 up. */
export type Light = [number, number, number]
export const CHANNELS = [0, 1, 2] as const

/**
 * The light of an hour: where the sun stands (degrees from straight ahead, and up), and the colours of the sky, of lit
 * sides and of shaded ones.
 */
export interface Hour {
  sun: readonly [number, number]
  /** From the top down to the horizon. */
  sky: readonly [string, string, string]
  glow: string
  glowing?: number
  light: string
  bright: number
  shade: string
  soft: number
  /** The shaded side of clouds, and how bright the sun's own disc is. */
  cloud?: string
  disc?: number
}

/** The colour of the ground at a place; `up` says how flat it lies, `side` how far it leans to the right. */
export type Ground = (x: number, y: number, z: number, up: number, side: number) => Light
/** How much of something is at a place, 0 to 1. */
export type Share = (x: number, z: number, y: number, pen: Pen) => number
/** Sets out plants, animals, people. */
type Cover = (pen: Pen) => void

export interface Scene {
  hour: Hour
  /** The height at a place, in metres. */
  land: (x: number, z: number) => number
  ground: Ground
  /**
   * The eye's height over the ground, where the horizon lies (part of the picture's height), and how narrow the view
   * is.
   */
  eye?: number
  horizon?: number
  lens?: number
  water?: { level: number; deep?: string; shallow?: string; clear?: number; wave?: number }
  clouds?: { base: number; thick: number; size: number; cover: number; seed?: number; sun?: number }
  haze?: { far?: number; top?: number; colour?: string }
  /** A sea of cloud that fills the valleys. */
  mist?: { top: number; billow?: number; size?: number; thick?: number }
  covers?: readonly Cover[]
  /** How rough steep ground is, how dark the clouds' shadows are, and how strong the beams of light. */
  rough?: number
  patches?: number
  rays?: number
  /** `heaven` adds lights behind the clouds, `rain` in front of them, to the colour seen in one direction. */
  heaven?: (c: Light, dx: number, dy: number, dz: number, px: number, py: number) => void
  rain?: (c: Light, dx: number, dy: number, dz: number, sun: Vec) => void
  expose?: number
  brush?: number
  contrast?: number
  rich?: number
}

export interface Pen {
  rnd: () => number
  /**
   * One brush stroke in space, from a to b. With a `normal` it is a flat leaf facing that way, without it a round
   * stick.
   */
  stroke: (
    ax: number,
    ay: number,
    az: number,
    bx: number,
    by: number,
    bz: number,
    ra: number,
    rb: number,
    colour: Readonly<Light>,
    normal: Vec | null,
    look?: number,
    openA?: number,
    openB?: number,
    casts?: boolean,
  ) => void
  water: number
  eye: number
  SOLID: number
  LEAF: number
  BARK: number
  height: (x: number, z: number) => number
  /** Half the width of the view at depth z, with a margin. */
  reach: (z: number, margin?: number) => number
  /** How many fine pixels one metre takes at depth z. */
  scale: (z: number) => number
}

/** The light of a colour. */
export function lightOf(hex: string): Light {
  const v = Number.parseInt(hex.slice(1), 16)
  const linear = (byte: number) => (byte / 255) ** 2.2
  return [linear(v >> 16), linear((v >> 8) & 255), linear(v & 255)]
}

export const times = ([r, g, b]: Readonly<Light>, k: number): Light => [r * k, g * k, b * k]
/** From a (0) to b (1). */
export const blend = (a: Readonly<Light>, b: Readonly<Light>, t: number): Light => [
  mix(a[0], b[0], t),
  mix(a[1], b[1], t),
  mix(a[2], b[2], t),
]
