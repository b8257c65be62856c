/*
 * Clicks a pay button built on `useSecondPress` and looks at which sums end up in `sent`. The
 * button hands each click to `press` and records the sum only when that returns true. One test
 * changes the sum and lets time pass between presses; the other replays the clicks of `PRESSES`.
 */
import { act, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useSecondPress } from './second-press.ts'

const sent: number[] = []

function Pay({ sats }: { sats: number }) {
  const { isArmed, press } = useSecondPress(sats)
  return (
    <button type="button" onClick={(event) => press(event) && sent.push(sats)}>
      {isArmed ? `Yes, send ${sats}` : 'Pay'}
    </button>
  )
}

afterEach(() => {
  vi.useRealTimers()
  // Emptied in place, because `Pay` pushes into this same array in each test.
  sent.length = 0
})

test('money is only sent at the second press, and only if the sum is still the same as at the first', () => {
  vi.useFakeTimers()
  const { rerender } = render(<Pay sats={5} />)
  const button = screen.getByRole('button')
  fireEvent.click(button)
  // The press made for 5 is forgotten here, so going back to 5 doesn't arm the button again.
  rerender(<Pay sats={50} />)
  rerender(<Pay sats={5} />)
  expect(button.textContent).toBe('Pay')
  fireEvent.click(button)
  // A user who goes away and comes back is asked again.
  act(() => vi.advanceTimersByTime(60_000))
  expect(button.textContent).toBe('Pay')
  fireEvent.click(button)
  // Without a `detail` it is 0, as for a key, so two clicks at once count as separate presses.
  fireEvent.click(button)
  expect([button.textContent, sent]).toEqual(['Pay', [5]])
})

/** `at`: milliseconds after the first press. `told`: what the browser says about the press. */
const PRESSES: [what: string, presses: [at: number, told: object][], isSent: boolean][] = [
  [
    'a double tap',
    [
      [0, { detail: 1 }],
      [390, { detail: 1 }],
    ],
    false,
  ],
  [
    'three taps in a row',
    [
      [0, { detail: 1 }],
      [300, { detail: 1 }],
      [600, { detail: 1 }],
    ],
    false,
  ],
  [
    'two taps',
    [
      [0, { detail: 1 }],
      [700, { detail: 1 }],
    ],
    true,
  ],
  [
    'a double click',
    [
      [0, { detail: 1, pointerType: 'mouse' }],
      [450, { detail: 2, pointerType: 'mouse' }],
    ],
    false,
  ],
  [
    'a key, pressed twice',
    [
      [0, { detail: 0 }],
      [100, { detail: 0 }],
    ],
    true,
  ],
]
// A press that comes too soon replaces the first. With taps at 0, 300 and 600, the third is
// measured from 300, so nothing is sent.
test.each(PRESSES)('money is only sent by two separate presses: %s', (_what, presses, isSent) => {
  render(<Pay sats={7} />)
  for (const [at, told] of presses) {
    // The constructor can't set `timeStamp`, and a `MouseEvent` has no `pointerType`, so these are
    // defined on the event itself.
    const event = new MouseEvent('click', { bubbles: true })
    for (const [name, value] of Object.entries({ timeStamp: 1_000 + at, ...told }))
      Object.defineProperty(event, name, { value })
    fireEvent(screen.getByRole('button'), event)
  }
  expect(sent).toEqual(isSent ? [7] : [])
})
