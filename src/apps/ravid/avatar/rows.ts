// The choices in the avatar maker, tab by tab.
import type { AvatarLook } from '#games/looks/avatar-look.ts'
import {
  BEARD_STYLES,
  BOTTOM_STYLES,
  BROW_STYLES,
  CLOTH_COLORS,
  EYE_COLORS,
  EYE_SHAPES,
  GLASSES_STYLES,
  HAIR_COLORS,
  HAIR_STYLES,
  HAT_STYLES,
  LIP_COLORS,
  MOUTH_STYLES,
  SHOE_STYLES,
  SKIN_TONES,
  TOP_STYLES,
} from '#games/looks/choices.ts'

/**
 * Each row has exactly one of three shapes. They carry no tag: `Row` looks for `choices`, `colors`
 * or `flag` with `in`, so a new shape needs its own property name and its own branch there.
 */
export type LookRow = { readonly label: string; readonly field: keyof AvatarLook } & (
  | {
      /** The name of each choice, by its code. */
      readonly choices: Readonly<Record<string, string>>
      /** Whether each choice is shown as a picture. */
      readonly pictured?: true
    }
  | { readonly colors: readonly string[] }
  | { readonly flag: true }
)

/**
 * The keys are tabs of the maker, and a tab without an entry simply shows no rows. Mind two fields
 * in `body`: the row labelled "Build" changes `body`, while "Frame" changes `build`. The keys of
 * `choices` are the codes that go into the look; the values are only what players read.
 */
export const LOOK_ROWS: Readonly<Record<string, readonly LookRow[]>> = {
  body: [
    { label: 'Build', field: 'body', choices: { m: 'Broad shoulders', f: 'Curvy' } },
    { label: 'Height', field: 'height', choices: { s: 'Short', m: 'Medium', t: 'Tall' } },
    { label: 'Frame', field: 'build', choices: { slim: 'Slim', avg: 'Average', broad: 'Broad' } },
    { label: 'Skin', field: 'skin', colors: SKIN_TONES },
  ],
  face: [
    { label: 'Eyes', field: 'eyeShape', choices: EYE_SHAPES },
    { label: 'Eye color', field: 'eyes', colors: EYE_COLORS },
    { label: 'Brows', field: 'brows', choices: BROW_STYLES },
    { label: 'Mouth', field: 'mouth', choices: MOUTH_STYLES },
    { label: 'Lips', field: 'lips', colors: LIP_COLORS },
    { label: 'Blush', field: 'blush', flag: true },
    { label: 'Freckles', field: 'freckles', flag: true },
  ],
  hair: [
    { label: 'Hair', field: 'hair', choices: HAIR_STYLES, pictured: true },
    { label: 'Hair color', field: 'hairColor', colors: HAIR_COLORS },
    { label: 'Beard', field: 'beard', choices: BEARD_STYLES },
  ],
  clothes: [
    { label: 'Top', field: 'top', choices: TOP_STYLES },
    { label: 'Top color', field: 'topColor', colors: CLOTH_COLORS },
    { label: 'Bottom', field: 'bottom', choices: BOTTOM_STYLES },
    { label: 'Bottom color', field: 'bottomColor', colors: CLOTH_COLORS },
    { label: 'Shoes', field: 'shoes', choices: SHOE_STYLES },
    { label: 'Shoe color', field: 'shoeColor', colors: CLOTH_COLORS },
  ],
  extras: [
    { label: 'Glasses', field: 'glasses', choices: GLASSES_STYLES },
    { label: 'Hat', field: 'hat', choices: HAT_STYLES },
    { label: 'Hat color', field: 'hatColor', colors: CLOTH_COLORS },
  ],
}

/** These hats have no colour to choose. */
const HATS_AS_THEY_ARE = ['none', 'santa']

/**
 * Says whether a row is shown for the current look. Just one row ever depends on it: with hat
 * 'santa' the hat colour is left out, with another hat that isn't in the list it appears, and
 * 'glasses' or 'top' are asked whatever the hat. Hiding a row doesn't change the look itself.
 */
export const isAsked = (row: LookRow, { hat }: Pick<AvatarLook, 'hat'>): boolean =>
  row.field !== 'hatColor' || !HATS_AS_THEY_ARE.includes(hat)
