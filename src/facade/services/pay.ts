// The `pay` group: payments from person to person. Each export is a member.
import { addressOf } from '#chain/keys/address.ts'
import { fromHex } from '#common/bytes.ts'
import { shortId } from '#common/texts/short-text.ts'
import type { Payee, TypedIn, WaitingPayment } from '#common/types/facade-services.ts'
import { payPerson } from '#engine/payments/sending/behind-lock.ts'
import { requireWallet } from '../session.ts'
import { identityAddress } from '../wallet/identity.ts'
import { keepPayee } from '../wallet/payees.ts'
import { nameUntold, peerPayFor, subjectOf } from './payment-clients.ts'

export const send = async (
  reader: string | undefined,
  to: string,
  satoshis: number,
  { isExact }: TypedIn = {},
): Promise<{ to: Payee; amount: number; before?: number }> =>
  payPerson(requireWallet(), { to, satoshis }, satoshis, () =>
    peerPayFor(reader).send(
      to,
      satoshis,
      (txid, { name, identityKey }) =>
        keepPayee({ txid, name: name ?? shortId(to.trim()), address: addressOf(fromHex(identityKey)) }),
      isExact,
    ),
  )

export async function waiting(reader?: string): Promise<WaitingPayment[]> {
  const client = peerPayFor(reader)
  nameUntold((await identityAddress()).pub)
  return client.waiting()
}

export async function accept(reader: string | undefined, payment: WaitingPayment): Promise<unknown> {
  const client = peerPayFor(reader)
  // Do this first, so that it is saved together with the money. After that, the message with the sender is deleted.
  keepSender(payment, subjectOf(payment.token.transaction))
  return client.accept(payment)
}

const keepSender = ({ sender }: WaitingPayment, txid: string): void =>
  keepPayee({ txid, name: '', address: addressOf(fromHex(sender)) })

/**
 * Sends a payment back, less the fees. If hardly anything would be left, or if the payment does not pay this wallet,
 * only takes it off the list, and returns false.
 */
export const decline = async (reader: string | undefined, payment: WaitingPayment): Promise<unknown> =>
  peerPayFor(reader).decline(payment, (txid) => keepSender(payment, txid))
