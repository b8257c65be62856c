// Reads the unlocked backup file, which holds wallets with their secrets in the clear. Anybody can write such a file,
// so every field is checked.
import { parseJson, pick } from '#common/json.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import { isKeyRow, type KeyRow } from '../discovery/address-book.ts'

export const BACKUP_MARK = 'wallet backup'
export const BACKUP_WARNING =
  'Not locked. Anyone who has this file can take everything in these wallets. Keep it offline, and never send it to anyone.'

export interface BackupFile {
  quenrix: typeof BACKUP_MARK
  version: 1
  /** ISO 8601, UTC. */
  made: string
  warning: string
  wallets: BackupWallet[]
}

export type BackupWallet = { label: string } & Secret & WalletNotes

type Secret = { type: 'phrase'; phrase: string } | { type: 'keys'; keys: string[] } | { type: 'watch'; watch: string[] }

export interface WalletNotes {
  passphrase?: string
  role?: WalletSource['role']
  origin?: NonNullable<WalletSource['origin']>
  identityPath?: string
  identityWif?: string
  /** Private keys (WIF) that don't come from the phrase. */
  extraWifs?: string[]
  /** The wallet's address book: the patterns of key paths in use ("templates"), and the addresses. */
  templates?: string[]
  addresses?: KeyRow[]
}

/** The most that a file may hold. */
export const BACKUP_LIMITS = {
  wallets: 500,
  /** Private keys of one wallet. */
  keys: 2_000,
  /** Watched addresses of one wallet. */
  watched: 5_000,
  /** Rows of one wallet's address book. */
  rows: 20_000,
  /** Characters of a wallet's name. */
  label: 80,
} as const

const isText = (value: unknown, longest: number): value is string =>
  typeof value === 'string' && value.length > 0 && value.length <= longest

const isListOf = <T>(value: unknown, most: number, isOne: (item: unknown) => item is T): value is T[] =>
  Array.isArray(value) && value.length <= most && value.every(isOne)

const isWif = (value: unknown) => isText(value, 80)
const isAddress = (value: unknown): value is string => isText(value, 40) && /^[1-9A-HJ-NP-Za-km-z]{25,35}$/.test(value)
const isTemplateId = (value: unknown) => isText(value, 64)
const isRole = (value: unknown) => value === 'native' || value === 'imported'
const isOrigin = (value: unknown) => ['quenrix', 'yours', 'tripcode', 'twetch', 'other'].some((one) => one === value)
const isPath = (value: unknown) => isText(value, 120) && /^m(\/\d+'?)*$/.test(value)

/** The checks for a wallet's optional fields. A field that fails its check is left out. */
const NOTES: [name: keyof WalletNotes, isGood: (value: unknown) => boolean][] = [
  // Keep even a very long passphrase: without it, the phrase opens a different, empty wallet.
  ['passphrase', (value) => isText(value, 10_000)],
  ['role', isRole],
  ['origin', isOrigin],
  ['identityPath', isPath],
  ['identityWif', isWif],
  ['extraWifs', (value) => isListOf(value, 50, isWif) && value.length > 0],
  ['templates', (value) => isListOf(value, 200, isTemplateId)],
]

function readSecret(entry: unknown): Secret | null {
  const [type, phrase, keys, watch] = ['type', 'phrase', 'keys', 'watch'].map((name) => pick(entry, name))
  if (type === 'phrase') return isText(phrase, 400) ? { type, phrase } : null
  if (type === 'keys') return isListOf(keys, BACKUP_LIMITS.keys, isWif) && keys.length > 0 ? { type, keys } : null
  if (type === 'watch')
    return isListOf(watch, BACKUP_LIMITS.watched, isAddress) && watch.length > 0 ? { type, watch } : null
  return null
}

function readWallet(entry: unknown): BackupWallet | null {
  const secret = readSecret(entry)
  if (!secret) return null
  const label = pick(entry, 'label')
  const addresses = pick(entry, 'addresses')
  const notes = NOTES.map(([name, isGood]) => [name, pick(entry, name), isGood] as const)
  return {
    label: (isText(label, BACKUP_LIMITS.label) && label.trim()) || 'Restored wallet',
    ...secret,
    ...Object.fromEntries(notes.flatMap(([name, value, isGood]) => (isGood(value) ? [[name, value]] : []))),
    ...(Array.isArray(addresses) && { addresses: addresses.filter(isKeyRow).slice(0, BACKUP_LIMITS.rows) }),
  }
}

/**
 * Reads a backup file, given as text or already parsed. Returns null for anything else, if there are too many wallets,
 * or if one of them has no valid secret.
 */
export function readBackup(input: unknown): BackupFile | null {
  const file = typeof input === 'string' ? parseJson(input) : input
  const entries = pick(file, 'wallets')
  const made = pick(file, 'made')
  if (pick(file, 'quenrix') !== BACKUP_MARK || pick(file, 'version') !== 1) return null
  if (!Array.isArray(entries) || entries.length > BACKUP_LIMITS.wallets) return null
  const wallets = entries.map(readWallet)
  if (!wallets.every((wallet) => wallet !== null)) return null
  return {
    quenrix: BACKUP_MARK,
    version: 1,
    made: typeof made === 'string' ? made : '',
    warning: BACKUP_WARNING,
    wallets,
  }
}
