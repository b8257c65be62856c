// Backup files: everything it takes to bring wallets back, not encrypted.
import { BACKUP_LIMITS, type BackupFile, type BackupWallet, readBackup } from '#chain/backup/backup-file.ts'
import { writeBackup } from '#chain/backup/write-backup.ts'
import { keysFromBook } from '#chain/discovery/address-book.ts'
import { isValidMnemonic, normaliseMnemonic } from '#chain/keys/bip39.ts'
import type { KeyMaterial } from '#chain/keys/key-material.ts'
import { splitWifs } from '#chain/keys/wif.ts'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { newId } from '#common/random.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { type Newcomer, takeIn } from '../adding/from-file.ts'
import { usualEntries } from '../adding/private-keys.ts'
import { watchSource } from '../adding/watch.ts'
import { isApart } from '../apart.ts'
import { keysWorthKeeping } from '../in-use.ts'
import { makeMaterial } from '../keys.ts'

/**
 * Each source is copied before its keys are replaced, so the wallet's own key lists stay whole.
 */
export const backupFile = (wallet: MasterWallet, which: 'all' | readonly string[]): BackupFile =>
  writeBackup(
    wallet.backupSources(which).map((source) => ({
      ...source,
      keys: [...keysWorthKeeping(wallet, source.keys, BACKUP_LIMITS.rows)],
    })),
  )

/**
 * Restores the wallets of a backup file, all or none. With `first`, the app's own wallet among them becomes the one the
 * user is on.
 */
export async function restoreBackup(
  wallet: MasterWallet,
  text: string,
  { first = false }: { first?: boolean } = {},
): Promise<WalletSource[]> {
  const file = readBackup(text)
  if (!file) throw new Failure('invalid', 'That is not a Quenrix backup file.')
  // Carried through the loop so that at most one own wallet results. If a file with two of them is
  // restored into an empty wallet, the first stays native and sets this, and the second becomes an
  // imported one.
  let hasNative = wallet.sources.some(isOwn)
  const newcomers: Newcomer[] = []
  for (const entry of file.wallets) {
    // One at a time, because each entry depends on what the earlier ones set. Nothing touches the
    // wallet before takeIn, so an entry that throws here leaves it unchanged.
    const newcomer = await restoreSource(entry, hasNative)
    if (!newcomer) continue
    hasNative ||= isOwn(newcomer.source)
    newcomers.push(newcomer)
  }
  const sources = takeIn(wallet, newcomers, 'That backup holds no wallet.')
  // Finds nothing if the wallet had its own one before, since every restored one was then made
  // imported. The identity setting stays as it is in that case.
  const own = first && sources.find(isOwn)
  if (own) wallet.contents.settings = { ...wallet.settings, identitySourceId: own.id }
  return sources
}

/** Whether a wallet is of the app's own kind, and not the posting pocket. */
const isOwn = (source: WalletSource): boolean => source.role === 'native' && !isApart(source)

async function restoreSource(entry: BackupWallet, hasNative: boolean): Promise<Newcomer | null> {
  if (entry.type === 'watch') {
    // Unlike addWatch, this drops bad addresses instead of refusing them. An entry with none left
    // gives null and is skipped.
    const addresses = [...new Set(entry.watch)].filter(isMainnetAddress)
    return addresses.length > 0 ? { source: watchSource(addresses, entry.label), material: null } : null
  }
  const source = sourceOf(entry)
  // The origin changes with the role, because sourceOf calls a native wallet without an origin
  // 'quenrix'. The pocket is not an own wallet, so it keeps the role and origin by which isApart
  // knows it.
  if (hasNative && isOwn(source)) {
    source.role = 'imported'
    source.origin = entry.origin ?? 'other'
  }
  const material = materialOf(source)
  // The rows go through keysFromBook together with the key material, not straight into the source,
  // so that an address the wallet's keys do not make is left out.
  const { keys } = await keysFromBook(material, source.id, { keys: entry.addresses ?? [] })
  // Private keys without any usable row still need entries, or their addresses would be missing
  // from the wallet.
  source.keys = keys.length === 0 && source.kind === 'wif' ? usualEntries(splitWifs(source.secret), source.id) : keys
  return { source, material }
}

function isMainnetAddress(address: string): boolean {
  try {
    assertMainnetAddress(address)
    return true
  } catch {
    return false
  }
}

/**
 * Builds the source without its keys, which restoreSource fills in later. Words are checked here,
 * private keys only in materialOf. A missing role counts as imported, and the creation time is
 * that of the restore.
 */
function sourceOf(entry: Exclude<BackupWallet, { type: 'watch' }>): WalletSource {
  const { label, role = 'imported', templates = [], passphrase, identityPath, identityWif, extraWifs } = entry
  const isPhrase = entry.type === 'phrase'
  if (isPhrase && !isValidMnemonic(entry.phrase))
    throw new Failure('invalid', `The words for "${label}" are not a recovery phrase.`)
  return {
    id: newId(),
    kind: isPhrase ? 'mnemonic' : 'wif',
    role,
    origin: entry.origin ?? (role === 'native' ? 'quenrix' : 'other'),
    label,
    secret: isPhrase ? normaliseMnemonic(entry.phrase) : entry.keys.map((wif) => wif.trim()).join('\n'),
    createdAt: now(),
    activeTemplates: [...new Set(templates)],
    keys: [],
    ...(passphrase && { passphrase }),
    ...(identityPath && { identityPath }),
    ...(identityWif && { identityWif }),
    ...(extraWifs && { extraWifs }),
    ...(isPhrase && { walkAll: true }),
  }
}

function materialOf(source: WalletSource): KeyMaterial {
  // For a good key and the line "Qx", one key is found among two distinct lines, and 1 < 2 refuses
  // the wallet. The set counts a repeated line once, so a key given twice is not mistaken for a
  // bad line.
  const refusal = new Failure('invalid', `The keys for "${source.label}" are not private keys.`)
  // Refuse the wallet if one of its lines is not a key. Otherwise, that line would be skipped silently, and its money
  // with it.
  if (source.kind === 'wif' && splitWifs(source.secret).length < new Set(source.secret.split('\n')).size) throw refusal
  // Whether makeMaterial returns null or throws, the outcome is the same refusal, which names the
  // wallet's label and shows none of its secrets.
  try {
    const material = makeMaterial(source)
    if (material) return material
  } catch {}
  throw refusal
}
