// Remembers the balances that were checked last, so that the next check can tell whether anything changed.
import type { BalanceRow } from '#chain/explorer/rows.ts'
import { now } from '#common/clock.ts'
import { PEEK_REUSE_MS, PENDING_STALE_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'

/** Turns balances into a text that stays the same as long as none of them changes. */
export const balanceRowsSignature = (rows: readonly BalanceRow[]): string =>
  rows
    .filter(({ balance }) => balance?.confirmed || balance?.unconfirmed)
    .map(({ address, balance }) => `${address}:${balance?.confirmed || 0}/${balance?.unconfirmed || 0}`)
    .sort()
    .join('|')

/** Keeps the balances of a pass, so that the next check can compare with them. */
export function rememberBalances(wallet: MasterWallet, pass: ReadPass): void {
  if (pass.partial || pass.noRows || pass.rows.length === 0) return
  for (const row of pass.rows) wallet.peekRows.set(row.address, row)
  if (!wallet.dueAddresses().every((address) => wallet.peekRows.has(address))) return
  const rows = wallet.allAddresses().flatMap((address) => wallet.peekRows.get(address) ?? [])
  wallet.lastPeek = `${balanceRowsSignature(rows)}#${wallet.pendingSignature()}`
  if (!pass.fromPeek || pass.coldChecked) wallet.lastFullPeek = now()
}

/**
 * Returns the balances as the last check left them, or null if that check was too long ago or an address is missing.
 * Always returns null for a read that a screen asked for, or of only some wallets. The balances can only be used once.
 */
export function recentBalances(
  wallet: MasterWallet,
  addresses: readonly string[],
  pass: ReadPass,
): BalanceRow[] | null {
  const { peeked } = wallet
  if (pass.full || !peeked || now() - peeked.at > PEEK_REUSE_MS) return null
  wallet.peeked = null
  const known = new Map(peeked.rows.map((row) => [row.address, row]))
  const rows = addresses.map((address) => known.get(address))
  return rows.every((row) => row !== undefined) ? rows : null
}

/**
 * Unconfirmed satoshis at an address, below 0 when more leaves than arrives; 0 if that was never asked, or too long
 * ago.
 */
export function pendingOf(wallet: MasterWallet, address: string): number {
  const pending = wallet.pendingAt.get(address)
  return pending && now() - pending.at <= PENDING_STALE_MS ? pending.n : 0
}

export const pendingSignature = (wallet: MasterWallet): string =>
  [...wallet.pendingAt.keys()]
    .map((address) => [address, wallet.pendingOf(address)] as const)
    .filter(([, satoshis]) => satoshis !== 0)
    .map(([address, satoshis]) => `${address}:${satoshis}`)
    .sort()
    .join('|')
