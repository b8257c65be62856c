// Texts about mining machines, their payouts and the pool.
import { now } from '#common/clock.ts'
import { dateFormat } from '#common/texts/date-format.ts'
import { bsvDecimalText } from '#common/texts/money.ts'
import type { Pool } from './pool.ts'

/**
 * Each unit is 1000 times the one before; `speed` relies on this order.
 */
const SPEEDS = ['H/s', 'kH/s', 'MH/s', 'GH/s', 'TH/s', 'PH/s', 'EH/s']

/** Hashes a second: 1234567 → "1.23 MH/s". */
export function speed(hashes: number | undefined): string {
  // A missing, NaN or infinite speed counts as 0 and reads "0 H/s".
  let value = Number.isFinite(hashes) ? Number(hashes) : 0
  let unit = 0
  // Stops at the last unit, so larger speeds just get a longer number: 5e21 reads "5000 EH/s".
  while (value >= 1000 && unit < SPEEDS.length - 1) {
    value /= 1000
    unit++
  }
  // Keeps about three digits: 12345 becomes 12.345 and reads "12.3 kH/s", 123456 reads "123 kH/s".
  // Plain hashes get no decimals.
  const digits = value >= 100 || unit === 0 ? 0 : value >= 10 ? 1 : 2
  return `${value.toFixed(digits)} ${SPEEDS[unit]}`
}

export const bsv = (sats: number): string => `${bsvDecimalText(sats)} BSV`

/** How long ago a time in unix seconds was: "5 min ago"; "never" if there is no time. */
export function shareText(t: number | undefined): string {
  // 0 counts as no time too.
  if (!t) return 'never'
  // The clock gives milliseconds and `t` is in seconds. A time slightly ahead of this clock gives
  // a negative age, which reads "just now".
  const age = Math.floor(now() / 1000 - t)
  if (age < 60) return 'just now'
  if (age < 3600) return `${Math.floor(age / 60)} min ago`
  // Ages are rounded down: 7199 seconds is "1 h ago", 90000 is "1 d ago".
  return age < 86_400 ? `${Math.floor(age / 3600)} h ago` : `${Math.floor(age / 86_400)} d ago`
}

const moment = dateFormat({ month: 'short', day: 'numeric', hour: 'numeric', minute: '2-digit' })
/**
 * The formatter takes milliseconds.
 */
export const dateText = (t: number | undefined): string => (t ? moment.format(t * 1000) : '—')

/** "my rig #1!" → "myrig1". */
export const rigName = (typed: string): string => typed.replace(/[^\w-]/g, '').slice(0, 32)

/** The state of the pool, in one line. */
export function poolText(pool: Pool | null, failed: boolean): { text: string; isOpen: boolean } {
  // The first check that fails decides the text, so the order matters: an upstream failure is told
  // before a closed door.
  const closed = (text: string) => ({ text, isOpen: false })
  if (!pool) return closed(failed ? 'The network did not answer.' : 'Asking the network…')
  if (!pool.listening) return closed('The pool is not running right now.')
  const { ok, error } = pool.upstream
  if (!ok) return closed(`Kryptex is not answering the pool right now${error ? ` (${error})` : ''}.`)
  if (!pool.reachable) return closed('The pool is running, but its door is not open to miners yet.')
  return { text: 'Open: point a machine at it.', isOpen: true }
}

/** Says how much miners get of what they mine. */
export function shareOfMiner(pool: Pool | null): string {
  // The defaults serve both a pool not read yet and a field it left out. `youGet` is a fraction
  // shown to a tenth of a percent: 0.9634 gives 963 / 10, so 96.3%.
  const { upstream, youGet = 0.96, cut = 0.01, minPayout = 5000 } = pool ?? {}
  const { mode = 'PPS+', fee = 0.03 } = upstream ?? {}
  return (
    `Kryptex pays for every share your machines do (${mode}, its fee ${Math.round(fee * 100)}%) and the network keeps ` +
    `${Math.round(cut * 100)}%: you get about ${Math.round(youGet * 1000) / 10}% of what you mine, to this wallet, from ` +
    `${bsv(minPayout)}. Kryptex pays the pool each time it has earned 0.3 BSV, and the network pays everyone once a day ` +
    'after that, so while the pool is small the first payout can take a day or two.'
  )
}
