// Money that comes by name rather than by address: looked for while a wallet is open, whichever tab shows.
import { every, later } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import type { NativeNote } from '#common/types/facade-services.ts'
import { readWaitingPayments } from '#wallet-screens/receive/waiting-payments.ts'

const DIRECT = { first: 20_000, every: 300_000 }
const PAYMAIL = { first: 15_000, every: 120_000 }

/** Payments that were told already, until the page closes. */
const told = new Set<string>()

const amount = (satoshis: unknown): string => Math.round(Number(satoshis) || 0).toLocaleString()

async function waitingNotes(): Promise<NativeNote[]> {
  const payments = (await readWaitingPayments()) ?? []
  return payments
    .filter(({ messageId }) => messageId)
    .map(({ messageId, token }) => ({
      app: 'wallet',
      key: String(messageId),
      title: 'Money sent to you',
      body: `${amount(token.amount)} sats are waiting: open the wallet to take them`,
    }))
}

async function paymailNotes(): Promise<NativeNote[]> {
  const { taken } = await window.quenrix.paymail.take(hosts.reader)
  return taken.map(({ txid, vout, satoshis, sender, note }) => ({
    app: 'wallet',
    key: `pm:${txid}_${vout}`,
    title: `${amount(satoshis)} sats paid to your paymail`,
    body: `from ${sender || 'a paymail'}${note ? `: ${note}` : ''}`,
  }))
}

const notify = async (note: NativeNote) => window.quenrix.app.notifyNative(note)

/** Looks for money until the returned function is called, and tells each payment once. */
export function watchIncomingMoney(tell: (note: NativeNote) => void): () => void {
  let watching = true
  const check = async (find: () => Promise<NativeNote[]>) => {
    if (document.visibilityState === 'hidden') return
    // The next check asks again.
    const notes = await find().catch(() => [])
    for (const note of notes) {
      if (!watching || told.has(note.key)) continue
      told.add(note.key)
      tell(note)
      void notify(note).catch(() => {})
    }
  }
  const repeat = (times: typeof DIRECT, find: () => Promise<NativeNote[]>) => {
    let stopRepeating = () => {}
    const stopWaiting = later(times.first, () => {
      void check(find)
      stopRepeating = every(times.every, () => void check(find))
    })
    return () => {
      stopWaiting()
      stopRepeating()
    }
  }
  const stops = [repeat(DIRECT, waitingNotes), repeat(PAYMAIL, paymailNotes)]
  return () => {
    watching = false
    for (const stop of stops) stop()
  }
}
