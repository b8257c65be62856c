// @vitest-environment happy-dom
import { fireEvent, render, screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { Dialog } from './dialog.tsx'

test('closes by Escape and by a press that starts on the backdrop, but never while busy', () => {
  const onClose = vi.fn()
  const show = (busy: boolean) => (
    <Dialog title="Send" busy={busy} onClose={onClose}>
      <p>content</p>
    </Dialog>
  )
  const { rerender } = render(show(true))
  const dialog = screen.getByRole('dialog', { name: 'Send' })
  const press = (from: Element) => {
    fireEvent.pointerDown(from)
    fireEvent.click(dialog)
  }
  const tryAll = () => {
    fireEvent.keyDown(dialog, { key: 'Escape' })
    press(dialog)
    press(screen.getByText('content'))
  }
  tryAll()
  expect(onClose).not.toHaveBeenCalled()
  rerender(show(false))
  tryAll()
  // Text marked with a drag out of the dialog ends in a click on the backdrop, too.
  expect(onClose).toHaveBeenCalledTimes(2)
})
