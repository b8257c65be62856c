import { Failure, messageOf, plainErrorText } from '#common/errors.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { changesOf } from '../changes.ts'
import { reportFailure } from '../reporting.ts'
import { saveQuietly } from '../saving.ts'
import { stillOpen } from '../session.ts'
import { readingTracker } from './reading.ts'

interface BackgroundRead {
  /** "new" and "rescan" show their progress from the start, other kinds only if they take long. */
  kind?: 'new' | 'rescan' | 'refresh' | 'auto'
  /** What to do once the wallets are read. */
  after?: () => Promise<unknown>
}

const WHERE = 'reading a new wallet'

/** Reads some wallets in the background. If the wallet is locked in the meantime, nothing is told or saved. */
export function readInBackground(
  engine: MasterWallet,
  sourceIds: readonly string[],
  label: string,
  { kind = 'new', after }: BackgroundRead = {},
): void {
  const job = readingTracker.track(kind, label)
  const tellChange = changesOf(engine)
  const read = async () => {
    await engine.refresh(job.progress, sourceIds, { onUpdate: tellChange })
    if (after && stillOpen(engine)) await after().catch(() => {})
    // The engine goes on without an error if it could not read the coins. Report that as a failure, or users would
    // believe that their coins were read.
    if (engine.refreshWarning) throw new Failure('busy', plainErrorText(engine.refreshWarning))
  }
  const end = async (failure?: unknown) => {
    if (stillOpen(engine)) {
      if (failure !== undefined) reportFailure(WHERE, messageOf(failure))
      await saveQuietly(WHERE)
      tellChange()
    }
    job.end(failure)
  }
  read().then(() => end(), end)
}

/** How a reading of these wallets is labelled. */
export const labelOf = (sources: readonly { label: string }[]): string =>
  sources.length === 1 ? (sources[0]?.label ?? '') : `${sources.length} wallets`
