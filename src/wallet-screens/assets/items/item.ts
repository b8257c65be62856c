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
  /** The name of the group that it is shown in. */
  collection: string
  collectionId: string | null
  contentType: string | null
  /** What to ask the wallet for if its pictures don't load. */
  reference: string
  sourceId: string
  /** The name of the wallet that holds it. */
  wallet: string
  attributes: readonly Attribute[]
  /** It may be sent, and picked with others. */
  transferable: boolean
  /** Why it is not junk; not set if nothing says so. */
  worth?: Worth
  /** It carries a name that lives on another inscription now. */
  stale?: true
  /** Why it is not the user number that it claims to be. */
  notReal?: 'old' | 'duplicate'
  /** It is, or claims to be, a user number. */
  looksLikeNumber?: boolean
  claimedNumber?: number | null
  /** The number, if the reader says that this is the real one. */
  realNumber?: number
  /** Who holds the real one. */
  realHolder?: string | null
  /** Pictures and models, first choice first. Only call this once the item comes in sight: a wallet may hold twenty thousand. */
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
