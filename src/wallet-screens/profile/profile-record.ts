// Builds the record that is signed to save a profile. Each new record replaces the whole profile.
import { unixNow } from '#common/clock.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { capitalised } from '#common/texts/short-text.ts'
import type { NftFace, SavedProfile } from './profile-data.ts'

const NAME_LENGTH = 40
const BIO_LENGTH = 280

interface ProfileFields {
  profile: SavedProfile
  numbers: readonly number[]
  holder: string | null
  /** The collectible that the profile picture shows; null if it shows none. */
  nft: string | null
}

export function profileRecord({ profile, numbers, holder, nft }: ProfileFields) {
  const { name, bio, pfp, banner, flag } = profile
  const number = profile.number ?? numbers[0]
  return {
    p: 'morvik-profile',
    t: unixNow(),
    name: name.trim().slice(0, NAME_LENGTH),
    bio: bio.trim().slice(0, BIO_LENGTH),
    ...(number !== undefined && { h: number, dh: number }),
    ...(holder && { ca: holder }),
    ...(pfp && { pfp }),
    ...(pfp && nft && { nft }),
    ...(banner && { banner }),
    flag,
  }
}

/** Describes how rare a collectible is: ": Rare, rank 1,204". */
export const rarityText = ({ rarity, rank }: Pick<NftFace, 'rarity' | 'rank'>): string =>
  (rarity ? `: ${capitalised(rarity)}` : '') + (rank ? `, rank ${groupDigits(rank)}` : '')

/** Tells the user that the profile was saved, and whether its collectible counts. */
export function savedFaceText(face: NftFace | null): { text: string; good: boolean } {
  if (!face) {
    const text =
      'Saved. The network checks your Derev within a few minutes; it shows square, in its ring, once it counts.'
    return { text, good: true }
  }
  if (face.ok) {
    return { text: `Saved. Your Derev counts${rarityText(face)}. It shows square, in its ring.`, good: true }
  }
  const why = face.why || 'the network did not count it'
  const link = why.includes('not linked')
    ? ' Link the Twetch account that holds it in Zevizo → Twetch, then save again.'
    : ''
  return { text: `Saved, as a plain picture for now: ${why}.${link}`, good: false }
}
