import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { type NetworkPayee, networkOutputs, type PriceAnswer } from '#chain/payments/network-split.ts'
import { Failure } from '#common/errors.ts'
import type { WithState } from '#common/types/facade.ts'
import type { ExtraOutput, OnSigned, SendRequest, SendResult } from '#common/types/payments.ts'
import { checkStillInFront } from '../signer.ts'

export type { PriceAnswer }

/** What is bought, and by whom. Without this, two payments of the same amount could be mistaken for one. */
interface Purpose {
  kind: 'board' | 'mint'
  of: string | number
  /** The address of the buyer's identity. */
  by: string
  /** What the history calls it. */
  called?: string
}

/** Builds one payment to all addresses that the network names, with some extra outputs. */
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

/** Pays a price to the addresses that the network names in its answer. */
export async function payNetwork(
  answer: PriceAnswer | null | undefined,
  price: number,
  { kind, of, by, called }: Purpose,
  extraOutputs: readonly ExtraOutput[] = [],
  onSigned?: OnSigned,
): Promise<WithState<SendResult>> {
  const payment = paymentTo(networkOutputs(answer, price), extraOutputs)
  await agreeToNetwork(kind, answer, price)
  await checkStillInFront(by)
  return window.quenrix.wallet.send({
    ...payment,
    ...(onSigned && { onSigned }),
    ...(called && { called }),
    purpose: `${kind} ${of}`,
  })
}
