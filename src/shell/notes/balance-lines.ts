// The lines that explain a balance, such as "0.5 ready to spend".
import { plainErrorText } from '#common/errors.ts'
import { formatBsv } from '#common/texts/money.ts'
import type { HeldLock, PublicSource, ShortfallEntry, WalletState } from '#common/types/wallet.ts'
import type { ShownSummary } from '../phone/wallets/shown-wallets.ts'

/**
 * The line "ready to spend" is left out if its amount differs from the balance by no more than this many satoshis.
 * Money that is still being read doesn't count.
 */
const UNTOLD = 1000

interface BalanceLine {
  key: 'reading' | 'ready' | 'incoming' | 'missing' | 'held' | 'collectibles' | 'warning'
  before?: string
  /** An amount in BSV. */
  amount?: string
  after: string
  warns?: boolean
}

export function balanceLines(
  wallet: Pick<WalletState, 'shortfall' | 'held' | 'collectiblesReading' | 'refreshWarning'>,
  { total, reading, spendable, unconfirmed, pendingChange }: ShownSummary,
): BalanceLine[] {
  const incoming = unconfirmed - pendingChange
  const lines: (BalanceLine | false)[] = [
    reading > 0 && { key: 'reading', amount: formatBsv(reading), after: ' found, its coins being read' },
    Math.abs(total - reading - spendable) > UNTOLD && {
      key: 'ready',
      amount: formatBsv(spendable),
      after: ' ready to spend',
    },
    incoming > 0 && { key: 'incoming', amount: formatBsv(incoming), after: ' incoming' },
    wallet.shortfall.length > 0 && {
      key: 'missing',
      before: '⚠ ',
      amount: formatBsv(missingIn(wallet.shortfall)),
      after: ' BSV didn’t load',
      warns: true,
    },
    wallet.held.length > 0 && {
      key: 'held',
      before: 'ℹ ',
      amount: formatBsv(heldInLocks(wallet.held)),
      after: ' BSV in a lock you share',
    },
    wallet.collectiblesReading === true && { key: 'collectibles', after: ' collectibles updating' },
    Boolean(wallet.refreshWarning) && {
      key: 'warning',
      after: `⚠ ${plainErrorText(wallet.refreshWarning ?? '')}`,
      warns: true,
    },
  ]
  return lines.filter((line) => line !== false)
}

export const missingIn = (shortfall: readonly ShortfallEntry[]): number =>
  shortfall.reduce((sum, { missing }) => sum + missing, 0)

/**
 * Adds up the money in shared locks. The list contains a lock once for each of the wallet's addresses in it, so count
 * each lock only once.
 */
const heldInLocks = (held: readonly HeldLock[]): number =>
  [...new Map(held.map(({ script, sats }) => [script, sats])).values()].reduce((sum, sats) => sum + sats, 0)

/** Returns the places where money was found: "1Abcdefg…wxyz in “Main” and 1Bcdefgh…xyza in “Old” and 1 more". */
export function placesText(
  entries: readonly { address: string; sourceId: string }[],
  sources: readonly Pick<PublicSource, 'id' | 'label'>[],
): string {
  const places = entries.map(({ address, sourceId }) => {
    const label = sources.find(({ id }) => id === sourceId)?.label
    return `${address.slice(0, 8)}…${address.slice(-4)}${label ? ` in “${label}”` : ''}`
  })
  const more = places.length - 2
  return places.slice(0, 2).join(' and ') + (more > 0 ? ` and ${more} more` : '')
}
