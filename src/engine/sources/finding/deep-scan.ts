// Searches the whole history of a wallet's addresses for Sigils that the indexer does not list.
import { hashOfAddress } from '#chain/keys/address.ts'
import { toSigilAsset } from '#chain/sigils/asset.ts'
import { deepScanAddress, type SigilFinding } from '#chain/sigils/deep-scan.ts'
import { toHex } from '#common/bytes.ts'
import type { DeepScan } from '#common/types/facade-wallet.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { ensureOpen } from '../../contents/close.ts'
import { takeSigil } from '../../holdings/take-in.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/**
 * After this many addresses in a row without an answer, the rest are skipped, because each of them would take long to
 * fail.
 */
const SILENT_MAX = 2

/**
 * Reads the transactions of some wallets, or of all, and lists the Sigils it finds. `truncated` names the addresses
 * whose history may not have been read whole.
 */
export async function deepScan(
  wallet: MasterWallet,
  sourceIds: readonly string[] = [],
  onProgress?: (message: string, found: number) => void,
): Promise<DeepScan> {
  const sources = wallet.sources.filter(({ id }) => sourceIds.length === 0 || sourceIds.includes(id))
  const result: DeepScan = { found: 0, added: 0, scanned: 0, truncated: [] }
  let silent = 0
  for (const source of sources) {
    const owners = ownersIn(source)
    const hashes = new Set(owners.keys())
    for (const { address } of new Set(owners.values())) {
      ensureOpen(wallet)
      if (silent === SILENT_MAX) {
        result.truncated.push(address)
        continue
      }
      const before = result.found
      onProgress?.(`Reading history for ${address.slice(0, 10)}…`, before)
      const scan = await deepScanAddress(address, hashes, {
        onProgress: (read, total, found) =>
          onProgress?.(`${read} of ${total} transactions, ${found} assets`, before + found),
      })
      silent = scan.possiblyTruncated && scan.transactionsRead === 0 ? silent + 1 : 0
      result.scanned += scan.transactionsRead
      if (scan.possiblyTruncated) result.truncated.push(address)
      result.found += scan.findings.length
      for (const finding of scan.findings) if (list(wallet, source, finding, owners)) result.added++
    }
  }
  wallet.snapshot()
  if (result.added > 0) wallet.changed()
  return result
}

/** Key hash → key. */
const ownersIn = ({ keys }: WalletSource): Map<string, KeyEntry> =>
  new Map(
    keys.flatMap((key) => {
      const hash = hashOfAddress(key.address)
      return hash ? [[toHex(hash), key] as const] : []
    }),
  )

/** Lists a Sigil and keeps it from being spent as money; returns whether it is new. */
function list(
  wallet: MasterWallet,
  source: WalletSource,
  finding: SigilFinding,
  owners: ReadonlyMap<string, KeyEntry>,
): boolean {
  const { outpoint, txid, vout, satoshis, height, ownerHash160 } = finding
  const owner = owners.get(ownerHash160)
  const isHere = wallet.sources.includes(source) && !wallet.sigils.some((sigil) => sigil.outpoint === outpoint)
  if (!owner || !isHere) return false
  const output = { outpoint, txid, vout, satoshis, height, address: owner.address, sourceId: source.id }
  takeSigil(wallet, toSigilAsset(output, finding))
  return true
}
