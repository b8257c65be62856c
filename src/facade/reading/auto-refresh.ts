// Keeps the open wallet up to date with the chain: takes a cheap look every 20 seconds, and reads the chain if there is
// news. Rests while the app is hidden or a web page is open.
import { every, later, within } from '#common/clock.ts'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { RefreshReport } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { announceChanged, changesOf } from '../changes.ts'
import { onPageClosed, pageInFront } from '../page-front.ts'
import { saveSoon } from '../saving.ts'
import { requireWallet, session, stillOpen } from '../session.ts'
import { readingTracker } from './reading.ts'

const LOOK_EVERY_MS = 20_000
const AFTER_PAGE_MS = 1_500
/** How long a read must have taken to be worth a report. */
const LONG: readonly string[] = ['1-2m', '2-5m', '5m+']

let started = false
let looking = false

/** Follows the open wallet. The looks go on for the life of the page, and rest while no wallet is open. */
export function startAutoRefresh(): void {
  requireWallet().onChanged = announceChanged
  if (started) return
  started = true
  every(LOOK_EVERY_MS, () => void autoRefreshTick())
  onPageClosed(() => later(AFTER_PAGE_MS, () => void autoRefreshTick()))
  for (const back of ['visibilitychange', 'online']) window.addEventListener(back, () => void autoRefreshTick())
}

/** Takes one look, and reads the chain if there is news. */
async function autoRefreshTick(): Promise<void> {
  const { engine } = session
  if (!engine || looking || pageInFront() || window.document?.hidden) return
  looking = true
  try {
    if ((await engine.peek()) && stillOpen(engine)) await readNews(engine)
  } catch {
    // The screens stay as they are, and the next look tries again.
  } finally {
    looking = false
  }
}

const COUNTED_WITHIN_MS = 10_000
/** How much earlier than its real time a block may be dated. */
const BLOCK_TIME_OFF_MS = 3_600_000
/**
 * Txids of payments that have already led to a read of the chain. One read each is enough: their coins may be spent by
 * now, and would never show up in the balance.
 */
const counted = new Set<string>()

/** If the history shows money that is not in the balance yet, reads the chain, so that both say the same. */
export async function countFirst(engine: MasterWallet, entries: readonly ActivityEntry[]): Promise<void> {
  const missing = () => {
    const held = new Set(engine.utxos.map(({ txid }) => txid))
    return entries.filter(
      ({ txid, kind, group, time }) =>
        kind === 'received' &&
        group === 'money' &&
        !held.has(txid) &&
        !counted.has(txid) &&
        (time === null || time * 1000 > engine.lastRefresh - BLOCK_TIME_OFF_MS),
    )
  }
  const read = async () => {
    // The read that follows an unlock may still be under way.
    await engine.refreshRun?.catch(() => {})
    const left = missing()
    if (left.length === 0 || !stillOpen(engine)) return
    for (const { txid } of left) counted.add(txid)
    await readNews(engine).catch(() => {})
    // If the coins could not be read, or the wallet was locked, try again the next time that the history is opened.
    if (engine.refreshWarning !== null || !stillOpen(engine)) for (const { txid } of left) counted.delete(txid)
  }
  // Show the history even if the balance cannot be read.
  if (missing().length > 0) await within(COUNTED_WITHIN_MS, read(), undefined)
}

async function readNews(engine: MasterWallet): Promise<void> {
  const job = readingTracker.track('auto')
  try {
    await engine.refresh(job.progress, undefined, readBehind(engine))
  } finally {
    job.end()
  }
  if (!stillOpen(engine)) return
  saveSoon('a refresh by itself')
  announceChanged()
}

/**
 * Options for reading the chain. With them, a read of all wallets returns as soon as the money is read, and reads the
 * assets in the background.
 */
export const readBehind = (engine: MasterWallet) => ({
  background: true,
  onUpdate: changesOf(engine),
  onSettled: () => afterBackgroundRead(engine),
})

function afterBackgroundRead(engine: MasterWallet): void {
  if (!stillOpen(engine)) return
  announceChanged()
  saveSoon('behind a refresh')
  const report = engine.lastRefreshReport
  if (report && LONG.includes(report.took.all)) void reportRead('refresh: behind it', report)
}

/** Sends the summary of a read to the log, without anything that tells whose wallet it is. */
export async function reportRead(where: string, report: RefreshReport): Promise<void> {
  try {
    const { reportForLog } = await import('../log/read-report.ts')
    window.reportToLog?.(where, JSON.stringify(reportForLog(report)))
  } catch {
    // Users need not hear of a report that cannot be sent.
  }
}
