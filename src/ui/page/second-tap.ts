// Who taps twice, as one is used to from icons, means what stood there at the first tap, not what has come there since.
import { later } from '#common/clock.ts'

const DOUBLE_TAP_MS = 400
/** A busy phone hands over late what was tapped in time. */
const LATEST_MS = 3_000
/** A thumb does not meet the same point again. */
const SAME_PLACE = 32
/** Every `Button` and dialog, and the buttons that mostly pay, send or destroy. */
const BUTTON = 'button[data-kind], dialog'
const WEIGHTY = 'button[data-kind="main"], button[data-kind="danger"]'

export type Tap = Pick<MouseEvent, 'clientX' | 'clientY' | 'detail' | 'timeStamp'> & { pointerType?: string }

/** Whether two presses are one double tap. A key of the keyboard is never half of one. */
export function isDoubleTap(first: Tap, second: Tap): boolean {
  if (first.detail === 0 || second.detail === 0) return false
  // The clicks of a mouse are counted by the system, in the time that its user has set.
  if (second.pointerType === 'mouse') return second.detail > 1
  return second.timeStamp - first.timeStamp <= DOUBLE_TAP_MS
}

const isSamePlace = (first: Tap, second: Tap): boolean =>
  Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) <= SAME_PLACE

function swallow(event: Event): void {
  event.preventDefault()
  event.stopPropagation()
}

/** The second half of a double tap at the place of this tap presses nothing, whatever is there. */
export function ignoreSecondTap(tap: Tap): void {
  let last = tap
  const end = () => removeEventListener('click', look, true)
  const look = (event: MouseEvent) => {
    if (event.detail === 0) return
    // Whoever tapped elsewhere, or later, means what they tap.
    if (!isDoubleTap(last, event) || !isSamePlace(last, event)) return end()
    last = event
    swallow(event)
  }
  // The first tap has passed here on its way down, so this meets only later ones.
  addEventListener('click', look, true)
  later(LATEST_MS, end)
}

/**
 * From then on no `Button` takes the second half of a double tap whose first half met something else at that place, and no dialog
 * that came there is closed by it; nor does a main or dangerous button that says something else by now, and a key that is held down
 * presses these only once. The returned function ends it.
 */
export function guardSecondTaps(): () => void {
  const until = new AbortController()
  const options = { capture: true, signal: until.signal }
  let first: { tap: Tap; button: Element | null; words: string } | null = null
  addEventListener(
    'click',
    (event) => {
      // Beside its buttons a dialog is one thing: a tap on its backdrop closes it.
      const button = event.target instanceof Element ? event.target.closest('button, a, dialog') : null
      const words = button?.textContent ?? ''
      if (first && isDoubleTap(first.tap, event) && isSamePlace(first.tap, event)) {
        const isNew =
          button === first.button ? words !== first.words && button?.matches(WEIGHTY) : button?.matches(BUTTON)
        if (isNew) {
          first.tap = event
          return swallow(event)
        }
      }
      first = { tap: event, button, words }
    },
    options,
  )
  addEventListener(
    'keydown',
    (event) => {
      const isHeld = event.repeat && event.key === 'Enter'
      if (isHeld && event.target instanceof Element && event.target.matches(WEIGHTY)) event.preventDefault()
    },
    options,
  )
  return () => until.abort()
}
