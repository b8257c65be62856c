// Tracks reads of the chain, so that screens can show how far they are.
import { announce } from '#common/events.ts'
import { session } from '../session.ts'
import { ReadingTracker, type SlowReading } from './tracker.ts'

export const readingTracker = new ReadingTracker((status) => announce('quenrix:reading', status), reportSlow)

function reportSlow(reading: SlowReading): void {
  window.reportToLog?.('refresh slow', slowText(reading, session.engine?.lastRefreshReport?.where))
}

/** Returns the log's line about a slow reading. `where` says which steps took the time. */
function slowText({ kind, at, step, seconds, paused = 0 }: SlowReading, where?: unknown): string {
  if (at === 'still') return `${kind}: still going after 3 minutes, at: ${step}`
  const minutes = (count: number) => `${Math.round(count / 60)} min`
  const pause = paused >= 60 ? ` (and ${minutes(paused)} with the app in the background)` : ''
  const details = where === undefined ? '' : ` · ${JSON.stringify(where)}`
  return `${kind}: over after ${minutes(seconds)}${pause}, last at: ${step}${details}`
}
