// A picture as a record: its model, and how it is seen.
import { type Build, Model } from '../solid/model.ts'
import { type Coarse, enlarged, mirrored, type Picture, trimmed } from '../solid/picture.ts'
import { draw, fitted, type View } from '../solid/render.ts'
import { PALETTE } from './palette.ts'

export interface Drawing extends Omit<View, 'at'> {
  build: Build
  /** Where the world's middle lies in the picture. With `fit`, the model fills the rectangle instead. */
  at?: readonly [number, number]
  fit?: boolean
  /** Cuts away the empty margin, but keeps the middle in the middle. */
  trim?: boolean
  /** The game shows it mirrored, so it is mirrored here as well: that way the lamp is on the left in the game. */
  flip?: boolean
  /** Drawn small and enlarged, so that its pixels are as big as those of the other weapons. */
  coarse?: Coarse
}
/** How everything that is held is seen: from 45 cm in front of the plane z = 0, looking at the world's middle. */
export const HELD = { eye: 45, near: 40 } as const

/** A model that fills its rectangle. */
export const thing = (w: number, h: number, build: Build): Drawing => ({ w, h, scale: 2, near: 60, fit: true, build })

export type Drawings = Readonly<Record<string, Drawing>>

export function drawn({ build, fit, trim, flip, coarse, at, ...view }: Drawing): Picture {
  const model = new Model()
  build(model)
  let picture = draw(model, fit || !at ? fitted(model, view, PALETTE) : { ...view, at }, PALETTE)
  if (trim) picture = trimmed(picture)
  if (flip) picture = mirrored(picture)
  return coarse ? enlarged(picture, coarse) : picture
}
