// A piece or a Sigil, as the assets page shows it.
import type { Attribute } from '#common/types/wallet.ts'
import type { Worth } from '#pieces/facts/worth.ts'
import type { Tint } from '#pieces/tint/egg.ts'

export interface AssetItem {
  /** The item's outpoint: "txid_vout", or "txid.vout" for a user number that only the reader lists. */
  key: string
  txid: string
  /** The name to show. It starts with a warning if the item is not what it claims to be. */
  name: string
  /** The name of the group that the item is shown in. */
  collection: string
  collectionId: string | null
  contentType: string | null
  /** What the wallet needs to find a picture if none of the item's own pictures loads. Usually an outpoint. */
  reference: string
  sourceId: string
  /** The name of the wallet that holds the item. */
  wallet: string
  attributes: readonly Attribute[]
  /** Whether the item can be sent, and picked together with others. */
  transferable: boolean
  /** Why the item should not be burned, if its name or labels show a reason. `worthKeeping` knows further reasons. */
  worth?: Worth
  /** Set if the item's name now belongs to another inscription. */
  stale?: true
  /** Set if the reader says that the item is not the user number it claims to be. */
  notReal?: 'old' | 'duplicate'
  /** Whether the item is, or claims to be, a user number. */
  looksLikeNumber?: boolean
  claimedNumber?: number | null
  /** The item's user number, if the reader confirms it. */
  realNumber?: number
  /** The address that holds the real user number. */
  realHolder?: string | null
  /**
   * Returns the item's pictures and 3D models, the preferred ones first. Only call this for items on the screen: a
   * wallet may hold twenty thousand.
   */
  looks: () => Looks
  detail: () => [label: string, value: string][]
}

export interface Looks {
  imageUrls: readonly string[]
  modelUrls: readonly string[]
  glow?: Tint | null
}

const COLLECTED_MEMES = /^\s*(the\s+)?(memes?|skorvy)\b/i

const labels = new Map<string, string>()

/**
 * Returns the heading under which a collection is shown. Collections of memes have many names, and share the heading
 * "Memes".
 */
export function groupLabel(label: string): string {
  const known = labels.get(label)
  if (known !== undefined) return known
  const group = COLLECTED_MEMES.test(label) ? 'Memes' : label
  labels.set(label, group)
  return group
}

/** Leaves out the rows without a value. */
export const detailRows = (
  rows: readonly (readonly [label: string, value: string | number | null | undefined | false])[],
): [label: string, value: string][] =>
  rows.flatMap(([label, value]): [string, string][] =>
    value === null || value === undefined || value === '' || value === false ? [] : [[label, String(value)]],
  )
