// The `pay` group: payments from person to person. Each export is a member.
import type { Payee, WaitingPayment } from '#common/types/facade-services.ts'
import { peerPayFor } from './payment-clients.ts'

export const send = async (
  reader: string | undefined,
  to: string,
  satoshis: number,
): Promise<{ to: Payee; amount: number }> => peerPayFor(reader).send(to, satoshis)

export const waiting = async (reader?: string): Promise<WaitingPayment[]> => peerPayFor(reader).waiting()

export const accept = async (reader: string | undefined, payment: WaitingPayment): Promise<unknown> =>
  peerPayFor(reader).accept(payment)

/** Sends it back. */
export const decline = async (reader: string | undefined, payment: WaitingPayment): Promise<unknown> =>
  peerPayFor(reader).decline(payment)
