import { isUnlocked } from '../session.ts'
import { watchPageErrors } from './page-errors.ts'
import { reportToLog } from './reporter.ts'
import { startRunWatch } from './run-watch.ts'

/** Reports failures from now on, and how the last run ended; for the life of the page. */
export function startLog(): void {
  window.reportToLog = reportToLog
  watchPageErrors()
  startRunWatch({ open: isUnlocked, report: reportToLog })
}
