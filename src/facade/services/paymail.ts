// The `paymail` group: payments to and from addresses like sam@example.com. Each export is a member.
import type { WaitingPaymail } from '#chains/paymail/paymail.ts'
import { looksLikePaymail } from '#common/addresses/paymail-address.ts'
import { unsureTxidOf } from '#common/errors.ts'
import { hearing } from '#common/paying/hearing.ts'
import type { PaymailFailed, PaymailTaken, TypedIn } from '#common/types/facade-services.ts'
import { payPerson } from '#engine/payments/sending/behind-lock.ts'
import { dropWaitingSave, saveQuietly } from '../saving.ts'
import { requireWallet } from '../session.ts'
import { identityAddress } from '../wallet/identity.ts'
import { keepPayee, payeeOf } from '../wallet/payees.ts'
import { paymailFor } from './payment-clients.ts'

/** Adds to the wallet what was paid to the user's own paymail addresses. Payments that fail go on waiting. */
export async function take(reader?: string): Promise<{ taken: PaymailTaken[]; failed: PaymailFailed[] }> {
  const { taken, failed } = await paymailFor(reader).take(keepPayers)
  const named = taken.map(({ txid, vout, satoshis, sender, note }) => ({
    txid,
    vout,
    satoshis,
    sender: paymailIn(sender),
    note: note ?? null,
  }))
  return {
    taken: named,
    failed: failed.map(({ payment: { txid, vout, satoshis }, why }) => ({ txid, vout, satoshis, why })),
  }
}

/** Payers write whatever they like as the sender. Screens would show "Mira" or "Quenrix" like a name that is known. */
const paymailIn = (sender: string | null | undefined) => (sender && looksLikePaymail(sender) ? sender : null)

/** Notes who paid, and saves that at once: the reader forgets it next. */
async function keepPayers(taken: readonly WaitingPaymail[]): Promise<void> {
  // If the wallet was locked in the meantime, this fails, and the reader names the payers again after the next unlock.
  requireWallet()
  for (const { txid, sender } of taken) {
    const name = paymailIn(sender)
    if (name && !payeeOf(txid)) keepPayee({ txid, name, address: null })
  }
  if (dropWaitingSave()) await saveQuietly('who paid')
}

export async function mine(reader?: string): Promise<string[]> {
  const client = paymailFor(reader)
  return client.mine((await identityAddress()).address)
}

export const send = async (reader: string | undefined, to: string, satoshis: number, typed: TypedIn = {}) =>
  payPerson(requireWallet(), { to, satoshis }, satoshis, () => pay(reader, to, satoshis, typed))

async function pay(reader: string | undefined, to: string, satoshis: number, { isExact }: TypedIn) {
  const client = paymailFor(reader)
  const isHeard = hearing()
  const [from] = await mine(reader).catch(() => [])
  const paid = (txid: string, name: string) => keepPayee({ txid, name, address: null })
  try {
    const options = { isExact, onSigned: paid, ...(from && { from }) }
    const sent = await client.send(String(to ?? ''), Number(satoshis), options, isHeard)
    paid(sent.txid, sent.to)
    return sent
  } catch (error) {
    const txid = unsureTxidOf(error)
    if (txid) paid(txid, to)
    throw error
  }
}
