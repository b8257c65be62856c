import { messageOf } from '#common/errors.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'

/** What is known of the wallet on this device before a password is typed. */
export interface WalletFile {
  exists: boolean
  hint: VaultFile['hint'] | null
  /** The copy kept before the last save. */
  backup: 'there' | 'bad' | 'missing'
  /** What happened when a save was cut short. */
  mended: string | null
  /** Why the file cannot be read. */
  trouble: string | null
  /** Set when the wallet is open in another tab. */
  elsewhere: string | null
}

const UNREADABLE: WalletFile = {
  exists: true,
  hint: null,
  backup: 'missing',
  mended: null,
  trouble: null,
  elsewhere: null,
}

/** Looks at the wallet file. If it cannot be read, `trouble` says why. */
export async function readWalletFile(): Promise<WalletFile> {
  try {
    const { exists, hint, hasBackup, mended, unreadable, backup, elsewhere } = await window.quenrix.vault.status()
    return {
      exists,
      hint,
      backup: hasBackup ? 'there' : (backup ?? 'missing'),
      mended: mended || null,
      trouble: unreadable || null,
      elsewhere: elsewhere || null,
    }
  } catch (error) {
    return { ...UNREADABLE, trouble: messageOf(error) }
  }
}

/** "Quenrix, Savings and 2 more are locked." */
export function lockedLine(hint: WalletFile['hint']): string | null {
  const [first, second, ...others] = hint?.labels ?? []
  if (!first) return null
  if (!second) return `${first} is locked.`
  return others.length > 0
    ? `${first}, ${second} and ${others.length} more are locked.`
    : `${first} and ${second} are locked.`
}
