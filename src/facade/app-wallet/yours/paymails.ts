// When a page pays paymails, tells their hosts of the payment. Otherwise, the payees could not find the money. The
// hosts are noted before the wallet pays. If one of them does not answer, the app tells it later.
import { handPaymailPayment } from '#chains/paymail/hand-over.ts'
import { forgetUntold, keepUntold, leftUntold, requireRoomFor, type UntoldPaymail } from '#chains/paymail/untold.ts'
import { now } from '#common/clock.ts'
import { isUnpaid } from '#common/errors.ts'
import type { PaidBefore } from '../unheard-payments.ts'
import { type BuiltPayment, shown, type YoursState } from './state.ts'

const untoldOf = ({ wallet }: YoursState, site: string, { paymails, txid }: BuiltPayment): UntoldPaymail[] =>
  paymails.map((destination) => ({
    payer: shown(wallet.identityRootKey()).pubKey,
    wish: site,
    destination,
    metadata: { note: `Sent with Quenrix for ${site}`.slice(0, 200) },
    txid,
    at: now(),
    heard: true,
  }))

/** Notes which hosts have to be told, then sends the payment. `wish` names the page's request. */
export async function sendNoted(
  yours: YoursState,
  site: string,
  payment: BuiltPayment,
  wish: string,
): Promise<PaidBefore> {
  const untold = untoldOf(yours, site, payment)
  try {
    for (const one of untold) {
      requireRoomFor(one)
      keepUntold(one)
    }
    return await yours.wallet.commitPrepared(payment.reference, wish)
  } catch (error) {
    if (isUnpaid(error)) untold.forEach(forgetUntold)
    throw error
  }
}

/** Tells the hosts that have not heard of this payment yet. */
export function tellPaymails({ wallet }: YoursState, { txid, rawTx }: PaidBefore): void {
  const payer = shown(wallet.identityRootKey()).pubKey
  for (const one of leftUntold(payer)) if (one.txid === txid) void tell(one, rawTx)
}

async function tell(payment: UntoldPaymail, rawTx: string): Promise<void> {
  const { told } = await handPaymailPayment(payment.destination, { rawTx }, payment.metadata)
  if (told) forgetUntold(payment)
}
