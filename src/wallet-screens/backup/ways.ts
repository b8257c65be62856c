// The kinds of backup that the user can choose, with their texts.
import { now } from '#common/clock.ts'
import { slugOf } from '#common/texts/short-text.ts'
import type { IconName } from '#ui/icon.tsx'
import { hasPhraseLength } from '../phrase/word-count.ts'

export type BackupWay = 'words' | 'keys' | 'file' | 'locked'

export const BACKUP_WAYS: readonly { id: BackupWay; title: string; tag?: string; note: string; icon: IconName }[] = [
  {
    id: 'words',
    title: 'Recovery phrase',
    icon: 'words',
    note: 'The 12 or 24 words. Type them into Quenrix to get the wallet back. Other wallets may not find its money by them: for those, take the private keys.',
  },
  {
    id: 'locked',
    title: 'Locked backup file',
    tag: 'safest',
    icon: 'lock',
    note: 'Locked with your Quenrix password. It opens only with that password: if you forget it, this file cannot help. If you back up everything, your letters, sites, poll codes, small apps and home come along, too.',
  },
  {
    id: 'file',
    title: 'Backup file',
    icon: 'file',
    note: 'The words or keys of every wallet you choose, and every address, the ones apps paid you on too. Add it back with Add a wallet → Backup file. Not locked, so keep it offline.',
  },
  {
    id: 'keys',
    title: 'Private keys',
    icon: 'key',
    note: 'The key for each address that holds money now, as WIF. Works in any BSV wallet.',
  },
]

export const BACKUP_BUTTONS: Readonly<Record<BackupWay, string>> = {
  words: 'Show the recovery phrase',
  keys: 'Show the private keys',
  file: 'Share the file',
  locked: 'Share the file',
}

/**
 * The file name for a backup as text: "quenrix-savings-recovery-phrase-2026-12-20". `wallet` is undefined if the text
 * holds all wallets.
 */
export function textFileName(wallet: string | undefined, way: BackupWay): string {
  const kind = way === 'words' ? 'recovery-phrase' : 'private-keys'
  return `quenrix-${wallet === undefined ? 'all' : slugOf(wallet)}-${kind}-${new Date(now()).toISOString().slice(0, 10)}`
}

/**
 * Finds the recovery phrase in a backup's text. `more` says whether more has to be kept with it, such as a passphrase.
 * null if there is no phrase, or more than one.
 */
export function phraseIn(text: string): { phrase: string; more: boolean } | null {
  const lines = text.split('\n').map((line) => line.trim())
  const isPhrase = (line: string) => /^[a-z]+( [a-z]+)+$/.test(line) && hasPhraseLength(line)
  const [phrase, another] = lines.filter(isPhrase)
  if (!phrase || another) return null
  return { phrase, more: lines.slice(lines.indexOf(phrase) + 1).some(Boolean) }
}
