// What goes on by itself as long as a wallet is open.
import { followPayments } from '#chains/evm/follow.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { forgetReaderSessions } from '#people/reader/session.ts'
import { keepAddressBooks } from './address-books.ts'
import { openToPages } from './app-wallet/opened.ts'
import { advertiseMailboxSoon } from './mailbox-ad.ts'
import { startAutoRefresh } from './reading/auto-refresh.ts'
import { tellPayeesSoon } from './services/tell-payees.ts'

/**
 * Starts everything that runs while this wallet is open. The returned function ends it, except the automatic refresh,
 * which rests while no wallet is open.
 */
export function startWork(engine: MasterWallet): () => void {
  startAutoRefresh()
  const ends = [
    openToPages(engine),
    keepAddressBooks(engine),
    tellPayeesSoon(engine),
    advertiseMailboxSoon(engine),
    followPayments(),
    () => engine.end(),
    forgetReaderSessions,
  ]
  return () => {
    for (const end of ends) end()
  }
}
