// Backups to be written down: recovery phrases, or the private keys of the addresses in use.
import { privateKeyForPath } from '#chain/keys/key-material.ts'
import { IDENTITY_KEY_PATH, IDENTITY_PATH } from '#chain/keys/key-paths.ts'
import { splitWifs, wifOf } from '#chain/keys/wif.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { KeyEntry, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { addressesInUse, needingTheirFile } from '../in-use.ts'
import { backupNote } from '../list.ts'

/**
 * Starts with two spaces to line up with the indented secrets above it.
 */
const MORE_IN_FILE =
  '  Some of what it holds came to addresses that this alone may not find again. Keep its backup file, too.'

type Which = 'all' | readonly string[]

/** The date in UTC, in words: "March 5, 2026". */
const backupDay = (date = new Date(now())): string =>
  date.toLocaleDateString('en-US', { timeZone: 'UTC', month: 'long', day: 'numeric', year: 'numeric' })

/** The phrases and imported keys of some wallets. */
export function backupWords(wallet: MasterWallet, which: Which): string {
  const needing = needingTheirFile(wallet)
  const parts = withSecrets(wallet, which).map((source) => [
    titleOf(source),
    ...secretsOf(source),
    ...(needing.has(source.id) ? [MORE_IN_FILE] : []),
  ])
  // Watching wallets among others are left out silently. It is refused only if no wallet with
  // secrets remains.
  if (parts.length === 0)
    throw new Failure('invalid', 'That wallet only watches addresses: it has no words or keys to back up.')
  return textOf(
    [
      `Quenrix wallet backup: recovery phrases (${backupDay()})`,
      'Anyone who has these words can take everything in these wallets. Keep them offline, and never send them to anyone.',
      `Another app finds the BSV of a Quenrix wallet only if you also give it the key path ${IDENTITY_PATH}.`,
    ],
    ...parts,
  )
}

/** The private keys of the addresses in use, and of the identity addresses. */
export function backupKeys(wallet: MasterWallet, which: Which): string {
  const used = addressesInUse(wallet)
  // The address given out last may not have been paid yet. Its key belongs in the text, because
  // money may still arrive there.
  if (wallet.lastReceive) used.add(wallet.lastReceive)
  const parts = withSecrets(wallet, which).map((source) => {
    const lines = keyLines(wallet, source, used)
    // Keeps a wallet without any lines from appearing as a bare title, which could look like a
    // failed backup.
    const nothing = '  Nothing at any of its addresses now. Keep its recovery phrase or the backup file.'
    return [titleOf(source), ...(lines.length > 0 ? lines : [nothing])]
  })
  if (parts.length === 0) throw new Failure('invalid', 'That wallet only watches addresses: it has no keys to back up.')
  return textOf(
    [
      `Quenrix wallet backup: private keys (${backupDay()})`,
      'Each line is an address and the private key (WIF) that spends what is there. Anyone who has a key can take what is',
      'at its address. These cover the addresses in use today; for money that comes to a new address later, keep the',
      'recovery phrase or the backup file too.',
    ],
    ...parts,
  )
}

/**
 * The wallet must also have its key material loaded, because keyLines derives the private keys
 * from it.
 */
const withSecrets = (wallet: MasterWallet, which: Which): WalletSource[] =>
  wallet.backupSources(which).filter(({ id, kind }) => kind !== 'watch' && wallet.material.has(id))

const titleOf = (source: WalletSource): string => source.label + backupNote(source)

/**
 * Puts one blank line between parts and exactly one newline at the end. A part of two lines and a
 * part of one line give two lines, a blank one, and the last.
 */
const textOf = (...parts: readonly string[][]): string =>
  `${parts
    .map((lines) => lines.join('\n'))
    .join('\n\n')
    .trimEnd()}\n`

/**
 * Lists everything needed to rebuild the keys, one text to a line. The passphrase, the extra keys
 * and the identity key get lines of their own, because the words alone do not give them.
 */
function secretsOf({ kind, secret, passphrase, extraWifs = [], identityWif }: WalletSource): string[] {
  const indented = (texts: readonly string[]) => texts.map((text) => `  ${text}`)
  return [
    ...indented(kind === 'wif' ? splitWifs(secret) : [secret]),
    ...(passphrase ? [`  Passphrase: ${passphrase}`] : []),
    ...(extraWifs.length > 0 ? ['  And these keys, which the words do not make:', ...indented(extraWifs)] : []),
    ...(identityWif ? [`  Identity key: ${identityWif}`] : []),
  ]
}

/**
 * Gives one line for each key entry worth writing down, and none for the others. The identity
 * address and the entry at IDENTITY_KEY_PATH are included even if they are not in use.
 */
function keyLines(wallet: MasterWallet, { id, keys }: WalletSource, used: ReadonlySet<string>): string[] {
  const material = wallet.material.get(id)
  const identity = wallet.identityAddressOf(id)
  const line = ({ address, path, compressed }: KeyEntry): string[] => {
    if (!material || !(used.has(address) || address === identity || path === IDENTITY_KEY_PATH)) return []
    try {
      // Only an explicit false gives the uncompressed form; a missing flag counts as compressed.
      // The form matters, because the same key has a different address in each: a paper key held
      // in both forms gets two lines with different WIFs.
      return [`  ${address}  ${wifOf(privateKeyForPath(material, path), compressed !== false)}`]
    } catch {
      // No key of this wallet lies at that path.
      return []
    }
  }
  return keys.flatMap(line)
}
