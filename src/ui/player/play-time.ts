/*
 * Turns seconds into clock text, cutting off fractions and showing negative, infinite and NaN
 * values as "0:00".
 */
import { twoDigits } from '#common/texts/numbers.ts'

/** How long something plays: 82 seconds → "1:22", 3,723 → "1:02:03". */
export function formatPlayTime(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0
  const hours = Math.floor(whole / 3600)
  const minutes = Math.floor(whole / 60) % 60
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${twoDigits(whole % 60)}` : `${minutes}:${twoDigits(whole % 60)}`
}
