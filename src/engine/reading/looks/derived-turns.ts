// Web pages can derive thousands of keys, and any of them may be paid one day. Asking about all of them each time would
// delay the user's own money by minutes. So each check of the balances leaves out most derived keys that hold nothing:
// it only includes the newest of them, and some of the others in turn.
import { isDerived } from '#chain/discovery/address-book.ts'
import { DEPOSIT_PATHS, DERIVED_NEWEST, DERIVED_TURN } from '../../limits.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import { busyAddresses } from './hot-addresses.ts'

/** Returns the addresses whose balances to ask for. `advance` moves on to the next turn. */
export function dueAddresses(wallet: MasterWallet, advance = false): string[] {
  const all = wallet.allAddresses()
  if (all.length <= DERIVED_NEWEST + DERIVED_TURN) return all
  const busy = busyAddresses(wallet)
  const isQuiet = (address: string) => {
    const key = wallet.lookupKey(address)
    return key && isDerived(key) && !DEPOSIT_PATHS.has(key.path) && !busy.has(address) && !wallet.held.has(address)
  }
  const quiet = all.filter(isQuiet)
  const older = quiet.slice(0, -DERIVED_NEWEST)
  if (older.length <= DERIVED_TURN) return all

  if (advance) wallet.derivedTurn += DERIVED_TURN
  const start = wallet.derivedTurn % older.length
  const resting = new Set(older)
  for (const address of [...older.slice(start), ...older].slice(0, DERIVED_TURN)) resting.delete(address)
  return all.filter((address) => !resting.has(address))
}
