// Money that comes by name rather than by address: looked for while a wallet is open, whichever tab shows.
import { every, later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { formatBsv } from '#common/texts/money.ts'
import { readWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { type NotificationPost, postNotification } from '#ui/notices/notices.ts'

const DIRECT = { first: 20_000, every: 300_000 }
const PAYMAIL = { first: 15_000, every: 120_000 }

const amount = (satoshis: unknown): string => Math.round(Number(satoshis) || 0).toLocaleString()

async function waitingNotes(): Promise<NotificationPost[]> {
  const payments = (await readWaitingPayments()) ?? []
  return payments
    .filter(({ messageId }) => messageId)
    .map(({ messageId, token }) => ({
      app: 'wallet',
      key: String(messageId),
      title: 'Money sent to you',
      body: `${amount(token.amount)} sats are waiting: open the wallet to take them`,
      go: { tab: 'receive' },
    }))
}

async function paymailNotes(): Promise<NotificationPost[]> {
  const { taken } = await window.quenrix.paymail.take(hosts.reader)
  return taken.map(({ txid, vout, satoshis, sender, note }) => ({
    app: 'wallet',
    key: `pm:${txid}_${vout}`,
    title: `${amount(satoshis)} sats paid to your paymail`,
    body: `from ${sender || 'a paymail'}${note ? `: ${note}` : ''}`,
  }))
}

/** Paid to an address since then; what came by name is told above. */
async function addressNotes(since: number): Promise<NotificationPost[]> {
  const { entries } = await window.quenrix.wallet.activityPage(null, { limit: 10 })
  return entries
    .filter(({ kind, who, time }) => kind === 'received' && !who && (time === null || time * 1000 >= since))
    .map(({ txid, delta }) => ({
      app: 'wallet',
      key: `tx:${txid}`,
      title: `Received ${formatBsv(delta)} BSV`,
      go: { tab: 'activity' },
    }))
}

/** Looks for money until the returned function is called. The list of notices tells each payment once. */
export function watchIncomingMoney(): () => void {
  let watching = true
  const check = async (find: () => Promise<NotificationPost[]>) => {
    if (document.visibilityState === 'hidden') return
    // The next check asks again.
    const notes = await find().catch(() => [])
    if (watching) notes.forEach(postNotification)
  }
  const repeat = (times: typeof DIRECT, find: () => Promise<NotificationPost[]>) => {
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
  const opened = now()
  const stops = [
    repeat(DIRECT, waitingNotes),
    repeat(PAYMAIL, paymailNotes),
    listen('quenrix:wallet-changed', () => void check(() => addressNotes(opened))),
  ]
  return () => {
    watching = false
    for (const stop of stops) stop()
  }
}
