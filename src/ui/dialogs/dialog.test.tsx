// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, test, vi } from 'vitest'
import { Ask } from './ask.tsx'
import { Dialog } from './dialog.tsx'

test('a dialog closes by Escape and by a press that starts on its backdrop, but never while it is busy', () => {
  const onClose = vi.fn()
  const show = (busy: boolean) => (
    <Dialog title="Send" busy={busy} onClose={onClose}>
      <p>content</p>
    </Dialog>
  )
  const { rerender } = render(show(true))
  const dialog = screen.getByRole('dialog', { name: 'Send' })
  // In a browser, a drag from the content to the backdrop clicks the dialog, their common
  // ancestor. So the click is the same each time and only the start of the press differs.
  const press = (from: Element) => {
    fireEvent.pointerDown(from)
    fireEvent.click(dialog)
  }
  // The press from the content comes last, so a start remembered from the backdrop press would
  // show up as one call too many. The mock doesn't remove the dialog, so all three attempts meet
  // it open.
  const tryAll = () => {
    fireEvent.keyDown(dialog, { key: 'Escape' })
    press(dialog)
    press(screen.getByText('content'))
  }
  tryAll()
  expect(onClose).not.toHaveBeenCalled()
  rerender(show(false))
  tryAll()
  // A drag that selects text and ends outside the dialog also clicks the backdrop. That must not close the dialog.
  expect(onClose).toHaveBeenCalledTimes(2)
})

/**
 * A yes removes the question at once, which uncovers the button.
 */
function AskedPage({ below }: { below: () => void }) {
  const [isAsked, setIsAsked] = useState(true)
  return (
    <>
      <button type="button" onClick={below}>
        Apps
      </button>
      {isAsked && <Ask question="Send it?" yes="Send now" onYes={() => setIsAsked(false)} onClose={() => {}} />}
    </>
  )
}

test('the second tap of a double tap on an answer does not press what lies below the question', () => {
  const below = vi.fn()
  render(<AskedPage below={below} />)
  // `fireEvent` ignores coordinates when it picks its target, so the test itself names `Apps` as
  // what lies there. A `detail` of 0 would mean a key.
  const place = { clientX: 200, clientY: 800, detail: 1 }
  fireEvent.click(screen.getByText('Send now'), place)
  fireEvent.click(screen.getByText('Apps'), place)
  expect(below).not.toHaveBeenCalled()
  // This is 140 pixels further left, so it counts although it follows at once.
  fireEvent.click(screen.getByText('Apps'), { ...place, clientX: 60 })
  expect(below).toHaveBeenCalledOnce()
  // After a tap elsewhere, taps at the first place count again.
  fireEvent.click(screen.getByText('Apps'), place)
  expect(below).toHaveBeenCalledTimes(2)
})
