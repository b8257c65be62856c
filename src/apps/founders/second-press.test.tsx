/*
 * Checks `useSecondPress` through a small button that records each sum it would send.
 */
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test } from 'vitest'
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

test('money goes at the second press alone, and only the sum that the first one named', () => {
  const { rerender } = render(<Pay sats={5} />)
  const button = screen.getByRole('button')
  fireEvent.click(button, { detail: 1 })
  // The second half of a double tap.
  fireEvent.click(button, { detail: 1 })
  expect([button.textContent, sent]).toEqual(['Yes, send 5', []])
  // Going to 50 and back to 5 must not revive the earlier press, although the sum is the same
  // again.
  rerender(<Pay sats={50} />)
  rerender(<Pay sats={5} />)
  expect(button.textContent).toBe('Pay')
  // These clicks carry no `detail` and both count: the first arms the button, the second records 5
  // and disarms it.
  fireEvent.click(button)
  fireEvent.click(button)
  expect([button.textContent, sent]).toEqual(['Pay', [5]])
})
