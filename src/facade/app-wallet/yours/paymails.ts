// The paymails that a page pays. Without a word to their hosts nobody finds the money, so who must be told is kept from before
// it is spent; what cannot be told at once, the app's own paymail client tells later.
import { handPaymailPayment } from '#chains/paymail/hand-over.ts'
import { forgetUntold, keepUntold, requireRoomFor, type UntoldPaymail } from '#chains/paymail/untold.ts'
import { now } from '#common/clock.ts'
import { isUnpaid } from '#common/errors.ts'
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

/** Sends the payment and has its paymails told; `isAgain` for one that may be out, whose paymails are kept already. */
export async function sendAndTell(
  yours: YoursState,
  site: string,
  payment: BuiltPayment,
  isAgain: boolean,
): Promise<{ txid: string; rawTx: string }> {
  const untold = untoldOf(yours, site, payment)
  try {
    if (!isAgain)
      for (const one of untold) {
        requireRoomFor(one)
        keepUntold(one)
      }
    const sent = await yours.wallet.commitPrepared(payment.reference)
    for (const one of untold) void tell(one, sent.rawTx)
    return sent
  } catch (error) {
    if (isUnpaid(error)) untold.forEach(forgetUntold)
    throw error
  }
}

async function tell(payment: UntoldPaymail, rawTx: string): Promise<void> {
  const { told } = await handPaymailPayment(payment.destination, { rawTx }, payment.metadata)
  if (told) forgetUntold(payment)
}
