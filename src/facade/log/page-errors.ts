// Reports errors that nobody caught.
import { now } from '#common/clock.ts'
import { reportToLog } from './reporter.ts'

/**
 * After the app comes back to the front, a broken sign-in at the message host is not reported for this long.
 * Sign-ins break for a moment then, which is not a failure.
 */
const SIGN_IN_GRACE_MS = 45_000
const SIGN_IN = 'BRC-103 initial response'

/** Reports the page's errors and unhandled rejections until the returned function is called. */
export function watchPageErrors(): () => void {
  let turnedAt = document.hidden ? now() : 0
  const turned = () => {
    turnedAt = now()
  }

  const failed = ({ filename, lineno, message }: ErrorEvent) => {
    const file = filename?.split('/').at(-1) ?? ''
    reportToLog(`page: ${file}:${lineno ?? 0}`, message || 'error')
  }

  const rejected = (event: PromiseRejectionEvent) => {
    const text = textOf(event.reason)
    if (!text.includes(SIGN_IN)) return reportToLog('unhandled', text)
    event.preventDefault()
    if (!document.hidden && now() - turnedAt > SIGN_IN_GRACE_MS)
      reportToLog('mail sign-in', 'the message host did not answer the sign-in in time')
  }

  const end = new AbortController()
  const { signal } = end
  for (const name of ['visibilitychange', 'pause', 'resume']) document.addEventListener(name, turned, { signal })
  window.addEventListener('error', failed, { signal })
  window.addEventListener('unhandledrejection', rejected, { signal })
  return () => end.abort()
}

function textOf(reason: unknown): string {
  const message = typeof reason === 'object' && reason !== null && 'message' in reason ? reason.message : reason
  return String(message ?? '') || 'rejected'
}
