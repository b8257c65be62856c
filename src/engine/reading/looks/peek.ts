// Checks only the balances, to find out whether it is worth reading the chain again.
import { type BalanceRow, told } from '#chain/explorer/rows.ts'
import { assertMainnetAddress } from '#chain/payments/address-check.ts'
import { satoshisIn } from '#chain/payments/spendable.ts'
import { now, timeSince } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import type { AddressExplained } from '#common/types/facade-wallet.ts'
import { FULL_PEEK_MS, PENDING_STALE_MS } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { balanceRowsSignature } from './balance-looks.ts'

/**
 * Returns whether the chain should be read again: a balance has changed, the last read was incomplete, or a token
 * payment has to be counted. Every few minutes, checks all addresses except most derived ones that hold nothing. In
 * between, checks only those where something is likely to happen.
 */
export async function peek(wallet: MasterWallet): Promise<boolean> {
  const isDue = timeSince(wallet.lastFullPeek) >= FULL_PEEK_MS
  const all = wallet.dueAddresses(isDue)
  if (all.length === 0) return false
  const full = isDue || !all.every((address) => wallet.peekRows.has(address))
  const asked = full ? all : wallet.hotAddresses()
  const called = new Set(asked)
  // If one address can't be read, the others still count.
  const [{ rows }] = await Promise.all([
    wallet.woc.balancesEach(asked),
    wallet.askPending(wallet.pendingWanted(true).filter((address) => !called.has(address))),
  ])
  if (rows.length === 0) return false
  notePending(wallet, rows)

  if (full) wallet.lastFullPeek = now()
  for (const row of rows) wallet.peekRows.set(row.address, row)
  const picture = wallet.allAddresses().flatMap((address) => wallet.peekRows.get(address) ?? [])
  wallet.peeked = { at: now(), rows: picture }
  const signature = `${balanceRowsSignature(picture)}#${wallet.pendingSignature()}`
  // The first read of the chain is still running, and will show this money. The next check notices what that read
  // misses.
  if (wallet.lastPeek === '' && wallet.refreshRun) return false
  const changed = wallet.lastPeek !== signature
  wallet.lastPeek = signature
  // The chain answers, so what could not be read last time can be read now. If only a part was missing, wait a few
  // minutes first: a single address may go on failing.
  const isReadable = wallet.refreshWarning !== null || timeSince(wallet.lastRefresh) >= FULL_PEEK_MS
  const isOpen = wallet.isUnread || wallet.assetsUnread.size > 0 || wallet.shortfall.length > 0
  return changed || (isOpen && isReadable) || wallet.movesNudge()
}

/** Notes the unconfirmed part of these balances, which then need not be asked for separately. */
export function notePending(wallet: MasterWallet, rows: readonly BalanceRow[]): void {
  const at = now()
  for (const { address, balance } of rows)
    if (balance) wallet.pendingAt.set(address, { n: balance.unconfirmed ?? 0, at })
}

/** Asks for the unconfirmed balances of the addresses. If that fails, keeps the balances that were known. */
export async function askPending(wallet: MasterWallet, addresses: readonly string[]): Promise<void> {
  if (addresses.length === 0) return
  const rows = await wallet.woc.pendingBalances(addresses).catch(() => null)
  if (!rows) return
  const at = now()
  for (const { address, unconfirmed } of rows) wallet.pendingAt.set(address, { n: unconfirmed, at })
  for (const [address, asked] of wallet.pendingAt)
    if (at - asked.at > PENDING_STALE_MS) wallet.pendingAt.delete(address)
}

/** What the chain says of an address, and what the wallet has loaded there. */
export async function explainAddress(wallet: MasterWallet, address: string): Promise<AddressExplained> {
  const key = wallet.lookupKey(address)
  const source = wallet.sources.find(({ id }) => id === key?.sourceId)
  const coins = wallet.utxos.filter((coin) => coin.address === address)
  const ask = async () => {
    // Send nothing but an address to the explorer: somebody may have pasted a phrase or a private key.
    assertMainnetAddress(address)
    const [row] = await wallet.woc.balances([address], 'now')
    // Fail if the balance could not be read. If it counted as 0, the money would later seem to have just arrived.
    if (!row?.balance) throw told(row) ?? new Failure('damaged', 'WhatsOnChain did not say what lies at this address.')
    return row.balance
  }
  const chain = await ask().then(
    ({ confirmed = 0, unconfirmed = 0 }) => ({
      chainConfirmed: confirmed,
      chainUnconfirmed: unconfirmed,
      chainError: null,
    }),
    (error: unknown) => ({ chainConfirmed: null, chainUnconfirmed: null, chainError: messageOf(error) }),
  )
  return {
    address,
    watched: key !== undefined,
    sourceId: key?.sourceId ?? null,
    label: source?.label ?? null,
    path: key?.path ?? null,
    ...chain,
    loaded: satoshisIn(coins),
    loadedCoins: coins.length,
    refreshWarning: wallet.refreshWarning,
  }
}
