import type { MasterWallet } from '../master-wallet.ts'
import type { Chosen } from './describe.ts'

/** If fewer addresses than this are known to be in use, the first page reads the wallet's first addresses instead. */
const TOO_FEW = 3
const FIRST_ADDRESSES = 400

/**
 * Returns the addresses that the first page of the history reads before any others: those known to be in use, or the
 * wallet's first addresses if too few are known.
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
