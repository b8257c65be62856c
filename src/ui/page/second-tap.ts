// Some people double-tap buttons, as they would double-click icons. The second tap must not press a button that has
// only appeared since the first.
import { later } from '#common/clock.ts'

const DOUBLE_TAP_MS = 400
/** How long to wait for the second half of a double tap: a busy phone may report it late. */
const SECOND_TAP_WAIT_MS = 3_000
/** How far apart the two halves of a double tap may be: a thumb never hits exactly the same point twice. */
const SAME_PLACE_PX = 32
/** Matches every `Button` and every dialog. */
const BUTTON = 'button[data-kind], dialog'
/** Most of these buttons pay, send or delete something. */
const WEIGHTY = 'button[data-kind="main"], button[data-kind="danger"]'

export type Tap = Pick<MouseEvent, 'clientX' | 'clientY' | 'detail' | 'timeStamp'> & { pointerType?: string }

/** Whether two presses are one double tap. Pressing a key never counts. */
export function isDoubleTap(first: Tap, second: Tap): boolean {
  if (first.detail === 0 || second.detail === 0) return false
  // For a mouse, the device has already counted the clicks, at the double-click speed that the user has set.
  if (second.pointerType === 'mouse') return second.detail > 1
  return second.timeStamp - first.timeStamp <= DOUBLE_TAP_MS
}

const isSamePlace = (first: Tap, second: Tap): boolean =>
  Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY) <= SAME_PLACE_PX

function swallow(event: Event): void {
  event.preventDefault()
  event.stopPropagation()
}

/** Ignores the second half of the double tap that `tap` may have begun, whatever it would hit. */
export function ignoreSecondTap(tap: Tap): void {
  let last = tap
  const end = () => removeEventListener('click', look, true)
  const look = (event: MouseEvent) => {
    if (event.detail === 0) return
    // A tap at another place, or after a pause, is not part of a double tap.
    if (!isDoubleTap(last, event) || !isSamePlace(last, event)) return end()
    last = event
    swallow(event)
  }
  // The first tap is already being handled, so this listener only hears the taps after it.
  addEventListener('click', look, true)
  later(SECOND_TAP_WAIT_MS, end)
}

/**
 * From now on, the second half of a double tap does nothing if it hits a `Button` or dialog that the first half did not
 * hit, or a main or danger button whose words have changed since. Holding down Enter presses a main or danger button
 * only once. Call the returned function to end this.
 */
export function guardSecondTaps(): () => void {
  const until = new AbortController()
  const options = { capture: true, signal: until.signal }
  let first: { tap: Tap; button: Element | null; words: string } | null = null
  addEventListener(
    'click',
    (event) => {
      // Dialogs count, too, because a tap on a dialog's backdrop closes the dialog.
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
