import type { KeyEntry } from '#common/types/wallet.ts'
import { usedAmong } from '../explorer/history.ts'
import type { HdKey } from '../keys/bip32.ts'
import { deriveWindow, type PathTemplate } from '../keys/templates.ts'
import type { HistoryProvider } from './packed-history.ts'

const WINDOW = 20
const INDEX_MAX = 500

interface Extension {
  /** The next unused addresses. */
  free: KeyEntry[]
  /** Addresses that another device or app with the same phrase has already used, or whose history can't be read. */
  used: KeyEntry[]
}

/** Finds the next addresses that the wallet does not hold yet, on the first branch of a template. */
export async function extendSource(
  root: HdKey,
  sourceId: string,
  keys: readonly KeyEntry[],
  template: PathTemplate,
  provider: HistoryProvider,
  count = 5,
): Promise<Extension> {
  const held = new Set(keys.map(({ path }) => path))
  const extension: Extension = { free: [], used: [] }
  for (let start = 0; start < INDEX_MAX && extension.free.length < count; start += WINDOW) {
    const unknown = deriveWindow(root, template, 0, start, WINDOW).filter(({ path }) => !held.has(path))
    if (unknown.length === 0) continue
    const used = usedAmong(await provider.history(unknown.map(({ address }) => address)))
    for (const { address, path } of unknown)
      if (extension.free.length < count)
        extension[used.has(address) ? 'used' : 'free'].push({ address, path, templateId: template.id, sourceId })
  }
  return extension
}
