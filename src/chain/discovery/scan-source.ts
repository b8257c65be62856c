// Finds which addresses of a recovery phrase were ever used. Any wallet may have made the phrase, so this tries the key
// paths of many wallets (`templates`).
import { breather } from '#common/clock.ts'
import type { KeyEntry, ReadProgress } from '#common/types/wallet.ts'
import { usedAmong } from '../explorer/history.ts'
import { addressOf } from '../keys/address.ts'
import type { HdKey } from '../keys/bip32.ts'
import { deriveAt, type PathTemplate, renderPath, uniqueTemplates } from '../keys/templates.ts'
import { twetchNftKeys } from '../keys/twetch-keys.ts'
import { type HistoryProvider, packedHistory } from './packed-history.ts'

export interface ScanOptions {
  /** How many unused addresses in a row end a branch. */
  gapLimit?: number
  maxIndexPerBranch?: number
  templates?: readonly PathTemplate[]
  /** Searched in addition to `templates`. */
  extraTemplates?: readonly PathTemplate[]
  onProgress?: (progress: ReadProgress) => void
  /** The scan asks for no histories until this promise has settled. */
  after?: Promise<unknown>
  /** The first index to look at; 0 when missing. */
  startAt?: (template: PathTemplate, branch: number) => number
  /** Addresses of keys already held, by path: they count as used and are not asked about. */
  known?: ReadonlyMap<string, string>
}

interface ScanResult {
  keys: KeyEntry[]
  /** Templates in which used addresses were found, in the order of their first finds. */
  activeTemplates: string[]
  hitsByTemplate: Map<string, number>
}

const FIRST_CHOICE = 'bip44-bsv'

/**
 * Searches each branch of the templates until `gapLimit` addresses in a row are unused, or `maxIndexPerBranch` is
 * reached. An address whose history can't be read counts as used, since it may hold money. Throws if none of a branch's
 * next addresses can be read.
 */
export async function scanSource(
  root: HdKey,
  sourceId: string,
  provider: HistoryProvider,
  options: ScanOptions = {},
): Promise<ScanResult> {
  const { gapLimit = 20, maxIndexPerBranch = 500, templates = uniqueTemplates(), extraTemplates = [] } = options
  const { onProgress, after, startAt = () => 0, known = new Map() } = options
  const walked = [...templates, ...extraTemplates]
  const askHistory = packedHistory({
    history: async (addresses) => {
      await after?.catch(() => {})
      return provider.history(addresses)
    },
  })
  const addressAt = inTurn(root)
  const hits = new Map<string, number>()
  let scanned = 0
  let found = 0
  let failed = false

  /** Which of the addresses were used. */
  async function askUsed(template: PathTemplate, addresses: readonly string[]): Promise<Set<string>> {
    if (addresses.length === 0) return new Set()
    const message = `Checking ${template.label}`
    onProgress?.({ phase: 'querying', templateId: template.id, scanned, found, message })
    return usedAmong(await askHistory(addresses))
  }

  async function walkBranch(template: PathTemplate, branch: number): Promise<KeyEntry[]> {
    const keys: KeyEntry[] = []
    // A path without an index always names the same address.
    const isOne = !template.pattern.includes('{i}')
    const size = isOne ? 1 : gapLimit
    let unused = 0
    let start = Math.max(0, Math.floor(startAt(template, branch)))
    while (unused < gapLimit && start < maxIndexPerBranch && !failed) {
      const paths = Array.from({ length: size }, (_, i) => renderPath(template, branch, start + i))
      const fresh = await addressAt(paths.filter((path) => !known.has(path)))
      const used = await askUsed(template, [...fresh.values()])
      scanned += size
      for (const path of paths) {
        const address = known.get(path) ?? fresh.get(path) ?? ''
        if (!known.has(path) && !used.has(address)) {
          unused++
          continue
        }
        keys.push({ address, path, templateId: template.id, sourceId })
        hits.set(template.id, (hits.get(template.id) ?? 0) + 1)
        found++
        unused = 0
      }
      if (isOne) break
      start += size
    }
    return keys
  }

  const branches = walked.flatMap((template) => template.branches.map((branch) => walkBranch(template, branch)))
  const walks = await Promise.all(branches).catch((error: unknown) => {
    failed = true
    throw error
  })
  const keys = walks.flat()
  keys.push(...twetchNftKeys(root, sourceId, keys))
  const first = walked.find(({ id }) => id === FIRST_CHOICE) ?? walked[0]
  if (keys.length === 0 && first) {
    // A new phrase needs an address to receive at.
    const { address, path } = deriveAt(root, first, 0, 0)
    keys.push({ address, path, templateId: first.id, sourceId })
  }
  const message = `Checked ${scanned} addresses`
  onProgress?.({ phase: 'done', templateId: '', scanned, found: keys.length, message })
  return { keys, activeTemplates: [...hits.keys()], hitsByTemplate: hits }
}

/**
 * Returns a function that derives the addresses of paths, each path only once. Calls take turns, and the page can draw
 * in between.
 */
function inTurn(root: HdKey): (paths: readonly string[]) => Promise<Map<string, string>> {
  const addresses = new Map<string, string>()
  const breathe = breather()
  let line: Promise<unknown> = Promise.resolve()

  async function derive(paths: readonly string[]): Promise<Map<string, string>> {
    const derived = new Map<string, string>()
    for (const path of paths) {
      await breathe()
      const address = addresses.get(path) ?? addressOf(root.at(path).publicKey)
      addresses.set(path, address)
      derived.set(path, address)
    }
    return derived
  }

  return (paths) => {
    const turn = line.then(() => derive(paths))
    line = turn.catch(() => {})
    return turn
  }
}
