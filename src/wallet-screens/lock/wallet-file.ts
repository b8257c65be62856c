import { messageOf } from '#common/errors.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'

/** What the app knows about the wallet on this device while it is locked. */
export interface WalletFile {
  exists: boolean
  hint: VaultFile['hint'] | null
  /** The copy of the wallet file from before the last save. */
  backup: 'there' | 'bad' | 'missing'
  /** A text for the user if a save was interrupted. */
  mended: string | null
  /** Why the wallet file can't be read; null if nothing is wrong with it. */
  trouble: string | null
  /** A text for the user if the wallet is open in another tab. */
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

/** Says which wallets are locked: "Quenrix, Savings and 2 more are locked." */
export function lockedLine(hint: WalletFile['hint']): string | null {
  const [first, second, ...others] = hint?.labels ?? []
  if (!first) return null
  if (!second) return `${first} is locked.`
  return others.length > 0
    ? `${first}, ${second} and ${others.length} more are locked.`
    : `${first} and ${second} are locked.`
}
