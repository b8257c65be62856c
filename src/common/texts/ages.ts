// How long ago something was.
import { networkNow, now } from '../clock.ts'
import { dateFormat } from './date-format.ts'

const MINUTE = 60
const HOUR = 3600
const DAY = 86_400

const clockTime = dateFormat({ hour: 'numeric', minute: '2-digit' })
const day = dateFormat({ month: 'short', day: 'numeric' })
const dayOfYear = dateFormat({ month: 'short', day: 'numeric', year: 'numeric' })

const secondsSince = (unixSeconds: number): number => Math.max(0, networkNow() / 1000 - unixSeconds)

/** For tables: "12s", "5m", "3h", "2d"; empty for no time. */
export function formatAge(unixSeconds: number | null | undefined): string {
  if (!unixSeconds) return ''
  const age = secondsSince(unixSeconds)
  if (age < MINUTE) return `${Math.round(age)}s`
  if (age < HOUR) return `${Math.round(age / MINUTE)}m`
  if (age < DAY) return `${Math.round(age / HOUR)}h`
  return `${Math.round(age / DAY)}d`
}

/** For sentences, from milliseconds: "just now", "5 min ago", "3 h ago", "2 d ago". */
export function agoText(time: number): string {
  const minutes = Math.round((now() - time) / 60_000)
  if (minutes < 1) return 'just now'
  if (minutes < 60) return `${minutes} min ago`
  if (minutes < 1440) return `${Math.round(minutes / 60)} h ago`
  return `${Math.round(minutes / 1440)} d ago`
}

/** When a payment was: "Pending" while its time is unknown, "5 min ago", "14:32" today, "Yesterday", "Mar 5". */
export function activityWhen({ time }: { time?: number | null }): string {
  if (!time) return 'Pending'
  const age = Math.floor(secondsSince(time))
  if (age < MINUTE) return 'Just now'
  if (age < HOUR) return `${Math.floor(age / MINUTE)} min ago`
  if (age < 6 * HOUR) return `${Math.floor(age / HOUR)} h ago`

  const then = new Date(time * 1000)
  const today = new Date(now())
  const yesterday = new Date(today.getFullYear(), today.getMonth(), today.getDate() - 1)
  if (then.toDateString() === today.toDateString()) return clockTime.format(then)
  if (then.toDateString() === yesterday.toDateString()) return 'Yesterday'
  return (then.getFullYear() === today.getFullYear() ? day : dayOfYear).format(then)
}

export const isToday = (unixSeconds: number): boolean =>
  new Date(unixSeconds * 1000).toDateString() === new Date(now()).toDateString()

/** The time of day, such as "21:08". The date is left out even if it is not today's. */
export const timeOfDay = (unixSeconds: number): string => clockTime.format(unixSeconds * 1000)

/** "21:08" today, else "21:08 on Mar 5". */
export const timeAndDay = (unixSeconds: number): string =>
  `${timeOfDay(unixSeconds)}${isToday(unixSeconds) ? '' : ` on ${day.format(unixSeconds * 1000)}`}`

/** "21:08" today, else "Mar 5". */
export const timeOrDay = (unixSeconds: number): string =>
  isToday(unixSeconds) ? timeOfDay(unixSeconds) : day.format(unixSeconds * 1000)
