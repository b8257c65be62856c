import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import { isDerivedRow, type KeyRow, keyRows } from '../discovery/address-book.ts'
import { chunk } from '../explorer/apart.ts'
import { normaliseMnemonic } from '../keys/bip39.ts'
import { splitWifs } from '../keys/wif.ts'
import {
  BACKUP_LIMITS,
  BACKUP_MARK,
  BACKUP_WARNING,
  type BackupFile,
  type BackupWallet,
  readBackup,
  type WalletNotes,
} from './backup-file.ts'

/** The backup of these wallets. A wallet with more keys than one entry holds is split over several entries. */
export function writeBackup(sources: readonly WalletSource[]): BackupFile {
  const wallets = sources.flatMap(entriesOf)
  if (wallets.length > BACKUP_LIMITS.wallets)
    throw new Failure('invalid', `A backup file holds up to ${BACKUP_LIMITS.wallets} wallets. Back up fewer at a time.`)
  const file: BackupFile = {
    quenrix: BACKUP_MARK,
    version: 1,
    made: new Date(now()).toISOString(),
    warning: BACKUP_WARNING,
    wallets,
  }
  // Read the file back before anybody relies on it: a backup that lacks a key or a phrase is worse than none.
  const readBack = readBackup(JSON.stringify(file))?.wallets ?? []
  const lost = wallets.find((wallet, i) => secretsOf(wallet) !== secretsOf(readBack[i]))
  if (lost)
    throw new Failure(
      'invalid',
      `"${lost.label}" does not fit a backup file, so none was made. Write down its recovery phrase or keys instead.`,
    )
  return file
}

const SECRETS = ['type', 'phrase', 'keys', 'watch', 'passphrase', 'identityPath', 'identityWif', 'extraWifs']

const secretsOf = (wallet: BackupWallet | undefined): string | undefined => JSON.stringify(wallet, SECRETS)

function entriesOf(source: WalletSource): BackupWallet[] {
  const { kind, secret, keys, role, origin, passphrase, identityPath, identityWif, extraWifs = [] } = source
  const label = source.label.trim().slice(0, BACKUP_LIMITS.label)
  const notes: WalletNotes = {
    role,
    ...(origin && { origin }),
    ...(passphrase && { passphrase }),
    ...(identityPath && { identityPath }),
    ...(identityWif && { identityWif }),
    ...(extraWifs.length > 0 && { extraWifs }),
  }
  const bookOf = (entries: readonly KeyEntry[]) => ({
    templates: [...new Set(source.activeTemplates)],
    addresses: fittingRows(entries),
  })

  if (kind === 'watch') {
    const addresses = keys.map(({ address }) => address)
    return chunk(addresses, BACKUP_LIMITS.watched).map((watch) => ({ label, type: 'watch', ...notes, watch }))
  }
  if (kind === 'mnemonic')
    return [{ label, type: 'phrase', ...notes, phrase: normaliseMnemonic(secret), ...bookOf(keys) }]
  const wifs = splitWifs(secret)
  return chunk(wifs.length > 0 ? wifs : [secret.trim()], BACKUP_LIMITS.keys).map((part, i) => ({
    label,
    type: 'keys',
    ...(i === 0 ? notes : { role, ...(origin && { origin }) }),
    keys: part,
    ...bookOf(keysOfPart(keys, i)),
  }))
}

/**
 * Picks the addresses for one entry of a split backup. Each entry holds some of the wallet's private keys, and a path
 * such as "wif:5" counts them from 0 in each entry. Addresses with other paths go into the first entry.
 */
function keysOfPart(keys: readonly KeyEntry[], part: number): KeyEntry[] {
  return keys.flatMap((key) => {
    const [, form, position = '0'] = /^(wif(?:-u)?)(?::(\d+))?$/.exec(key.path) ?? []
    if (!form) return part === 0 ? [key] : []
    const place = Number(position) - part * BACKUP_LIMITS.keys
    if (place < 0 || place >= BACKUP_LIMITS.keys) return []
    return [part === 0 ? key : { ...key, path: `${form}:${place}` }]
  })
}

/**
 * The rows of an address book that fit into a backup. Rows that a search of the phrase's addresses would find again are
 * left out first.
 */
function fittingRows(keys: readonly KeyEntry[]): KeyRow[] {
  const rows = keyRows(keys)
  if (rows.length <= BACKUP_LIMITS.rows) return rows
  return [...rows.filter(isDerivedRow), ...rows.filter((row) => !isDerivedRow(row))].slice(0, BACKUP_LIMITS.rows)
}
