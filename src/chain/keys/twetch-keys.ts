import type { KeyEntry } from '#common/types/wallet.ts'
import type { HdKey } from './bip32.ts'
import { deriveWindow, templateById } from './templates.ts'

export const TWETCH_TEMPLATE_ID = 'twetch-nft'

/** The last index that a Twetch wallet reserves: 0 is for its account, 1 for its NFTs. */
export const TWETCH_NFT_KEYS = 3

/** Whether keys look like those of an old Twetch wallet. */
export const twetchLike = (keys: readonly KeyEntry[]): boolean =>
  keys.some((key) => key.path === 'm/0/0' || key.templateId === TWETCH_TEMPLATE_ID || key.templateId === 'bip44-btc')

/**
 * The reserved Twetch keys that are missing from `keys`. Only returns them if `keys` look like a Twetch wallet's, or if
 * `force` is set.
 */
export function twetchNftKeys(
  root: HdKey,
  sourceId: string,
  keys: readonly KeyEntry[],
  options: { force?: boolean } = {},
): KeyEntry[] {
  const template = templateById('bare-branch')
  if (!template || (!options.force && !twetchLike(keys))) return []
  const held = new Set(keys.map((key) => key.path))
  return deriveWindow(root, template, 0, 0, TWETCH_NFT_KEYS + 1)
    .filter(({ path }) => !held.has(path))
    .map(({ address, path }) => ({ address, path, templateId: TWETCH_TEMPLATE_ID, sourceId }))
}
