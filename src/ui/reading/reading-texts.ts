// What the reading banner says.
import { withoutStop } from '#common/texts/without-stop.ts'
import type { ReadingStatus } from '#common/types/reading.ts'

/** Whether the reading is still going on. */
export const isActive = ({ finished, failed }: ReadingStatus): boolean => !finished && !failed

/** 65 seconds → "1:05". */
export const readingClock = (seconds: number): string =>
  `${Math.floor(seconds / 60)}:${String(Math.floor(seconds) % 60).padStart(2, '0')}`

/** How many percent are done, but at least `least`; undefined while the total is unknown. */
export const percentOf = (done: number, total: number, least: number): number | undefined =>
  total > 0 ? Math.min(100, Math.max(least, Math.round((done / total) * 100))) : undefined

const TITLES: Readonly<Record<string, string>> = {
  auto: 'Money moved: updating your wallet',
  resync: 'Resyncing your wallet',
}

export function readingTitle({ kind, label, failed, finished }: ReadingStatus): string {
  // A backup can bring several wallets at once; the label is then "3 wallets".
  const areSeveral = /^\d+ wallets$/.test(label)
  if (failed) return `Couldn't finish reading ${label || 'your wallet'}`
  if (finished) return areSeveral ? `Your ${label} are ready` : `${label || 'Your new wallet'} is ready`
  if (kind === 'new' && areSeveral) return `Reading your ${label}`
  if (kind === 'new' || kind === 'rescan')
    return `Reading your ${kind === 'new' ? 'new ' : ''}wallet${label && `: ${label}`}`
  return TITLES[kind] ?? 'Refreshing your wallet'
}

export function readingDetail(reading: ReadingStatus): string {
  const { failed, message, waiting } = reading
  if (failed) return `${withoutStop(failed)}. Resync tries again.`
  const after = isActive(reading) && waiting > 0 ? ` · ${waiting} more after this` : ''
  return `${message || 'Starting'}${after}`
}
