import { type MouseEvent, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { isDoubleTap, type Tap } from '../page/second-tap.ts'

/**
 * How long after the first press a second press still counts. The user needs time to read what the second press will
 * do.
 */
const ARMED_MS = 10_000

/**
 * For a button that costs money or does something that can't be undone: the user has to press it twice, and the first
 * press shows what the second will do. `shown` is what they are shown, such as the sum. If it changes in between, they
 * have to press twice again. `press` returns whether this was the second press.
 */
export function useSecondPress(shown: string | number) {
  const [first, setFirst] = useState<{ shown: string | number; tap: Tap } | null>(null)
  if (first && first.shown !== shown) setFirst(null)
  const isArmed = first?.shown === shown
  const disarm = () => setFirst(null)
  useEffect(() => (isArmed ? later(ARMED_MS, () => setFirst(null)) : undefined), [isArmed])

  const press = ({ nativeEvent: tap }: MouseEvent): boolean => {
    // The second half of a double tap doesn't count: the user can't have read yet what a second press does.
    const isSecond = isArmed && !isDoubleTap(first.tap, tap)
    setFirst(isSecond ? null : { shown, tap })
    return isSecond
  }
  return { isArmed, press, disarm }
}
