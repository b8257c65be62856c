// One line of the history in words and signs.
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import type { ActivityEntry } from '#common/types/activity.ts'

/** Which lines each filter of the history keeps. */
export const ACTIVITY_FILTERS = {
  all: { name: 'All', keeps: () => true },
  money: { name: 'Money', keeps: ({ group }: ActivityEntry) => !group || group === 'money' },
  record: { name: 'Posts and more', keeps: ({ group }: ActivityEntry) => group === 'record' },
  ordinal: {
    name: 'Ordinals and coins',
    keeps: ({ group }: ActivityEntry) => group === 'ordinal' || group === 'token',
  },
} as const

export type ActivityFilter = keyof typeof ACTIVITY_FILTERS

export function activityTitle(line: ActivityEntry): string {
  const { what, kind, small, count = 1, ordinalsIn, ordinalsOut } = line
  if (what) return what
  const times = (n: number) => (n > 1 ? ` ×${n}` : '')
  switch (kind) {
    case 'received':
      return small && count > 1 ? `${count} small payments in` : 'Received'
    case 'sent':
      return 'Sent'
    case 'self':
      return count > 1 ? `${count} small moves within the wallet` : 'Moved within the wallet'
    case 'ordinal-in':
      return `Ordinal received${times(ordinalsIn)}`
    case 'ordinal-out':
      return `Ordinal sent${times(ordinalsOut)}`
    default:
      return 'Transaction (could not read every part yet)'
  }
}

export function activityGlyph({ fold, group, kind }: ActivityEntry): string {
  if (fold === 'click-in' || fold === 'click-own') return '✦'
  if (group === 'record') return '✎'
  if (group === 'token') return '◎'
  if (kind === 'ordinal-in') return '◈↓'
  if (kind === 'ordinal-out') return '◈↑'
  if (group === 'ordinal') return '◈'
  return { received: '↓', sent: '↑', self: '↔', record: '·', unknown: '·' }[kind]
}

/** "+0.5" and what that is worth; null for a line that moved no money, or nobody knows how much. */
export function activityAmount({ delta, unpriced }: ActivityEntry, usdPerBsv?: number) {
  if (unpriced || delta === 0) return null
  const sign = delta > 0 ? '+' : '−'
  const size = Math.abs(delta)
  return {
    bsv: sign + formatBsv(size),
    usd: usdPerBsv === undefined ? null : sign + formatUsd((size / SATS_PER_BSV) * usdPerBsv),
  }
}
