// Makes up a look from any text. The avatar maker begins with one if the player has no avatar yet.
import { hashUtf16, mulberry32 } from '#common/seeded.ts'
import { type AvatarLook, normalizeAvatarLook } from './avatar-look.ts'
import { CLOTH_COLORS, EYE_COLORS, NATURAL_HAIR_COLORS, SKIN_TONES } from './choices.ts'

const WOMEN = {
  hair: ['bob', 'long', 'wavy', 'ponytail', 'bun', 'bangs', 'curly'],
  eyeShape: ['lashes', 'almond', 'round'],
  bottom: ['jeans', 'leggings', 'skirt'],
} as const
const MEN = {
  hair: ['short', 'side', 'buzz', 'spiky', 'curly', 'short'],
  eyeShape: ['round', 'almond'],
  bottom: ['jeans', 'pants', 'shorts'],
} as const
const TROUSER_COLORS = ['#1d2f5e', '#2a4a7a', '#111114', '#5a6b3a', '#c8a06a', '#8e9196']
const SHOE_COLORS = ['#f4f2ee', '#111114', '#7a4a2a', '#c8202a']

/** The same name gives the same look on every device. */
export function defaultAvatarLook(name?: string | null): AvatarLook {
  const seed = `avatar-1/${(name || 'Guest').trim().toLowerCase()}`
  const next = mulberry32(hashUtf16(seed))
  const pick = <Item>(list: readonly Item[]): Item | undefined => list[Math.floor(next() * list.length)]
  const woman = next() < 0.5
  const wardrobe = woman ? WOMEN : MEN
  // Keep the order of these lines: each takes the next random numbers, so another order would give every name another
  // look.
  return normalizeAvatarLook({
    body: woman ? 'f' : 'm',
    hair: pick<string>(wardrobe.hair),
    height: pick(['s', 'm', 'm', 't']),
    build: pick(['slim', 'avg', 'avg', 'broad']),
    skin: pick(SKIN_TONES),
    eyes: pick(EYE_COLORS),
    eyeShape: pick<string>(wardrobe.eyeShape),
    mouth: pick(['smile', 'smile', 'grin', 'neutral']),
    blush: woman && next() < 0.5,
    freckles: next() < 0.15,
    hairColor: pick(NATURAL_HAIR_COLORS),
    beard: woman ? 'none' : pick(['none', 'none', 'stubble', 'goatee', 'full']),
    glasses: next() < 0.2 ? pick(['round', 'square']) : 'none',
    hatColor: pick(CLOTH_COLORS),
    top: pick(['tee', 'tee', 'hoodie', 'sweater', 'button', 'stripe']),
    topColor: pick(CLOTH_COLORS),
    bottom: pick<string>(wardrobe.bottom),
    bottomColor: pick(TROUSER_COLORS),
    shoes: pick(['sneakers', 'sneakers', 'boots']),
    shoeColor: pick(SHOE_COLORS),
  })
}
