// The first keys of a phrase that is being added: from its address book, and from the chain.
import { type ScanOptions, scanSource } from '#chain/discovery/scan-source.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { customTemplate, nextIndexFor, templateById } from '#chain/keys/templates.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { WALK_INDEX_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { historyOnce } from '../../reading/looks/discover.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { NATIVE_TEMPLATE } from '../identity-keys.ts'
import { joinKeys, keyToCome } from '../keys.ts'

interface FirstKeys {
  keys: KeyEntry[]
  activeTemplates: string[]
  /**
   * Whether the keys came from an address book. If so, the next search tries every place where wallets keep their keys.
   */
  booked: boolean
}

/**
 * Finds the used keys of a phrase. If the phrase has an address book, only searches the chain beyond the keys in it.
 * With `yours`, also searches where the Yours wallet keeps pieces.
 */
export async function firstWalk(
  wallet: MasterWallet,
  material: KeyMaterial,
  sourceId: string,
  onProgress?: OnProgress,
  { yours = false }: { yours?: boolean } = {},
): Promise<FirstKeys> {
  const { root } = material
  if (!root) return { keys: [], activeTemplates: [], booked: false }
  const withNext = (keys: KeyEntry[], activeTemplates: string[]) =>
    activeTemplates.length > 0 ? [...keys, ...keyToCome({ id: sourceId, activeTemplates, keys }, root)] : keys
  const { gapLimit, customTemplates } = wallet.settings
  const options: ScanOptions = {
    gapLimit,
    maxIndexPerBranch: WALK_INDEX_MAX,
    extraTemplates: customTemplates.map(({ pattern, label }) => customTemplate(pattern, label)),
    ...(onProgress && { onProgress }),
  }
  const book = await wallet.bookFor(material, sourceId, onProgress)
  const provider = historyOnce(wallet)
  if (!book || book.keys.length === 0) {
    const { keys, activeTemplates } = await scanSource(root, sourceId, provider, options)
    return { keys: withNext(joinKeys(keys), activeTemplates), activeTemplates, booked: false }
  }

  const ids = new Set([...book.templates, NATIVE_TEMPLATE, ...(yours ? ['bip44-bsv-ord'] : [])])
  const templates = [...ids].flatMap((id) => templateById(id) ?? [])
  const walk = await scanSource(root, sourceId, provider, { ...options, templates, startAt: nextIndexFor(book) })
  const activeTemplates = [...new Set([...book.templates, ...walk.activeTemplates])]
  return { keys: withNext(joinKeys(book.keys, walk.keys), activeTemplates), activeTemplates, booked: true }
}
