// The open wallet keeps up with the chain by itself: a cheap look every 20 seconds while somebody can see it, and a read when
// it shows news.
import { every, later } from '#common/clock.ts'
import type { RefreshReport } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { announceChanged, changesOf } from '../changes.ts'
import { onPageClosed, pageInFront } from '../page-front.ts'
import { saveSoon } from '../saving.ts'
import { requireWallet, session, stillOpen } from '../session.ts'
import { readingTracker } from './reading.ts'

const LOOK_EVERY_MS = 20_000
const AFTER_PAGE_MS = 1_500
/** A read that took so long is worth a report. */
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
  window.addEventListener('visibilitychange', () => void autoRefreshTick())
}

/** One look, and the read that it asks for. */
async function autoRefreshTick(): Promise<void> {
  const { engine } = session
  if (!engine || looking || pageInFront() || window.document?.hidden) return
  looking = true
  try {
    if ((await engine.peek()) && stillOpen(engine)) await readNews(engine)
  } catch {
    // What is shown stays as it was, and the next look tries again.
  } finally {
    looking = false
  }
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

/** Options of a read that answers when the money is read, and goes on with the assets behind its caller. */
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

/** Sends the summary of a read to the log, scrubbed. */
export async function reportRead(where: string, report: RefreshReport): Promise<void> {
  try {
    const { reportForLog } = await import('../log/read-report.ts')
    window.reportToLog?.(where, JSON.stringify(reportForLog(report)))
  } catch {
    // A report that cannot be sent is no trouble of the user's.
  }
}
