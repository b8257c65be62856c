// Searches recovery phrases for addresses that were used without this wallet's knowledge.
import type { HistoryProvider } from '#chain/discovery/packed-history.ts'
import { scanSource } from '#chain/discovery/scan-source.ts'
import type { AddressHistory } from '#chain/explorer/history.ts'
import {
  customTemplate,
  nextIndexFor,
  type PathTemplate,
  templateById,
  uniqueTemplates,
} from '#chain/keys/templates.ts'
import { yieldToPage } from '#common/clock.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { WALK_INDEX_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { NATIVE_TEMPLATE } from '../../sources/identity-keys.ts'
import { joinKeys, keyToCome } from '../../sources/keys.ts'
import type { OnProgress } from '../pass.ts'

interface DiscoverOptions {
  /** Starts after the known keys, not at the first. */
  frontier?: boolean
  /** Wait for this before asking for any history. */
  after?: Promise<unknown>
  /** Called for each wallet whose search could not be finished. */
  onFailed?: (sourceId: string) => void
}

/** Searches the wallets' phrases for addresses that were used. Adds those that the wallet lacks, and returns them. */
export async function discover(
  wallet: MasterWallet,
  sources: readonly WalletSource[],
  onProgress?: OnProgress,
  options: DiscoverOptions = {},
): Promise<string[]> {
  const provider = historyOnce(wallet)
  const added = await Promise.all(
    sources.map((source) =>
      walk(wallet, source, provider, onProgress, options).catch(() => {
        options.onFailed?.(source.id)
        return []
      }),
    ),
  )
  return added.flat()
}

async function walk(
  wallet: MasterWallet,
  source: WalletSource,
  provider: HistoryProvider,
  onProgress: OnProgress | undefined,
  { frontier, after }: DiscoverOptions,
): Promise<string[]> {
  const root = source.kind === 'mnemonic' ? wallet.material.get(source.id)?.root : undefined
  if (!root) return []
  const templates = templatesOf(wallet, source)
  if (templates.length === 0) return []
  const isCompressed = ({ compressed }: KeyEntry) => compressed !== false
  const { keys, activeTemplates } = await scanSource(root, source.id, provider, {
    gapLimit: wallet.settings.gapLimit,
    maxIndexPerBranch: WALK_INDEX_MAX,
    templates,
    known: new Map(source.keys.filter(isCompressed).map(({ path, address }) => [path, address])),
    ...(onProgress && { onProgress }),
    ...(after && { after }),
    ...((frontier || source.walkAll) && { startAt: nextIndexFor(source) }),
  })
  const isRestored = source.walkAll
  delete source.walkAll
  const held = new Set(source.keys.map(({ address }) => address))
  const found = joinKeys(keys).filter(({ address }) => !held.has(address))
  if (found.length > 0) source.keys = [...source.keys, ...found]
  const active = new Set([...source.activeTemplates, ...activeTemplates])
  if (active.size > source.activeTemplates.length) source.activeTemplates = [...active]
  if (isRestored || found.length > 0) {
    source.keys = [...source.keys, ...keyToCome(source, root)]
    wallet.invalidateKeys()
  }
  return found.map(({ address }) => address)
}

/**
 * The templates to search: those with known keys, those where this kind of wallet receives, and the user's own. With
 * `walkAll`, every template there is.
 */
function templatesOf({ settings }: MasterWallet, { activeTemplates, origin, walkAll }: WalletSource): PathTemplate[] {
  const ids = new Set([...activeTemplates, NATIVE_TEMPLATE, ...(origin === 'yours' ? ['bip44-bsv-ord'] : [])])
  const templates = [
    ...[...ids].flatMap((id) => templateById(id) ?? []),
    ...settings.customTemplates.map(({ pattern, label }) => customTemplate(pattern, label)),
  ]
  if (!walkAll) return templates
  const placeOf = ({ pattern, branches }: PathTemplate) => `${pattern}|${branches.join(',')}`
  const places = new Set(templates.map(placeOf))
  return [...templates, ...uniqueTemplates().filter((template) => !places.has(placeOf(template)))]
}

/** Lets several searches share the chain's answers. An address is only asked about again if a request failed. */
export function historyOnce({ woc }: MasterWallet): HistoryProvider {
  const answers = new Map<string, AddressHistory>()
  const asking = new Map<string, Promise<void>>()

  async function ask(addresses: readonly string[]): Promise<void> {
    try {
      for (const row of await woc.history(addresses)) answers.set(row.address, row)
    } finally {
      for (const address of addresses) asking.delete(address)
    }
  }

  return {
    history: async (addresses) => {
      const open = addresses.filter((address) => !answers.has(address))
      const waits = new Set(open.flatMap((address) => asking.get(address) ?? []))
      const fresh = [...new Set(open.filter((address) => !asking.has(address)))]
      if (fresh.length > 0) {
        const request = ask(fresh)
        for (const address of fresh) asking.set(address, request)
        waits.add(request)
      }
      if (waits.size > 0) await Promise.all(waits)
      else await yieldToPage()
      return addresses.map((address) => answers.get(address) ?? { address, history: [], error: '' })
    },
  }
}
