// The ways to back up, and what each of them promises.
import { now } from '#common/clock.ts'
import { slugOf } from '#common/texts/short-text.ts'

export type BackupWay = 'words' | 'keys' | 'file' | 'locked'

export const BACKUP_WAYS: readonly { id: BackupWay; title: string; tag?: string; note: string }[] = [
  {
    id: 'words',
    title: 'Recovery phrase',
    note: 'The 12 or 24 words. Type them into Quenrix, or most BSV wallets, to get the wallet back.',
  },
  {
    id: 'keys',
    title: 'Private keys',
    note: 'The key for each address that holds money now, as WIF. Works in any BSV wallet.',
  },
  {
    id: 'file',
    title: 'Backup file',
    note: 'One file with everything: the words or keys, and every address, the ones apps paid you on too. Add it back with Add a wallet → Backup file. Not locked, so keep it offline.',
  },
  {
    id: 'locked',
    title: 'Locked backup file',
    tag: 'safest',
    note: 'The same file, locked with your Quenrix password. It opens only with that password.',
  },
]

export const BACKUP_BUTTONS: Readonly<Record<BackupWay, string>> = {
  words: 'Show the recovery phrase',
  keys: 'Show the private keys',
  file: 'Share the file',
  locked: 'Share the file',
}

/** What a shared text is called: "quenrix-savings-recovery-phrase-2026-12-20"; without a wallet's name it holds all. */
export function textFileName(wallet: string | undefined, way: BackupWay): string {
  const kind = way === 'words' ? 'recovery-phrase' : 'private-keys'
  return `quenrix-${wallet === undefined ? 'all' : slugOf(wallet)}-${kind}-${new Date(now()).toISOString().slice(0, 10)}`
}
