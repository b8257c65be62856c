import type { MasterWallet } from '../master-wallet.ts'
import { busyAddresses } from '../reading/looks/hot-addresses.ts'
import type { Chosen } from './describe.ts'

/** If fewer addresses than this seem worth reading, the first page reads the wallet's first addresses instead. */
const TOO_FEW = 3
const FIRST_ADDRESSES = 400

/**
 * Returns the addresses that the first page of the history reads: those known to be in use. If there are too few,
 * returns the wallet's first addresses.
 */
export function liveAddresses(wallet: MasterWallet, { addresses, identities }: Chosen): string[] {
  const inUse = new Set([...wallet.activityAt, ...busyAddresses(wallet), ...identities])
  const among = [...addresses].filter((address) => inUse.has(address))
  return among.length < TOO_FEW ? [...addresses].slice(0, FIRST_ADDRESSES) : among
}
