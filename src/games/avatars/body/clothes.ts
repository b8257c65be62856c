// Which parts of the body the clothes cover.
import type { AvatarLook } from '../../looks/avatar-look.ts'

export const BONE_WHITE = '#f4f2ee'
export const SOLE_WHITE = '#e9e7e3'

export const hasLongSleeves = ({ top }: AvatarLook): boolean =>
  top === 'hoodie' || top === 'sweater' || top === 'button' || top === 'jacket'

export const hasLooseTrousers = ({ top, bottom }: AvatarLook): boolean =>
  top !== 'dress' && (bottom === 'jeans' || bottom === 'pants')

export const hasBareThighs = ({ top, bottom }: AvatarLook): boolean =>
  top === 'dress' || bottom === 'skirt' || bottom === 'shorts'

/** Leggings cover the shins below a dress. */
export const hasBareShins = (look: AvatarLook): boolean =>
  hasBareThighs(look) && !(look.top === 'dress' && look.bottom === 'leggings')
