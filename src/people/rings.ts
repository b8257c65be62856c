// The frame around a person's picture, if the picture is a collectible that they hold.
import type { FaceRing, Tier } from '#common/types/people.ts'

/** In rising rarity. */
export const TIERS: readonly Tier[] = ['common', 'uncommon', 'rare', 'epic', 'legendary', 'exotic']

/** "Rare" → "rare"; null for anything that is not a tier. */
export function tierOf(rarity: unknown): Tier | null {
  const name = String(rarity ?? '').toLowerCase()
  return TIERS.find((tier) => tier === name) ?? null
}

/** The ring of a face. For a chat message, pass `{ q: pq, r: pr }`. */
export const ringOf = (face: { q?: unknown; r?: unknown } | null | undefined): FaceRing | undefined =>
  face?.q ? { tier: tierOf(face.r) } : undefined

/** More classes for the picture, with a space in front. `#ui/people/rings.css` draws them. */
export function ringClass(ring: FaceRing | null | undefined): string {
  if (!ring) return ''
  return ring.tier ? ` nft-sq nft-ring r-${ring.tier}` : ' nft-sq'
}
