// The texts, amounts and icons of the lines in the wallet's history.
import { bsvDecimalText, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { IconName } from '#ui/icon.tsx'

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

function activityTitle(line: ActivityEntry): string {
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

/**
 * The address of the person at the other end of a payment; null if it is unknown. For money that came in,
 * `counterparty` is only somebody else whom the same transaction paid: a stranger could choose a friend of the user.
 */
export const partnerOf = ({ kind, who, counterparty }: ActivityEntry): string | null =>
  who ? who.address : kind === 'sent' ? counterparty : null

/**
 * Returns the title of a history line, and the texts below the title. The title of a single payment is the person's
 * name or the address that was paid, if either is known.
 */
export function activityWords(line: ActivityEntry, known: string | undefined): { title: string; about: string[] } {
  const title = activityTitle(line)
  const { kind, group, count = 1, detail, counterparty, who } = line
  // "The house" is the network, which pays for records such as posts. Don't say so of a piece or a token that came in:
  // nobody knows who paid for that.
  const house = line.house && group === 'record'
  const person = known ?? (who?.name || undefined)
  if (count === 1 && (title === 'Sent' || title === 'Received')) {
    if (person) return { title: person, about: [title] }
    if (kind === 'sent' && counterparty) return { title: `to ${shortMiddle(counterparty)}`, about: [title] }
  }
  return { title, about: [detail, house && 'the house paid'].filter((text) => typeof text === 'string') }
}

export function activitySign({ fold, group, kind }: ActivityEntry): IconName {
  if (fold === 'click-in') return 'receive'
  if (group === 'record') return 'edit'
  if (group === 'token') return 'coins'
  if (group === 'ordinal') return 'picture'
  return SIGNS[kind] ?? 'chain'
}

const SIGNS: Partial<Record<ActivityEntry['kind'], IconName>> = { received: 'receive', sent: 'send', self: 'swap' }

/**
 * The amount that a line moved, in BSV and in dollars: "+0.5" and "+$10.00". `usd` is null without a price. Returns
 * null if the line moved no money, or if the amount is unknown.
 */
export function activityAmount({ delta, unpriced }: ActivityEntry, usdPerBsv?: number) {
  if (unpriced || delta === 0) return null
  const sign = delta > 0 ? '+' : '−'
  const size = Math.abs(delta)
  const worth = usdPerBsv === undefined ? null : formatUsd((size / SATS_PER_BSV) * usdPerBsv)
  return {
    bsv: sign + bsvDecimalText(size),
    // The text "under $0.01" gets no plus or minus.
    usd: worth && (worth.startsWith('$') ? sign + worth : worth),
  }
}
