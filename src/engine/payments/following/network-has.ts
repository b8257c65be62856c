import { jungleBusHas } from '#chain/explorer/jungle-bus.ts'
import type { Lane } from '#chain/explorer/scheduler.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/**
 * Whether the network has a payment; null when that cannot be said. One service that knows it is enough for a yes. For a no two
 * must miss it: each lags behind at times, and who hears that nothing was paid pays again.
 */
export async function networkHas({ woc, net }: MasterWallet, txid: string, lane: Lane): Promise<boolean | null> {
  const known = await woc.txKnown(txid, lane)
  if (known || net !== 'main') return known
  const also = await jungleBusHas(txid).catch(() => null)
  return also || (also === false && known === false ? false : null)
}
