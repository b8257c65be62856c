import { type MouseEvent, useState } from 'react'
import { ignoreSecondTap } from '#ui/dialogs/second-tap.ts'

/**
 * What cannot be undone takes two presses: the first shows what the second will do. `shown` says what that is, such as the sum;
 * once it is another, however that came about, both presses are asked for anew. `press` answers whether it was the second.
 */
export function useSecondPress(shown: string | number) {
  const [seen, setSeen] = useState<string | number | null>(null)
  if (seen !== null && seen !== shown) setSeen(null)
  const isArmed = seen === shown
  const press = (event: MouseEvent): boolean => {
    // The second half of a double tap was meant for the first question.
    if (!isArmed) ignoreSecondTap(event.nativeEvent)
    setSeen(isArmed ? null : shown)
    return isArmed
  }
  return { isArmed, press, disarm: () => setSeen(null) }
}
