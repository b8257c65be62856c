import { type MouseEvent, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { isDoubleTap, type Tap } from '../page/second-tap.ts'

/** Long enough to read what the second press will do. */
const ARMED_MS = 10_000

/**
 * What costs money or cannot be undone takes two presses of one button: the first shows what the second will do. `shown` says
 * what that is, such as the sum; once it is another, however that came about, both presses are asked for anew, and so they are
 * after a while. `press` answers whether it was the second.
 */
export function useSecondPress(shown: string | number) {
  const [first, setFirst] = useState<{ shown: string | number; tap: Tap } | null>(null)
  if (first && first.shown !== shown) setFirst(null)
  const isArmed = first?.shown === shown
  const disarm = () => setFirst(null)
  useEffect(() => (isArmed ? later(ARMED_MS, () => setFirst(null)) : undefined), [isArmed])

  const press = ({ nativeEvent: tap }: MouseEvent): boolean => {
    // The second half of a double tap was meant for the first question.
    const isSecond = isArmed && !isDoubleTap(first.tap, tap)
    setFirst(isSecond ? null : { shown, tap })
    return isSecond
  }
  return { isArmed, press, disarm }
}
