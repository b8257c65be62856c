// Tells the user about incoming money while a wallet is open, whichever screen is in front. The money may have been
// sent to their name, their paymail or an address.
import { every, later, now } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { laterInSight } from '#common/later-in-sight.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupWhole } from '#common/texts/numbers.ts'
import { readWaitingPayments } from '#ui/coins/waiting-payments.ts'
import { type NotificationPost, postNotification } from '#ui/notices/notices.ts'

const DIRECT = { first: 20_000, every: 300_000 }
const PAYMAIL = { first: 15_000, every: 120_000 }
/** How long to wait after the balance has grown before reading the history. */
const HISTORY_MS = 3_000

const amount = (satoshis: unknown): string => groupWhole(Number(satoshis) || 0)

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

/**
 * Takes the payments that came to the user's paymail, and returns notices of them. Adds their transactions to `told`,
 * because the history lists them, too.
 */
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

/**
 * Payments to an address get a notice from this many satoshis on. Smaller ones, such as clicks and likes, only show in
 * the history.
 */
const LEAST_TOLD = 5_000

/**
 * Returns notices of the latest payments from others: those after `since`, and those that are in no block yet. Leaves
 * out small payments, and those to the user's name or paymail, which get notices of their own.
 */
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
 * Looks for incoming money until the returned function is called. `held` is what the wallet already had when it was
 * opened, in satoshis. `isReceiving` returns whether the screen with the user's address is open.
 */
export function watchIncomingMoney(held: number, isReceiving: () => boolean = () => false): () => void {
  let watching = true
  /** Posts the notices that `find` returns. Returns false if the page is hidden or `find` failed. */
  const check = async (find: () => Promise<NotificationPost[]>): Promise<boolean> => {
    if (document.visibilityState === 'hidden') return false
    // If this fails, the next check asks again.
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
  /** Cancels the next reading of the history; null if none is planned. */
  let notYet: (() => void) | null = null
  /**
   * Whether the screen with the user's address was open when the money came. That screen has told the user, so the
   * notice is only added to the list.
   */
  let isSaid = false
  /**
   * Plans one reading of the history. A wallet that is reading the chain reports many changes, and one reading covers
   * them all.
   */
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
