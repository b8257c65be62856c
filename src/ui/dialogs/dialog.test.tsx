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

test('the second tap of a double one presses neither a dialog that just opened nor what lay under one that closed', () => {
  const press = vi.fn()
  const button = (name: string) => (
    <button type="button" onClick={() => press(name)}>
      {name}
    </button>
  )
  const page = (isOpen: boolean) => (
    <>
      {button('Under')}
      {isOpen && (
        <Dialog title="Pay" onClose={() => {}}>
          {button('Yes')}
        </Dialog>
      )}
    </>
  )
  const { rerender } = render(page(true))
  const tap = (name: string, detail: number) => fireEvent.click(screen.getByText(name), { detail })
  tap('Yes', 2)
  tap('Yes', 1)
  rerender(page(false))
  tap('Under', 2)
  tap('Under', 1)
  expect(press.mock.calls).toEqual([['Yes'], ['Under']])
})
