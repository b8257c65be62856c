// The ring around a person's picture. It shows that the picture is a collectible that they hold.
import type { FaceRing, Tier } from '#common/types/people.ts'

/** The rarities of a collectible, from common to very rare. */
export const TIERS: readonly Tier[] = ['common', 'uncommon', 'rare', 'epic', 'legendary', 'exotic']

/** Reads a rarity: "Rare" → "rare". null if it is unknown. */
export function tierOf(rarity: unknown): Tier | null {
  const name = String(rarity ?? '').toLowerCase()
  return TIERS.find((tier) => tier === name) ?? null
}

/** Returns the ring around a person's picture. For a chat message, pass `{ q: pq, r: pr }`. */
export const ringOf = (face: { q?: unknown; r?: unknown } | null | undefined): FaceRing | undefined =>
  face?.q ? { tier: tierOf(face.r) } : undefined

/** The CSS classes for a picture with a ring. They begin with a space, so that they can be added to other classes. */
export function ringClass(ring: FaceRing | null | undefined): string {
  if (!ring) return ''
  return ring.tier ? ` nft-sq nft-ring r-${ring.tier}` : ' nft-sq'
}
