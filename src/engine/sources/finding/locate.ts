// Finds out where in a phrase an address lies, and adds the keys around it.
import { hashOfAddress } from '#chain/keys/address.ts'
import type { HdKey } from '#chain/keys/bip32.ts'
import { uncompress } from '#chain/keys/curve.ts'
import { type PathTemplate, renderPath } from '#chain/keys/templates.ts'
import { addressesForWif } from '#chain/keys/wif.ts'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { sameBytes } from '#common/bytes.ts'
import { breather } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hash160 } from '#common/hashes.ts'
import type { FoundPath } from '#common/types/facade-wallet.ts'
import type { KeyEntry } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { OnProgress } from '../../reading/pass.ts'
import { findSource } from '../list.ts'
import { everyTemplate } from './templates.ts'

const INDEXES = 2_000
const INDEXES_MAX = 20_000
const TELL_EVERY = 500

interface LocateOptions {
  /** How many indexes of each branch to try. */
  maxIndex?: number
  onProgress?: (done: number, total: number) => void
}

const rootOf = (wallet: MasterWallet, sourceId: string): HdKey => {
  const root = wallet.material.get(sourceId)?.root
  if (!root) throw new Failure('invalid', 'That wallet has no recovery phrase to derive from.')
  return root
}

/**
 * Where an address lies in a wallet's phrase; null if it was not found. Also finds the old address of a key, which was
 * made from the uncompressed key.
 */
export async function locateAddress(
  wallet: MasterWallet,
  sourceId: string,
  address: string,
  { maxIndex = INDEXES, onProgress }: LocateOptions = {},
): Promise<FoundPath | null> {
  const root = rootOf(wallet, sourceId)
  assertMainnetAddress(address)
  const wanted = hashOfAddress(address.trim())
  if (!wanted) return null
  const count = Math.min(INDEXES_MAX, Math.max(1, Math.floor(maxIndex) || 1))
  const sizeOf = ({ pattern }: PathTemplate) => (pattern === 'm' ? 1 : count)
  const templates = everyTemplate(wallet)
  const total = templates.reduce((sum, template) => sum + template.branches.length * sizeOf(template), 0)

  const isWanted = (publicKey: Uint8Array): boolean =>
    sameBytes(hash160(publicKey), wanted) || sameBytes(hash160(uncompress(publicKey)), wanted)
  const tried = new Set<string>()
  const breathe = breather()
  let done = 0
  for (const template of templates)
    for (const branch of template.branches) {
      // Several templates lead to the same keys: try those only once.
      const place = template.pattern.replace('{c}', String(branch))
      const isNew = !tried.has(place)
      tried.add(place)
      for (let index = 0; index < sizeOf(template); index++) {
        if (isNew) {
          const path = renderPath(template, branch, index)
          if (isWanted(root.at(path).publicKey))
            return { path, templateId: template.id, branch, index, label: template.label }
          ensureOpen(wallet)
          await breathe()
        }
        if (++done % TELL_EVERY === 0) onProgress?.(done, total)
      }
    }
  onProgress?.(total, total)
  return null
}

/**
 * Adds the keys of a branch up to the place that was found, and the usual gap beyond it; then reads the wallet. Returns
 * how many addresses were added.
 */
export async function adoptPath(
  wallet: MasterWallet,
  sourceId: string,
  found: Pick<FoundPath, 'templateId' | 'branch' | 'index'>,
  onProgress?: OnProgress,
): Promise<number> {
  const root = rootOf(wallet, sourceId)
  const template = everyTemplate(wallet).find(({ id }) => id === found.templateId)
  if (!template) throw new Failure('not-found', 'Unknown derivation template.')
  const count = found.index + wallet.settings.gapLimit + 1
  const paths = new Set(Array.from({ length: count }, (_, index) => renderPath(template, found.branch, index)))
  const held = new Set(findSource(wallet, sourceId).keys.map(({ path }) => path))

  // Old wallets with short paths also used the old form of their keys.
  const isOld = template.pattern === 'm' || template.pattern.startsWith('m/{')
  const keys: KeyEntry[] = []
  const breathe = breather()
  for (const path of paths) {
    if (held.has(path)) continue
    const { compressed, uncompressed } = addressesForWif(root.at(path).key)
    const entry = { path, templateId: template.id, sourceId }
    keys.push({ ...entry, address: compressed, compressed: true })
    if (isOld) keys.push({ ...entry, address: uncompressed, compressed: false })
    await breathe()
  }

  const source = findSource(wallet, sourceId)
  const here = new Set(source.keys.map(({ path }) => path))
  const added = keys.filter(({ path }) => !here.has(path))
  source.keys = [...source.keys, ...added]
  source.activeTemplates = [...new Set([...source.activeTemplates, template.id])]
  wallet.invalidateKeys()
  await wallet.refresh(onProgress, [sourceId])
  return added.length
}
