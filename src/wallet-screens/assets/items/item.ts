// What the view shows of a piece or a Sigil, in one shape.
import type { Attribute } from '#common/types/wallet.ts'
import type { Worth } from '#pieces/facts/worth.ts'
import type { Tint } from '#pieces/tint/egg.ts'

export interface AssetItem {
  /** The outpoint, as the wallet writes it. */
  key: string
  txid: string
  /** Starts with a warning if something is wrong with the piece. */
  name: string
  /** The name of the group that the item is shown in. */
  collection: string
  collectionId: string | null
  contentType: string | null
  /** What to ask the wallet for if the item's pictures don't load. */
  reference: string
  sourceId: string
  /** The name of the wallet that holds the item. */
  wallet: string
  attributes: readonly Attribute[]
  /** Whether the item can be sent, and picked together with others. */
  transferable: boolean
  /** Why the item is worth keeping; not set if there is no known reason. */
  worth?: Worth
  /** Set if the name that the item carries lives on another inscription now. */
  stale?: true
  /** Why the item is not the user number that it claims to be; not set if the reader says nothing against it. */
  notReal?: 'old' | 'duplicate'
  /** Whether the item is, or claims to be, a user number. */
  looksLikeNumber?: boolean
  claimedNumber?: number | null
  /** The user number, if the reader says that this item is the real one. */
  realNumber?: number
  /** The address that holds the real user number. */
  realHolder?: string | null
  /**
   * Pictures and models, first choice first. Only call this once the item comes in sight: a wallet may hold twenty
   * thousand items.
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

/** The group for a collection's name. Collections of memes go by many names, and share one group. */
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
