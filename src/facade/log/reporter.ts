import { now } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { request } from '#common/request.ts'
import { APP_VERSION } from '#common/version.ts'
import { maskMessage } from './mask.ts'

declare global {
  interface Window {
    /** Tells the maker's error collector of a failure, and never fails itself. */
    reportToLog?: (where: string, message: string) => void
  }
}

/** Messages that are not reported: the user said no, or the wallet was locked. */
const NO_NEWS = /declin|cancel|denied|\blocked/i
const AGAIN_AFTER_MS = 60_000
const LONGEST = 1_200

/** When each failure was last reported. */
const reported = new Map<string, number>()

/** Masks the message, and sends it to the error collector. The same failure is sent at most once a minute. */
export function reportToLog(where: string, message: string): void {
  if (message === '' || NO_NEWS.test(message)) return
  const key = `${where}|${message}`
  if (now() - (reported.get(key) ?? Number.NEGATIVE_INFINITY) < AGAIN_AFTER_MS) return
  reported.set(key, now())
  const report = { app: 'wallet-phone', version: APP_VERSION, where, message: maskMessage(message).slice(0, LONGEST) }
  request(`${hosts.fallbackReader}/api/errors`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify(report),
    // A report that cannot be sent must not become a failure itself.
  }).catch(() => {})
}
