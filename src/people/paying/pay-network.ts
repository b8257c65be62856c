import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { type NetworkPayee, networkOutputs, type PriceAnswer } from '#chain/payments/network-split.ts'
import { Failure } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { ExtraOutput, OnSigned, SendRequest, SendResult } from '#common/types/payments.ts'
import { checkStillInFront } from '../signer.ts'

export type { PriceAnswer }

/** What a payment to the network is for, so that equal payments for two different things are not taken for one. */
interface Purpose {
  kind: 'board' | 'mint'
  of: string | number
  /** The identity address of the person who pressed, and who gets what is bought. */
  by: string
}

/** One payment to everyone whom the network wants paid, with the extra outputs. */
export function paymentTo(
  [first, ...others]: readonly NetworkPayee[],
  extraOutputs: readonly ExtraOutput[],
): SendRequest {
  if (!first) throw new Failure('refused', 'The network did not say where to pay. Nothing was spent.')
  return {
    to: first.address,
    satoshis: first.sats,
    extraOutputs: [...others.map(({ address, sats }) => ({ to: address, satoshis: sats })), ...extraOutputs],
  }
}

/** Pays a price to the addresses in the reader's answer, with the extra outputs in the same payment. */
export async function payNetwork(
  answer: PriceAnswer | null | undefined,
  price: number,
  { kind, of, by }: Purpose,
  extraOutputs: readonly ExtraOutput[] = [],
  onSigned?: OnSigned,
): Promise<WithState<SendResult>> {
  const payment = paymentTo(networkOutputs(answer, price), extraOutputs)
  await agreeToNetwork(kind, answer, price)
  await checkStillInFront(by)
  return window.quenrix.wallet.send({
    ...payment,
    ...(onSigned && { onSigned }),
    purpose: `${kind} ${of}`,
  })
}
