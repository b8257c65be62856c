import { messageOf } from '#common/errors.ts'
import type { VaultFile } from '#common/types/wallet-file.ts'
import { reportFailure } from '../reporting.ts'
import { vaultStore } from './device.ts'
import { inSaveQueue } from './queue.ts'
import { type Opened, VaultUnreadable } from './store.ts'

const MENDED = {
  backup:
    'The last save on this phone was cut short, so your wallet opened from the copy kept before it. Open it as usual. A change made in the moment before it stopped may need doing again.',
  next: 'The last save on this phone stopped partway. Its new copy was whole, so your wallet opened from that and nothing was lost.',
}

/** Which copy was opened because the wallet file was damaged. The next unlock sets this back to null. */
let mendedFrom: keyof typeof MENDED | null = null
let reportSent = false

export const mendedText = (): string | null => (mendedFrom ? MENDED[mendedFrom] : null)

export function forgetMended(): void {
  mendedFrom = null
}

/** Reads the sealed wallet file of this device, and mends it if a save was cut short. Returns null if there is none. */
export async function openVaultFile(use?: Parameters<typeof vaultStore.open>[0]): Promise<VaultFile | null> {
  const opened = await inSaveQueue(() => vaultStore.open(use))
  if (opened?.why !== undefined) {
    mendedFrom = opened.from === 'backup' ? 'backup' : 'next'
    reportOnce('vault: opened the copy beside it', () => JSON.stringify(mendReport(opened)))
  }
  return opened?.file ?? null
}

export const reportUnreadable = (error: unknown): void =>
  reportOnce('vault: unreadable', () =>
    error instanceof VaultUnreadable
      ? JSON.stringify({ why: error.why, size: sizeBucket(error.size), backup: error.backup })
      : messageOf(error),
  )

function reportOnce(where: string, message: () => string): void {
  if (reportSent) return
  reportSent = true
  reportFailure(where, message())
}

const SIZES: readonly (readonly [below: number, bucket: string])[] = [
  [0, 'unknown'],
  [1, 'empty'],
  [100_000, 'under 100 KB'],
  [1_000_000, '100 KB-1 MB'],
  [5_000_000, '1-5 MB'],
  [20_000_000, '5-20 MB'],
]

const sizeBucket = (size: number): string => SIZES.find(([below]) => size < below)?.[1] ?? '20 MB+'

/** If a damaged file ends at a multiple of one of these sizes, the disk cut it off, not the app. */
const BOUNDARIES: readonly (readonly [bytes: number, name: string])[] = [
  [1_048_576, '1 MiB'],
  [65_536, '64 KiB'],
  [4_096, '4 KiB'],
]

function mendReport({ why, size = -1, from, mended, copySize = 0 }: Opened) {
  const share = Math.min(100, 5 * Math.round((20 * size) / copySize))
  return {
    why,
    size: sizeBucket(size),
    from,
    mended,
    ofCopy: size < 0 || copySize === 0 ? 'unknown' : `${share}%`,
    boundary: (size > 0 && BOUNDARIES.find(([bytes]) => size % bytes === 0)?.[1]) || 'none',
  }
}
