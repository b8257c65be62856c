// Money that comes is told while a wallet is open, whichever tab shows: by name, to a paymail or to an address.
import { every, later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { laterInSight } from '#common/later-in-sight.ts'
import { formatBsv } from '#common/texts/money.ts'
import { readWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { type NotificationPost, postNotification } from '#ui/notices/notices.ts'

const DIRECT = { first: 20_000, every: 300_000 }
const PAYMAIL = { first: 15_000, every: 120_000 }
/** After the balance grew. */
const HISTORY_MS = 3_000

const amount = (satoshis: unknown): string => Math.round(Number(satoshis) || 0).toLocaleString()

async function waitingNotes(): Promise<NotificationPost[]> {
  const payments = (await readWaitingPayments()) ?? []
  return payments
    .filter(({ messageId }) => messageId)
    .map(({ messageId, token, isReturned }) => ({
      app: 'wallet',
      key: String(messageId),
      title: isReturned ? 'Your money came back' : 'Money sent to you',
      body: isReturned
        ? `${formatBsv(token.amount)} BSV is waiting: open the wallet to take it`
        : `${amount(token.amount)} sats are waiting: open the wallet to take them`,
      go: { tab: 'receive' },
    }))
}

/** `told`: their transactions, which the history lists, too. */
async function paymailNotes(told: Set<string>): Promise<NotificationPost[]> {
  const { taken } = await window.quenrix.paymail.take(hosts.reader)
  for (const { txid } of taken) told.add(txid)
  return taken.map(({ txid, vout, satoshis, sender, note }) => ({
    app: 'wallet',
    key: `pm:${txid}_${vout}`,
    title: `${amount(satoshis)} sats paid to your paymail`,
    body: `from ${sender || 'a paymail'}${note ? `: ${note}` : ''}`,
  }))
}

/** Less is a click, a like or dust: the history has it. */
const LEAST_TOLD = 5_000

/** What others paid since then and nobody has told by name; what the wallet signed itself is no news. */
async function historyNotes(since: number, told: ReadonlySet<string>): Promise<NotificationPost[]> {
  const { entries } = await window.quenrix.wallet.activityPage(null, { limit: 10 })
  return entries
    .filter(({ kind, fold, sent, delta }) => kind === 'received' && !fold && sent === 0 && delta >= LEAST_TOLD)
    .filter(({ txid, who, time }) => !who && !told.has(txid) && (time === null || time * 1000 >= since))
    .map(({ txid, delta }) => ({
      app: 'wallet',
      key: `tx:${txid}`,
      title: `Received ${formatBsv(delta)} BSV`,
      go: { tab: 'activity' },
    }))
}

/**
 * Looks for money until the returned function is called. `held`: satoshis that the wallet had when it was opened, which are no
 * news. The list of notices tells each payment once.
 */
export function watchIncomingMoney(held: number, isReceiving: () => boolean = () => false): () => void {
  let watching = true
  /** Answers whether it could be asked. */
  const check = async (find: () => Promise<NotificationPost[]>): Promise<boolean> => {
    if (document.visibilityState === 'hidden') return false
    // The next check asks again.
    const notes = await find().catch(() => null)
    if (watching) notes?.forEach(postNotification)
    return notes !== null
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
  const told = new Set<string>()
  let last = held
  /** Ends the wait for the next look at the history; null while none is due. */
  let notYet: (() => void) | null = null
  /** The screen that shows the address was open when it came, and has said it. */
  let isSaid = false
  /** A wallet that reads tells of many changes: one look serves them all. */
  const readSoon = () => {
    notYet ??= laterInSight(HISTORY_MS, () => {
      notYet = null
      void readHistory()
    })
  }
  const readHistory = async () => {
    const find = async () => (await historyNotes(opened, told)).map((note) => ({ ...note, quiet: isSaid }))
    if (!(await check(find)) && watching) readSoon()
  }
  const stops = [
    repeat(DIRECT, waitingNotes),
    repeat(PAYMAIL, () => paymailNotes(told)),
    listen('quenrix:wallet-changed', ({ totalSatoshis }) => {
      if (totalSatoshis > last) {
        isSaid = isReceiving()
        readSoon()
      }
      last = totalSatoshis
    }),
    () => notYet?.(),
  ]
  return () => {
    watching = false
    for (const stop of stops) stop()
  }
}
