// Who taps an answer twice, as one is used to from icons, meets with the second tap what lay below the question.
import { later } from '#common/clock.ts'

const DOUBLE_TAP_MS = 300
const SAME_PLACE = 16

/** After this tap, a second one at the same place presses nothing for a moment. */
export function ignoreSecondTap(first: Pick<MouseEvent, 'clientX' | 'clientY' | 'detail'>): void {
  // A key was pressed, not a place.
  if (first.detail === 0) return
  const look = (event: MouseEvent) => {
    const away = Math.hypot(event.clientX - first.clientX, event.clientY - first.clientY)
    if (event.detail === 0 || away > SAME_PLACE) return
    event.preventDefault()
    event.stopPropagation()
  }
  // The first tap itself is still on its way up.
  later(0, () => addEventListener('click', look, true))
  later(DOUBLE_TAP_MS, () => removeEventListener('click', look, true))
}
