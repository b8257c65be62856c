import type { MasterWallet } from '../master-wallet.ts'
import type { Chosen } from './describe.ts'

/** If fewer addresses than this seem worth reading, the first page reads the wallet's first addresses instead. */
const TOO_FEW = 3
const FIRST_ADDRESSES = 400

/**
 * Returns the addresses that the first page of the history reads: those known to be in use, and those whose coins were
 * read since the wallet was opened. If there are too few, returns the wallet's first addresses.
 */
export function liveAddresses(wallet: MasterWallet, { addresses, identities }: Chosen): string[] {
  const held = [wallet.utxos, wallet.ordinals, wallet.sigils, wallet.unknown, wallet.tokens].flatMap((list) =>
    (list as { address?: string }[]).flatMap(({ address }) => address ?? []),
  )
  const alive = new Set([
    ...wallet.activityAt,
    ...held,
    ...wallet.touched.keys(),
    ...wallet.coinScans.keys(),
    ...wallet.coinsReadAt.keys(),
    ...(wallet.lastReceive ? [wallet.lastReceive] : []),
    ...identities,
  ])
  const among = [...addresses].filter((address) => alive.has(address))
  return among.length < TOO_FEW ? [...addresses].slice(0, FIRST_ADDRESSES) : among
}
