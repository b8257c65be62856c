// The `paymail` group: payments to and from addresses like sam@example.com. Each export is a member.
import type { PaymailFailed, PaymailTaken } from '#common/types/facade-services.ts'
import { identityAddress } from '../wallet/identity.ts'
import { paymailFor } from './payment-clients.ts'

/** Takes in what was sent to the user's own addresses. */
export async function take(reader?: string): Promise<{ taken: PaymailTaken[]; failed: PaymailFailed[] }> {
  const { taken, failed } = await paymailFor(reader).take()
  return {
    taken: taken.map(({ txid, vout, satoshis, sender, note }) => ({
      txid,
      vout,
      satoshis,
      sender: sender ?? null,
      note: note ?? null,
    })),
    failed: failed.map(({ payment: { txid, vout, satoshis }, why }) => ({ txid, vout, satoshis, why })),
  }
}

export async function mine(reader?: string): Promise<string[]> {
  const client = paymailFor(reader)
  return client.mine((await identityAddress()).address)
}

export async function send(reader: string | undefined, to: string, satoshis: number) {
  const client = paymailFor(reader)
  const [from] = await mine(reader).catch(() => [])
  return client.send(String(to ?? ''), Number(satoshis), from ? { from } : {})
}
