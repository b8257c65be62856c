import { ANSWER_MS } from '#chain/broadcast/patience.ts'
import { jungleBusHas } from '#chain/explorer/jungle-bus.ts'
import type { Lane } from '#chain/explorer/scheduler.ts'
import { within } from '#common/clock.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/**
 * Returns whether the network has a payment; null if that is uncertain. One service that knows the payment is enough
 * for a yes. For a no on the main network, two services must agree: each of them lags behind at times, and users who
 * hear that nothing was paid pay again.
 */
export async function networkHas({ woc, net }: MasterWallet, txid: string, lane: Lane): Promise<boolean | null> {
  if (net !== 'main') return woc.txKnown(txid, lane)
  const askOther = () => jungleBusHas(txid).catch(() => null)
  if (lane !== 'now') {
    const known = await woc.txKnown(txid, lane)
    return known || eitherSays(known, await askOther())
  }
  // Somebody is waiting: ask both at once, take the first yes, and wait for neither for long.
  const known = within(ANSWER_MS, woc.txKnown(txid, lane), null)
  const other = within(ANSWER_MS, askOther(), null)
  const both = Promise.all([known, other]).then(([one, two]) => eitherSays(one, two))
  return Promise.race([known, other].map(async (answer) => (await answer) || both))
}

const eitherSays = (one: boolean | null, other: boolean | null): boolean | null =>
  one || other || (one === false && other === false ? false : null)
