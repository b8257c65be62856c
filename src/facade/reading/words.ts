// Counts and times of a reading, in words.

/** Ranges say enough for a report, and nothing about whose wallet it is. */
const RANGES: readonly (readonly [below: number, words: string])[] = [
  [50, '10-49'],
  [200, '50-199'],
  [1_000, '200-999'],
  [5_000, '1k-5k'],
  [20_000, '5k-20k'],
]

const rangeOf = (count: number): string =>
  count < 10 ? String(count) : (RANGES.find(([below]) => count < below)?.[1] ?? '20k+')

/** The text with every number from 10 on as a range: "Reading 1,234 coins" → "Reading 1k-5k coins". */
export const roughStep = (text: string): string =>
  text.replace(/\d[\d,]*/g, (digits) => rangeOf(Number(digits.replaceAll(',', '')))).slice(0, 160)

/** 75 → "1 min 15 s", 3660 → "1 h 1 min". */
export function spokenDuration(seconds: number): string {
  const whole = Math.max(0, Math.round(seconds))
  if (whole < 60) return `${whole} s`
  const minutes = Math.floor(whole / 60)
  if (minutes < 60) return inTwo(minutes, 'min', whole % 60, 's')
  return inTwo(Math.floor(minutes / 60), 'h', minutes % 60, 'min')
}

const inTwo = (large: number, unit: string, small: number, smallUnit: string): string =>
  small === 0 ? `${large} ${unit}` : `${large} ${unit} ${small} ${smallUnit}`
