import { isDerivedRow } from '#chain/discovery/address-book.ts'
import { scanSource } from '#chain/discovery/scan-source.ts'
import { customTemplate } from '#chain/keys/templates.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { WALK_INDEX_MAX } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { addressesInUse } from '../in-use.ts'
import { joinKeys, receivingTemplate } from '../keys.ts'
import { neverUsed } from '../restoring/probes.ts'

/**
 * Searches the chain again for all addresses that a phrase may have used. Drops keys of the phrase that were never
 * used, except the wallet's receiving addresses.
 */
export async function rescan(wallet: MasterWallet, sourceId: string, onProgress?: OnProgress): Promise<WalletSource> {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  if (!source) throw new Failure('not-found', 'That source is not in this wallet.')
  if (source.kind === 'wif') return source
  const root = wallet.material.get(sourceId)?.root
  if (!root) throw new Failure('invalid', 'That source has no recovery phrase.')

  const { gapLimit, customTemplates } = wallet.settings
  const walk = await scanSource(root, sourceId, wallet.woc, {
    gapLimit,
    maxIndexPerBranch: WALK_INDEX_MAX,
    extraTemplates: customTemplates.map(({ pattern, label }) => customTemplate(pattern, label)),
    ...(onProgress && { onProgress }),
  })
  const found = new Set(walk.keys.map(({ address }) => address))
  const inUse = addressesInUse(wallet)
  // Keep the receiving addresses: somebody may have been given one, and what they pay later would be lost from sight.
  const receiving = receivingTemplate(source)
  const mayGo = (key: KeyEntry) => isOfPhrase(key) && key.templateId !== receiving
  const missed = source.keys.filter((key) => mayGo(key) && !found.has(key.address) && !inUse.has(key.address))
  const unused = await neverUsed(
    wallet,
    missed.map(({ address }) => address),
  )

  const { keys } = source
  const stayed = keys.filter((key) => isOfPhrase(key) && !found.has(key.address) && !unused.has(key.address))
  source.keys = joinKeys(keys.filter(isOfExport), walk.keys, stayed, keys.filter(isDerived))
  // The first template stays first: it is where the wallet receives.
  const alive = new Set([...walk.activeTemplates, ...stayed.map(({ templateId }) => templateId)])
  const before = source.activeTemplates.filter((id) => alive.has(id))
  source.activeTemplates = [...new Set([...before, ...walk.activeTemplates])]
  wallet.invalidateKeys()
  wallet.ensureIdentityKeys()
  return source
}

/** Keys from the key export of a Yours wallet. */
const isOfExport = ({ templateId, path }: KeyEntry): boolean =>
  templateId === 'yours-pay' || templateId === 'yours-ord' || path.startsWith('wif:')

/** Keys that apps or payers derived from the wallet's identity key. */
const isDerived = ({ address, path, templateId }: KeyEntry): boolean => isDerivedRow([address, path, templateId])

const isOfPhrase = (key: KeyEntry): boolean => !isOfExport(key) && !isDerived(key)
