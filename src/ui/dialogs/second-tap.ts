// Who taps an answer twice, as one is used to from icons, meets with the second tap what lay below the question.
import { later } from '#common/clock.ts'

const DOUBLE_TAP_MS = 300
/** A busy phone hands over late what was tapped in time. */
const LATEST_MS = 3_000
const SAME_PLACE = 16

/** After this tap, a second one at the same place presses nothing for a moment. */
export function ignoreSecondTap(first: Pick<MouseEvent, 'clientX' | 'clientY' | 'detail' | 'timeStamp'>): void {
  // A key was pressed, not a place.
  if (first.detail === 0) return
  const end = () => removeEventListener('click', look, true)
  const look = (event: MouseEvent) => {
    if (event.detail === 0) return
    const away = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY)
    // Whoever tapped elsewhere, or later, means what they tap.
    if (away > SAME_PLACE || event.timeStamp - first.timeStamp > DOUBLE_TAP_MS) return end()
    event.preventDefault()
    event.stopPropagation()
  }
  // The first tap has passed here on its way down, so this meets only later ones.
  addEventListener('click', look, true)
  later(LATEST_MS, end)
}
