import type { KeyEntry } from '#common/types/wallet.ts'
import type { HdKey } from '../keys/bip32.ts'
import { deriveWindow, type PathTemplate } from '../keys/templates.ts'
import type { HistoryProvider } from './packed-history.ts'

const WINDOW = 20
const INDEX_MAX = 500

/** The next unused addresses of a template's first branch that the wallet does not hold yet. */
export async function extendSource(
  root: HdKey,
  sourceId: string,
  keys: readonly KeyEntry[],
  template: PathTemplate,
  provider: HistoryProvider,
  count = 5,
): Promise<KeyEntry[]> {
  const held = new Set(keys.map(({ path }) => path))
  const found: KeyEntry[] = []
  for (let start = 0; start < INDEX_MAX && found.length < count; start += WINDOW) {
    const free = deriveWindow(root, template, 0, start, WINDOW).filter(({ path }) => !held.has(path))
    if (free.length === 0) continue
    const rows = await provider.history(free.map(({ address }) => address))
    const used = new Set(rows.filter(({ history }) => history.length > 0).map(({ address }) => address))
    for (const { address, path } of free)
      if (!used.has(address) && found.length < count) found.push({ address, path, templateId: template.id, sourceId })
  }
  return found
}
