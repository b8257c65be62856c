// How counts, times and small amounts of money are written.
import { groupWhole } from '#common/texts/numbers.ts'

/** "1,234". */
export const countText = (n: number): string => groupWhole(Math.round(n))

/** Rounds a number or a text of digits down to a whole number; 0 for anything else, and never below 0. */
export function countOf(value: unknown): number {
  const whole = Math.floor(Number(value))
  return Number.isFinite(whole) && whole > 0 ? whole : 0
}

/** "1 click", "0 clicks". */
export const unitText = (n: number, unit: string): string => `${countText(n)} ${unit}${n === 1 ? '' : 's'}`

export function ordinalText(n: number): string {
  const isTeen = n % 100 >= 11 && n % 100 <= 13
  return countText(n) + ((!isTeen && ['th', 'st', 'nd', 'rd'][n % 10]) || 'th')
}

/** "1 day 1 hour left". */
export function timeLeftText(seconds: number): string {
  const left = countOf(seconds)
  const days = Math.floor(left / 86_400)
  const hours = Math.floor(left / 3600) % 24
  const minutes = Math.floor(left / 60) % 60
  const parts =
    days > 0
      ? ([
          [days, 'day'],
          [hours, 'hour'],
        ] as const)
      : ([
          [hours, 'hour'],
          [minutes, 'minute'],
        ] as const)
  const said = parts.filter(([n]) => n > 0).map(([n, unit]) => unitText(n, unit))
  return said.length > 0 ? `${said.join(' ')} left` : 'under a minute left'
}

const dollars = new Intl.NumberFormat('en-US', { style: 'currency', currency: 'USD' })

/** "$1.23"; below a cent, two significant digits: "$0.0012". */
export function usdText(usd: number): string {
  if (!(usd > 0) || !Number.isFinite(usd)) return '$0'
  if (usd >= 0.01) return dollars.format(usd)
  // `toPrecision` alone would write the smallest amounts as 1.2e-7.
  const digits = 1 - Math.floor(Math.log10(usd))
  return `$${usd.toFixed(Math.min(20, digits)).replace(/0+$/, '')}`
}
